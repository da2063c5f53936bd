import type { RouteRecordRaw } from 'vue-router'
import { frame, page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

const list = { label: '수업 기록', link: '/center/:code/extensions/lesson-notes' }
const detail = { label: '수업 기록 상세', link: '/center/:code/extensions/lesson-notes/:noteId' }

export const lessonNoteRoutes: RouteRecordRaw[] = [
  toolFrame(
    {
      path: 'lesson-notes',
      toolId: 'lesson-notes',
      featureName: '수업 기록',
      startInCatalog: true,
      contextQueryKeys: ['member'],
    },
    [
      {
        path: '',
        component: frame('extensions/lesson-notes/LessonNoteLayout'),
        children: [
          {
            path: '',
            name: 'LessonNotes',
            component: page('extensions/lesson-notes/LessonNoteList'),
            meta: titled('수업 기록', extensions),
          },
          {
            path: 'new',
            name: 'LessonNoteCreate',
            component: page('extensions/lesson-notes/LessonNoteForm'),
            meta: titled('수업 기록 등록', extensions, list),
          },
          {
            path: ':noteId/edit',
            name: 'LessonNoteEdit',
            component: page('extensions/lesson-notes/LessonNoteForm'),
            meta: titled('수업 기록 수정', extensions, list, detail),
          },
          {
            path: ':noteId',
            name: 'LessonNoteDetail',
            component: page('extensions/lesson-notes/LessonNoteDetail'),
            meta: titled('수업 기록 상세', extensions, list),
          },
        ],
      },
    ],
  ),
]
