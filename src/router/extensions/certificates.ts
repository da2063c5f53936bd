import type { RouteRecordRaw } from 'vue-router'
import { page } from '../page'
import { titled } from '../record'
import { extensions, toolFrame } from './frame'

const list = { label: '상장·수료증', link: '/center/:code/extensions/certificates' }

export const certificateRoutes: RouteRecordRaw[] = [
  toolFrame({ path: 'certificates', toolId: 'certificates', featureName: '상장·수료증' }, [
    {
      path: '',
      name: 'Certificates',
      component: page('extensions/certificates/CertificatesApp'),
      meta: { ...titled('상장·수료증', extensions), toolWorkspace: 'certificates' },
    },
    {
      path: 'issue',
      name: 'CertificateIssue',
      component: page('extensions/certificates/CertificatesApp'),
      meta: {
        title: '상장·수료증 발급',
        breadcrumb: [extensions, list, { label: '발급' }],
        toolWorkspace: 'certificates',
      },
    },
  ]),
]
