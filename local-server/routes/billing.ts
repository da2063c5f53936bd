import { fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import type { Row, Table } from '../core/store'
import { accounts } from '../tables/accounts'
import { orders, purchases, refunds, transfers } from '../tables/billing'

const PRICE = 55_000
const PAGE = 5

function listPurchases(call: Call) {
  const all = call.rows(purchases).rows
  const total_pages = Math.max(1, Math.ceil(all.length / PAGE))
  const page = Math.min(Number(call.query.get('payment_page') ?? 1), total_pages)
  return {
    payments: all.slice((page - 1) * PAGE, page * PAGE),
    payment_pagination: { count: all.length, page, page_size: PAGE, total_pages },
    refunds: call.rows(refunds).rows,
    capabilities: { can_refund: true, can_reconcile: true },
  }
}

function refund(call: Call) {
  const purchase = call.rows(purchases).get(call.id)
  const { amount, reason } = call.body
  if (amount > purchase.refundable_amount) fail(400, '환불할 수 있는 금액을 넘었습니다.')
  purchase.refundable_amount -= amount
  purchase.refunded_amount += amount
  purchase.status = purchase.refundable_amount ? 'partially_refunded' : 'refunded'
  const now = call.world.now.toISOString()
  addFirst(call.rows(refunds), {
    amount,
    reason,
    status: 'completed',
    completed_at: now,
    created_at: now,
  })
  return { detail: '환불을 완료했습니다.' }
}

function complete(call: Call, order_name: string, kind: string) {
  const { receipt_id } = call.body
  const now = call.world.now.toISOString()
  const rows = call.rows(purchases)
  // Record each receipt only once, even if the client confirms it several times.
  if (rows.rows.some(({ provider_transaction_id }) => provider_transaction_id === receipt_id)) return
  addFirst(rows, {
    kind,
    order_name,
    status: 'paid',
    amount: PRICE,
    refundable_amount: PRICE,
    refunded_amount: 0,
    paid_at: now,
    created_at: now,
    provider_transaction_id: receipt_id,
  })
}

/** Adds a purchase or refund at the top of its list, which begins with the newest. */
function addFirst<T extends Row>(table: Table<T>, row: Parameters<Table<T>['add']>[0]) {
  table.add(row)
  table.rows.unshift(table.rows.pop()!)
}

export default ((on) => {
  on('GET /billing/config/', () => ({
    ready: true,
    client_key: 'local',
    pg_provider: 'nicepay',
    one_time_method: '카드',
  }))
  on('GET /billing/current/', listPurchases)
  on('POST /billing/payments/{id}/refund/', refund)
  on('POST /billing/payments/{id}/reconcile/', (call) => {
    const purchase = call.rows(purchases).get(call.id)
    const { receipt_id } = call.body
    const { amount } = purchase
    const paid_at = call.world.now.toISOString()
    Object.assign(purchase, {
      status: 'paid',
      refundable_amount: amount,
      paid_at,
      provider_transaction_id: receipt_id,
    })
    return { detail: '결제가 완료된 것을 확인했습니다.' }
  })

  on('GET /billing/data-transfer/', (call) => ({
    request: call.rows(transfers).rows[0] ?? null,
    amount: PRICE,
    member_limit: 1000,
  }))
  on('POST /billing/data-transfer/prepare/', (call) => {
    const payment_id = `order-${call.world.uuid()}`
    call.rows(orders).add({ payment_id })
    const { user_name, email, phone_number } = call.world.rows(accounts).get(call.user)
    return {
      payment_id,
      amount: PRICE,
      order_name: '회원 데이터 이전',
      buyer_name: user_name,
      buyer_email: email,
      buyer_tel: phone_number,
    }
  })
  on('POST /billing/data-transfer/complete/', (call) => {
    if (!call.rows(orders).rows.some(({ payment_id }) => payment_id === call.body.payment_id))
      fail(400, '주문을 찾을 수 없습니다.')
    complete(call, '회원 데이터 이전', 'data_transfer')
    if (!call.rows(transfers).rows.length)
      call.rows(transfers).add({ status: 'paid', status_label: '결제 완료', amount: PRICE })
    return { detail: '회원 데이터 이전 결제가 완료되었습니다.' }
  })
  on('POST /billing/credits/complete/', (call) => {
    complete(call, '크레딧 50,000', 'credit')
    return { detail: '크레딧을 충전했습니다.' }
  })
}) satisfies Subsystem
