import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { toolFrame, toolStart, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('document-certificates')

export const attestationRoutes: RouteRecordRaw[] = [
  toolFrame('document-certificates', [
    toolStart('document-certificates', 'extensions/attestations/AttestationsApp'),
    {
      path: 'issue',
      name: 'DocumentCertificateIssue',
      component: page('extensions/attestations/AttestationsApp'),
      meta: { title: '증명서 발급', breadcrumb: [...list, { label: '발급' }] },
    },
  ]),
]
