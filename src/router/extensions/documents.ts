import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { extensionRoute, extensionHomeRoute } from './frame'

export const documentRoutes: RouteRecordRaw[] = [
  extensionRoute('document-forms', [extensionHomeRoute('document-forms', 'extensions/documents/FormsApp')]),
]

/** The form that anyone with the link fills in, without an account. */
export const publicFormRoute: RouteRecordRaw = {
  path: '/forms/:token',
  name: 'PublicDocumentForm',
  component: page('extensions/documents/PublicForm'),
  meta: { title: '신청서 작성', public: true },
}
