import { page } from './page'
import { forStaff, pageMeta } from './record'

const payments = { label: '수납', link: '/center/:code/payment' }
const invoices = { label: '청구 내역', link: '/center/:code/payment/invoices' }

export const paymentRoutes = forStaff([
  {
    path: 'payment',
    name: 'PaymentList',
    component: page('pages/payment/PaymentList'),
    meta: pageMeta('수납'),
  },
  {
    path: 'payment/create',
    name: 'PaymentCreate',
    component: page('pages/payment/PaymentForm'),
    meta: pageMeta('납부 등록', payments),
  },
  {
    path: 'payment/:id/edit',
    name: 'PaymentEdit',
    component: page('pages/payment/PaymentForm'),
    meta: pageMeta('납부 수정', payments),
  },
  {
    path: 'payment/details/:detailId/edit',
    name: 'PaymentDetailEdit',
    component: page('pages/payment/PaymentDetailEdit'),
    meta: pageMeta('수업별 납부 수정', payments),
  },
  {
    path: 'payment/delinquent',
    name: 'DelinquentList',
    component: page('pages/payment/DelinquentList'),
    meta: pageMeta('납부·재등록 대상', payments),
  },
  {
    path: 'payment/invoices',
    name: 'PayssamInvoiceList',
    component: page('pages/payment/PayssamInvoiceList'),
    meta: { title: '결제선생 청구 내역', breadcrumb: [payments, { label: '청구 내역' }] },
  },
  {
    path: 'payment/invoices/create',
    name: 'PayssamInvoiceCreate',
    component: page('pages/payment/PaymentForm'),
    props: { invoiceMode: true },
    meta: pageMeta('청구서 보내기', payments, invoices),
  },
  {
    path: 'payment/invoices/:invoiceId',
    name: 'PayssamInvoiceDetail',
    component: page('pages/payment/PayssamInvoiceDetail'),
    meta: pageMeta('청구서 상세', payments, invoices),
  },
])
