/*
 * Declares the list and form pages for consultations, passed through `forStaff` as one group.
 * Creating and editing share one form component, and only the edit address has an `:id`.
 */
import { page } from './page'
import { forStaff, pageMeta } from './record'

/**
 * `:code` is left as a placeholder, since the centre is unknown here.
 */
const consultations = { label: '상담', link: '/center/:code/consultation' }

export const consultationRoutes = forStaff([
  {
    path: 'consultation',
    name: 'ConsultationList',
    component: page('pages/consultation/ConsultationList'),
    meta: pageMeta('상담'),
  },
  {
    path: 'consultation/create',
    name: 'ConsultationCreate',
    component: page('pages/consultation/ConsultationForm'),
    meta: pageMeta('상담 등록', consultations),
  },
  {
    path: 'consultation/:id/edit',
    name: 'ConsultationEdit',
    component: page('pages/consultation/ConsultationForm'),
    meta: pageMeta('상담 수정', consultations),
  },
])
