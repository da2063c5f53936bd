import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

export const documentRoutes: RouteRecordRaw[] = [
  toolFrame({ path: 'forms', toolId: 'document-forms', featureName: '신청서·동의서' }, [
    {
      path: '',
      name: 'DocumentForms',
      component: page('extensions/documents/FormsApp'),
      meta: titled('신청서·동의서', extensions),
    },
  ]),
]

/** The form that anyone with the link fills in, without an account. */
export const publicFormRoute: RouteRecordRaw = {
  path: '/forms/:token',
  name: 'PublicDocumentForm',
  component: page('extensions/documents/PublicForm'),
  meta: { title: '신청서 작성', public: true },
}
