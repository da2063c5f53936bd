/*
 * Places the document certificates tool inside the shared extension frame. Its first screen and
 * its issue screen load the same component, under different route names.
 */
import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

/**
 * Spread before the crumb for issuing, which has no link.
 */
const list = breadcrumbsOf('document-certificates')

export const attestationRoutes: RouteRecordRaw[] = [
  extensionRoute('document-certificates', [
    extensionHomeRoute('document-certificates', 'extensions/attestations/AttestationsApp'),
    {
      path: 'issue',
      name: 'DocumentCertificateIssue',
      component: page('extensions/attestations/AttestationsApp'),
      meta: { title: '증명서 발급', breadcrumb: [...list, { label: '발급' }] },
    },
  ]),
]
