import type {
  ShopCategory,
  ShopCheckoutSheet,
  ShopOrder,
  ShopOrderDraft,
  ShopOrderItem,
  ShopOrderStatus,
  ShopProduct,
} from '../../shop/records'
import { table } from '../core/store'
import { accounts } from './accounts'

export const shopCategories: ShopCategory[] = [
  {
    id: 'martial',
    name: '도복·무도 용품',
    children: [
      { id: 'uniform', name: '도복' },
      { id: 'belt', name: '띠' },
      { id: 'guard', name: '보호대' },
    ],
  },
  { id: 'music', name: '음악', children: [{ id: 'score', name: '교재·악보' }] },
  { id: 'art', name: '미술 재료' },
  { id: 'office', name: '사무·안내물' },
]

interface Kind {
  category: string
  names: string[]
  price: number
  options?: string[]
  /** `false` for products that aren't shipped, such as files and vouchers. */
  isDelivered?: false
}
const SIZES = ['110호', '120호', '130호', '140호', '150호']
const KINDS: Kind[] = [
  {
    category: 'uniform',
    names: ['여름 도복', '기본 도복', '품새 도복', '시범단 도복'],
    price: 32_000,
    options: SIZES,
  },
  { category: 'belt', names: ['흰 띠', '노란 띠', '초록 띠', '파란 띠', '품띠'], price: 4_000 },
  {
    category: 'guard',
    names: ['몸통 보호대', '머리 보호대', '손등 보호대'],
    price: 18_000,
    options: ['소', '중', '대'],
  },
  { category: 'score', names: ['피아노 첫걸음', '리듬 노트', '바이올린 소곡집'], price: 9_000 },
  { category: 'art', names: ['수채 물감 24색', '스케치북', '조소용 점토'], price: 7_500 },
  { category: 'office', names: ['출석 스티커', '수료증 용지', '안내문 디자인 파일'], price: 5_000 },
]
const DESCRIPTION = `<h3>이런 점이 좋습니다</h3><ul><li>세탁해도 줄지 않습니다.</li><li>단체 주문은 한 번에 포장해 드립니다.</li></ul>
<table><tr><th>구분</th><th>내용</th></tr><tr><td>소재</td><td>면 60%, 폴리에스터 40%</td></tr><tr><td>세탁</td><td>찬물 단독 세탁</td></tr></table>
<p>자세한 치수는 <a href="https://example.com/sizes">치수표</a>를 참고해 주세요.</p>`
const LONG_NAME = '전국 대회 공식 규격 통과 품새·겨루기 겸용 초경량 속건 사계절 도복 상하의 세트 자수 포함'

/** A product with a numeric id. The client gets a text id, and pictures with the server's address. */
export interface StoredProduct extends Omit<ShopProduct, 'id' | 'images'> {
  id: number
  category: string
  pictures: number
}
/** 500 products in every state that looks different on screen. */
export const shopProducts = table<StoredProduct>('shop products', (sample) =>
  sample.list(500, (id) => {
    const kind = KINDS[(id - 1) % KINDS.length]!
    const edition = Math.ceil(id / KINDS.length)
    const name = kind.names[(edition - 1) % kind.names.length]!
    const isSoldOut = id % 23 === 0
    const isFile = name.endsWith('파일')
    return {
      id,
      category: kind.category,
      pictures: id % 17 === 0 ? 0 : 1 + (id % 4),
      name: id === 7 ? LONG_NAME : `${name} ${edition}`,
      price: kind.price + (id % 5) * 500,
      options: (kind.options ?? []).map((option, at) => ({
        id: `o${at + 1}`,
        name: option,
        price: at > 2 ? 3_000 : 0,
        available: at !== 1 || id % 3 > 0,
        stock: at === 0 && id % 4 === 0 ? 0 : null,
      })),
      available: !isSoldOut,
      status_label: isSoldOut ? '품절' : '판매 중',
      stock: isSoldOut ? 0 : id % 11 === 0 ? 3 : null,
      metadata_complete: id % 9 !== 0,
      requires_shipping: !isFile,
      dispatch_days: isFile ? null : id % 4,
      description_html: id % 6 === 0 ? '' : DESCRIPTION,
      description: id % 12 === 0 ? '' : `${name}입니다.\n단체 주문을 받습니다.`,
    }
  }),
)

const STATUS_LABELS: Record<ShopOrderStatus, string> = {
  pending: '결제 대기',
  review: '주문 확인 중',
  preparing: '상품 준비 중',
  shipped: '배송 중',
  delivered: '배송 완료',
  cancel_requested: '취소 요청',
  cancelled: '취소 완료',
}
export const statusLabel = ({ status, expired }: { status: ShopOrderStatus; expired?: boolean }) =>
  expired ? '주문 만료' : STATUS_LABELS[status]

type Computed = 'id' | 'number' | 'name' | 'status_label' | 'can_cancel' | 'cancel_pending' | 'can_pay'
export interface StoredOrder extends Omit<ShopOrder, Computed> {
  id: number
  user: number
  request_id?: string
  /** A payment was made, but the server doesn't know its result. */
  isUnverified?: boolean
}

const ADDRESS = {
  name: '김하은',
  phone: '01012345678',
  zipcode: '04524',
  address: '서울특별시 중구 세종대로 110',
  address_detail: '3층 한빛 태권도',
  memo: '문 앞에 놓아 주세요.',
}
const item = (product_id: string, name: string, quantity: number, option_name = ''): ShopOrderItem => ({
  product_id,
  product_option_id: option_name && 'o3',
  name,
  option_name,
  quantity,
  image: '',
})
const ORDERS: [ShopOrderStatus, Partial<StoredOrder>?][] = [
  ['pending', {}],
  ['pending', { expired: true }],
  ['pending', { isUnverified: true, verification_error: '결제 결과를 아직 확인하지 못했습니다.' }],
  ['review'],
  ['preparing'],
  ['shipped', { carrier: '한빛택배', tracking_number: '1234-5678-9012' }],
  ['delivered', { carrier: '한빛택배', tracking_number: '1234-5678-0000' }],
  ['cancel_requested'],
  ['cancelled'],
  ['delivered', { requires_shipping: false }],
  ['delivered'],
  ['delivered'],
]
const BUYERS = ['owner', 'member']

const orders = (name: string, isOfThisShop: boolean, rows: typeof ORDERS) =>
  table<StoredOrder>(name, (sample) =>
    sample
      .rows(accounts)
      .rows.filter(({ username }) => BUYERS.includes(username))
      .flatMap(({ id: user }) => rows.map(([status, more]) => ({ user, status, more })))
      .map(({ user, status, more }, at) => {
        const items = [
          item('p1', '여름 도복 1', 2, '130호'),
          ...(at % 3 === 1 ? [item('p2', '흰 띠 1', 10), item('p3', '몸통 보호대 1', 1, '대')] : []),
        ]
        const isPaid = status !== 'pending'
        return {
          id: at + 1,
          user,
          status,
          paid: isPaid,
          expired: false,
          created_at: `${sample.day(-at * 9)}T1${at % 10}:05:00+09:00`,
          items,
          amount: 68_000,
          product_price: 65_000,
          delivery_price: 3_000,
          requires_shipping: true,
          shipping: ADDRESS,
          carrier: '',
          tracking_number: '',
          receipt_url: isPaid ? `https://receipt.example.com/${at + 1}` : '',
          verification_error: '',
          source: isOfThisShop ? 'orvena' : 'earlier',
          ...more,
        }
      }),
  )
export const shopPurchases = orders('shop purchases', true, ORDERS)
export const earlierShopOrders = orders('earlier shop orders', false, [['preparing'], ['delivered']])

export const shopDrafts = table<Partial<ShopOrderDraft> & { id: number }>('shop drafts')

/** Order sheets of the earlier shop: one that can be paid, an expired one, and one without a payment address. */
export const shopCheckouts = table<ShopCheckoutSheet & { id: number; user: number }>(
  'shop checkouts',
  (sample) => {
    const { id: user } = sample.rows(accounts).rows.find(({ username }) => username === BUYERS[0])!
    const sheet = {
      user,
      expired: false,
      items: [item('p1', '여름 도복 1', 1, '130호'), item('p2', '흰 띠 1', 3)],
      product_price: 44_500,
      delivery_price: 3_000,
      amount: 47_500,
    }
    return [
      { ...sheet, id: 7, request_id: 'sheet-7', checkout_url: 'https://checkout.example.com/7' },
      { ...sheet, id: 8, request_id: 'sheet-8', expired: true },
      { ...sheet, id: 9, request_id: 'sheet-9', product_price: null, delivery_price: null },
    ]
  },
)
