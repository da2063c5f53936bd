/*
 * Places the certificates tool inside the shared extension frame. Both routes load one component
 * and share a `toolWorkspace`, so that moving between them for the same lesson does not draw it
 * anew.
 */
import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { extensionRoute, extensionHomeRoute, breadcrumbsOf } from './frame'

const list = breadcrumbsOf('certificates')

export const certificateRoutes: RouteRecordRaw[] = [
  extensionRoute('certificates', [
    extensionHomeRoute('certificates', 'extensions/certificates/CertificatesApp', {
      toolWorkspace: 'certificates',
    }),
    {
      path: 'issue',
      name: 'CertificateIssue',
      component: page('extensions/certificates/CertificatesApp'),
      meta: {
        title: '상장·수료증 발급',
        breadcrumb: [...list, { label: '발급' }],
        toolWorkspace: 'certificates',
      },
    },
  ]),
]
