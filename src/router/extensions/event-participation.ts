/*
 * Declares the event tool inside the shared extension frame, and beside it a results page that the
 * frame's roles and checks do not cover. One route serves both the list of results and a single
 * result, because `entryId` is optional.
 */
import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { pageMeta } from '../record'
import { linkWithQuery, recordBreadcrumb, extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('event-participation')
/**
 * Only the edit page uses this crumb, to lead back to the event being edited.
 */
const detail = recordBreadcrumb('event-participation', '행사 상세', ':eventId')

export const eventParticipationRoutes: RouteRecordRaw[] = [
  extensionRoute('event-participation', [
    extensionHomeRoute('event-participation', 'extensions/event-participation/EventList'),
    {
      path: 'new',
      name: 'EventCreate',
      component: page('extensions/event-participation/EventForm'),
      meta: pageMeta('행사 등록', ...list),
    },
    {
      path: ':eventId/edit',
      name: 'EventEdit',
      component: page('extensions/event-participation/EventForm'),
      meta: pageMeta('행사 수정', ...list, detail),
    },
    {
      path: ':eventId',
      name: 'EventDetail',
      component: page('extensions/event-participation/EventDetail'),
      meta: pageMeta('행사 상세', ...list),
    },
  ]),
  {
    path: 'event-results/:entryId?',
    name: 'EventResults',
    component: page('extensions/event-participation/GuardianResults'),
    meta: {
      title: '행사 참가 결과',
      // The link back keeps `member` and `page`: from `event-results/8?member=3&page=2` it returns
      // to page 2 of member 3. Other query parameters are dropped.
      breadcrumb: ({ params }) => [
        { label: '행사 참가 결과', link: linkWithQuery('EventResults', 'member', 'page') },
        ...(params.entryId ? [{ label: '결과 상세' }] : []),
      ],
    },
  },
]
