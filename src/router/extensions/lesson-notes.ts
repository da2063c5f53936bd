/*
 * Declares the lesson note pages, with a layout of their own between the shared extension frame
 * and the pages. That layer has an empty path, so it adds nothing to the address, and the layout
 * stays mounted while people move between the list, the form and a note.
 */
import type { RouteRecordRaw } from 'vue-router'
import { frame, page } from '../page'
import { pageMeta } from '../record'
import { recordBreadcrumb, extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('lesson-notes')
/**
 * Leads from the edit page back to the note; the note's own page needs only the crumbs of the
 * list.
 */
const detail = recordBreadcrumb('lesson-notes', '수업 기록 상세', ':noteId')

export const lessonNoteRoutes: RouteRecordRaw[] = [
  extensionRoute('lesson-notes', [
    {
      path: '',
      component: frame('extensions/lesson-notes/LessonNoteLayout'),
      children: [
        extensionHomeRoute('lesson-notes', 'extensions/lesson-notes/LessonNoteList'),
        {
          path: 'new',
          name: 'LessonNoteCreate',
          component: page('extensions/lesson-notes/LessonNoteForm'),
          meta: pageMeta('수업 기록 등록', ...list),
        },
        {
          path: ':noteId/edit',
          name: 'LessonNoteEdit',
          component: page('extensions/lesson-notes/LessonNoteForm'),
          meta: pageMeta('수업 기록 수정', ...list, detail),
        },
        {
          path: ':noteId',
          name: 'LessonNoteDetail',
          component: page('extensions/lesson-notes/LessonNoteDetail'),
          meta: pageMeta('수업 기록 상세', ...list),
        },
      ],
    },
  ]),
]
