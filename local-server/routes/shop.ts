import type {
  ShopOrder,
  ShopOrderKind,
  ShopOrderPage,
  ShopProduct,
  ShopPurchaseRequest,
  ShopQuote,
  ShopQuoteItem,
} from '../../shop/records'
import { fail, found } from '../core/errors'
import { file } from '../core/kinds'
import type { Call, Subsystem } from '../core/server'
import type { TableDef } from '../core/store'
import type { World } from '../core/world'
import { accounts } from '../tables/accounts'
import {
  earlierShopOrders,
  shopCategories,
  shopCheckouts,
  shopDrafts,
  shopProducts,
  shopPurchases,
  statusLabel,
  type StoredOrder,
  type StoredProduct,
} from '../tables/shop'

const SHIPPING = { configured: true, base_fee: 3_000, free_over: 100_000 }
const PAGE = { products: 24, orders: 10 }
const open = { open: true }
/** For routes that recognise a repeated request themselves, and then return the current state instead of the first response. */
const current = { preview: true }

function pageOf<Row>(rows: Row[], asked: string | null, size: number) {
  const pages = Math.max(1, Math.ceil(rows.length / size))
  const page = Math.min(Math.max(1, Number(asked) || 1), pages)
  return { rows: rows.slice((page - 1) * size, page * size), count: rows.length, page, pages }
}

const picture = (call: Call, id: number, at: number) =>
  new URL(`/api/shop/pictures/${id}-${at}/`, call.http.req.url).href
const shownProduct = (
  call: Call,
  { category: _category, pictures, ...product }: StoredProduct,
): ShopProduct => ({
  ...product,
  id: `p${product.id}`,
  images: Array.from({ length: pictures }, (_, at) => picture(call, product.id, at)),
})
function summary(call: Call, product: StoredProduct) {
  const { description: _text, description_html: _html, ...shown } = shownProduct(call, product)
  return shown
}
const productOf = (world: World, id: string) => world.rows(shopProducts).get(id.replace(/^p/, ''))

/** Returns the ids of a category and of all categories below it. */
function idsBelow(id: string, categories = shopCategories, isInside = false): string[] {
  return categories.flatMap((one) => {
    const belongs = isInside || one.id === id
    return [...(belongs ? [one.id] : []), ...idsBelow(id, one.children ?? [], belongs)]
  })
}

function listProducts(call: Call) {
  const { query, world } = call
  const words = (query.get('q') ?? '').trim().toLowerCase()
  const category = query.get('category')
  const categories = category && idsBelow(category)
  const found = world
    .rows(shopProducts)
    .rows.filter(
      (one) => one.name.toLowerCase().includes(words) && (!categories || categories.includes(one.category)),
    )
  const sort = query.get('sort')
  if (sort === 'price_low') found.sort((a, b) => a.price - b.price)
  if (sort === 'price_high') found.sort((a, b) => b.price - a.price)
  const { rows, ...page } = pageOf(found, query.get('page'), PAGE.products)
  return { results: rows.map((row) => summary(call, row)), ...page }
}

function quote(world: World, items: ShopQuoteItem[]): ShopQuote {
  let toShip = 0
  const priced = items.map(({ product_id, product_option_id, quantity }) => {
    const product = productOf(world, product_id)
    const option = product.options.find(({ id }) => id === product_option_id)
    const isMissing = product.options.length > 0 && !option?.available
    if (!product.available || isMissing) fail(400, `구매할 수 없는 상품이 있습니다: ${product.name}`)
    const unit_price = product.price + (option?.price ?? 0)
    if (product.requires_shipping) toShip += unit_price * quantity
    return { product_id, product_option_id, unit_price, line_price: unit_price * quantity }
  })
  const product_price = priced.reduce((sum, { line_price }) => sum + line_price, 0)
  const delivery_price = toShip && toShip < SHIPPING.free_over ? SHIPPING.base_fee : 0
  return {
    items: priced,
    product_price,
    delivery_price,
    amount: product_price + delivery_price,
    requires_shipping: toShip > 0,
  }
}

function shownOrder({
  user: _user,
  request_id: _request,
  isUnverified: _unverified,
  ...order
}: StoredOrder): ShopOrder {
  const { status, expired, items, source, paid } = order
  const isOwn = source === 'orvena'
  const name = items.length > 1 ? `${items[0]!.name} 외 ${items.length - 1}건` : items[0]!.name
  return {
    ...order,
    id: isOwn ? `local-${order.id}` : String(order.id),
    number: `${isOwn ? 'OS' : 'E'}${order.created_at.slice(0, 10).replaceAll('-', '')}-${order.id}`,
    name,
    status_label: statusLabel(order),
    can_cancel: !expired && ['pending', 'review', 'preparing'].includes(status),
    cancel_pending: status === 'cancel_requested',
    can_pay: isOwn && status === 'pending' && !expired && !paid,
  }
}

const ordersOf = ({ world, user }: Call, def: TableDef<StoredOrder>) =>
  world.rows(def).rows.filter((order) => order.user === user)
const orderOf = (call: Call, def: TableDef<StoredOrder>) =>
  found(ordersOf(call, def).find(({ id }) => String(id) === call.id))

function listOrders(call: Call, def: TableDef<StoredOrder>): ShopOrderPage {
  const newestFirst = ordersOf(call, def).sort((a, b) => (a.created_at < b.created_at ? 1 : -1))
  const { rows, ...page } = pageOf(newestFirst, call.query.get('page'), PAGE.orders)
  const sheet = call.world
    .rows(shopCheckouts)
    .rows.find(({ user, expired, order_id }) => user === call.user && !expired && !order_id)
  return {
    results: rows.map(shownOrder),
    ...page,
    ...(sheet && { pending_checkout: { id: String(sheet.id) } }),
  }
}

function purchase(call: Call) {
  const { world, user } = call
  const { request_id, items, expected_amount, shipping } = call.body as ShopPurchaseRequest
  const known = ordersOf(call, shopPurchases).find((order) => order.request_id === request_id)
  if (known) return shownOrder(known)
  const { amount, product_price, delivery_price, requires_shipping } = quote(world, items)
  if (amount !== expected_amount)
    fail(400, {
      code: 'PRICE_CHANGED',
      detail: '상품 가격이 변경되었습니다. 결제 금액을 다시 확인해 주세요.',
    })
  const row: Omit<StoredOrder, 'id'> = {
    user,
    status: 'pending',
    paid: false,
    expired: false,
    created_at: world.now.toISOString(),
    items: items.map((one) => {
      const product = productOf(world, one.product_id)
      const option_name = product.options.find(({ id }) => id === one.product_option_id)?.name ?? ''
      const image = product.pictures ? picture(call, product.id, 0) : ''
      return { ...one, name: product.name, option_name, image }
    }),
    amount,
    product_price,
    delivery_price,
    requires_shipping,
    shipping: shipping as ShopOrder['shipping'],
    carrier: '',
    tracking_number: '',
    receipt_url: '',
    verification_error: '',
    source: 'orvena',
  }
  const added = world.rows(shopPurchases).add(row)
  added.request_id = request_id
  return shownOrder(added)
}

function markPaid(order: StoredOrder) {
  Object.assign(order, {
    paid: true,
    status: 'preparing',
    isUnverified: false,
    verification_error: '',
    receipt_url: `https://receipt.example.com/${order.id}`,
  })
}

function orderRoutes(on: Parameters<Subsystem>[0], kind: ShopOrderKind, def: TableDef<StoredOrder>) {
  on(`GET /shop/${kind}/`, (call) => listOrders(call, def))
  on(`GET /shop/${kind}/{id}/`, (call) => {
    const order = orderOf(call, def)
    if (call.query.get('verify') && order.isUnverified) markPaid(order)
    return shownOrder(order)
  })
  on(`POST /shop/${kind}/{id}/cancel/`, (call) => {
    const order = orderOf(call, def)
    order.status = order.paid ? 'cancel_requested' : 'cancelled'
    return { message: order.paid ? '취소 요청을 보냈습니다.' : '주문을 취소했습니다.' }
  })
}

export default ((on) => {
  on('GET /shop/info/', () => ({ phone: '', email: '', shipping: SHIPPING, contact_unavailable: true }), open)
  on('GET /shop/categories/', () => ({ results: shopCategories }), open)
  on('GET /shop/products/', listProducts, open)
  on('GET /shop/products/{id}/', (call) => shownProduct(call, productOf(call.world, call.id)), open)
  on('GET /shop/products/{id}/summary/', (call) => summary(call, productOf(call.world, call.id)), open)
  on('GET /shop/pictures/{id}/', drawPicture, open)
  on('POST /shop/quote/', ({ world, body }) => quote(world, body.items), { ...open, ...current })

  on('GET /shop/me/', ({ world, user }) => {
    const { id, user_name: name, phone_number: phone, email } = world.rows(accounts).get(user)
    return { id, name, phone, email }
  })
  on('GET /shop/draft/', ({ world, user }) => world.rows(shopDrafts).rows.find(({ id }) => id === user) ?? {})
  on(
    'POST /shop/draft/',
    ({ world, user, body }) => {
      const { rows } = world.rows(shopDrafts)
      const draft = { ...body, id: user }
      const at = rows.findIndex(({ id }) => id === user)
      rows.splice(at < 0 ? rows.length : at, 1, draft)
      return draft
    },
    current,
  )

  orderRoutes(on, 'purchases', shopPurchases)
  orderRoutes(on, 'orders', earlierShopOrders)
  on('POST /shop/purchases/', purchase, current)
  on('POST /shop/purchases/{id}/payment/', (call) => {
    const order = orderOf(call, shopPurchases)
    const { name, amount, id, can_pay } = shownOrder(order)
    if (!can_pay) fail(400, '결제할 수 없는 주문입니다.')
    const payment = { order_id: id, order_name: name, price: amount }
    return { needs_verify: !!order.isUnverified, payment: order.isUnverified ? {} : payment }
  })
  on('POST /shop/purchases/{id}/confirm/', (call) => {
    const order = orderOf(call, shopPurchases)
    markPaid(order)
    return shownOrder(order)
  })

  const sheetOf = ({ world, user, id }: Call) =>
    found(world.rows(shopCheckouts).rows.find((sheet) => String(sheet.id) === id && sheet.user === user))
  on('GET /shop/checkout/{id}/', sheetOf)
  on('POST /shop/checkout/{id}/', (call) => {
    const sheet = sheetOf(call)
    const order = ordersOf(call, earlierShopOrders).at(-1)!
    sheet.order_id = String(call.body.order_id)
    return shownOrder(order)
  })
  on('POST /shop/checkout/{id}/resume/', (call) =>
    Object.assign(sheetOf(call), { expired: false, checkout_url: `https://checkout.example.com/${call.id}` }),
  )
}) satisfies Subsystem

/** Draws a coloured picture with the product's initial instead of a photo. */
function drawPicture({ world, id }: Call) {
  const [product, at] = id.split('-').map(Number) as [number, number]
  const hue = (product * 47 + at * 90) % 360
  const letter = world.rows(shopProducts).get(product).name[0]
  return file(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 400"><rect width="400" height="400" fill="hsl(${hue} 32% 88%)"/><circle cx="200" cy="200" r="118" fill="hsl(${hue} 36% 74%)"/><text x="200" y="238" font-size="104" font-weight="700" font-family="sans-serif" text-anchor="middle" fill="hsl(${hue} 34% 32%)">${letter}</text></svg>`,
    'image/svg+xml',
    { 'Cache-Control': 'max-age=3600' },
  )
}
