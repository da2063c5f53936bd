import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

const list = { label: '증명서 발급', link: '/center/:code/extensions/attestations' }

export const attestationRoutes: RouteRecordRaw[] = [
  toolFrame({ path: 'attestations', toolId: 'document-certificates', featureName: '증명서 발급' }, [
    {
      path: '',
      name: 'DocumentCertificates',
      component: page('extensions/attestations/AttestationsApp'),
      meta: titled('증명서 발급', extensions),
    },
    {
      path: 'issue',
      name: 'DocumentCertificateIssue',
      component: page('extensions/attestations/AttestationsApp'),
      meta: { title: '증명서 발급', breadcrumb: [extensions, list, { label: '발급' }] },
    },
  ]),
]
