import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

const list = { label: '대회·행사 참가 관리', link: '/center/:code/extensions/event-participation' }
const detail = { label: '행사 상세', link: '/center/:code/extensions/event-participation/:eventId' }

export const eventParticipationRoutes: RouteRecordRaw[] = [
  toolFrame(
    { path: 'event-participation', toolId: 'event-participation', featureName: '대회·행사 참가 관리' },
    [
      {
        path: '',
        name: 'EventParticipation',
        component: page('extensions/event-participation/EventList'),
        meta: titled('대회·행사 참가 관리', extensions),
      },
      {
        path: 'new',
        name: 'EventCreate',
        component: page('extensions/event-participation/EventForm'),
        meta: titled('행사 등록', extensions, list),
      },
      {
        path: ':eventId/edit',
        name: 'EventEdit',
        component: page('extensions/event-participation/EventForm'),
        meta: titled('행사 수정', extensions, list, detail),
      },
      {
        path: ':eventId',
        name: 'EventDetail',
        component: page('extensions/event-participation/EventDetail'),
        meta: titled('행사 상세', extensions, list),
      },
    ],
  ),
  {
    path: 'event-results/:entryId?',
    name: 'EventResults',
    component: page('extensions/event-participation/GuardianResults'),
    meta: titled('행사 참가 결과'),
  },
]
