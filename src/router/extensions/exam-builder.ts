import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, linkKeeping, toolFrame } from './frame'

const list = { label: '시험·문제 출제', link: '/center/:code/extensions/exam-builder' }
const memberList = { label: '시험·문제 출제', link: linkKeeping('ExamBuilder', 'member') }
const detail = { label: '시험 상세', link: '/center/:code/extensions/exam-builder/:examId' }

export const examBuilderRoutes: RouteRecordRaw[] = [
  toolFrame({ path: 'exam-builder', toolId: 'exam-builder', featureName: '시험·문제 출제' }, [
    {
      path: '',
      name: 'ExamBuilder',
      component: page('extensions/exam-builder/ExamList'),
      meta: titled('시험·문제 출제', extensions),
    },
    {
      path: 'new',
      name: 'ExamBuilderCreate',
      component: page('extensions/exam-builder/ExamPage'),
      props: { view: 'form' },
      meta: titled('시험 등록', extensions, list),
    },
    {
      path: ':examId/edit',
      name: 'ExamBuilderEdit',
      component: page('extensions/exam-builder/ExamPage'),
      props: { view: 'form' },
      meta: titled('시험 수정', extensions, list, detail),
    },
    {
      path: ':examId',
      name: 'ExamBuilderDetail',
      component: page('extensions/exam-builder/ExamPage'),
      props: { view: 'detail' },
      meta: titled('시험 상세', extensions, memberList),
    },
  ]),
  {
    path: 'exam-attempts',
    name: 'ExamAttempts',
    component: page('extensions/exam-builder/AttemptList'),
    meta: titled('나의 시험'),
  },
  {
    path: 'exam-attempts/:participantId',
    name: 'ExamAttempt',
    component: page('extensions/exam-builder/AttemptPage'),
    meta: titled('시험 응시·결과', { label: '나의 시험', link: '/center/:code/exam-attempts' }),
  },
]
