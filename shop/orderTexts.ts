import { formatCount } from '@/utils/count'
import type { ShopOrder } from './records'

type Tone = 'neutral' | 'warning' | 'success' | 'primary'
/** Returns the colour of an order's status. The server sends the label. */
export function orderTone({ expired, status, paid }: ShopOrder): Tone {
  if (expired || status === 'cancelled') return 'neutral'
  if (['pending', 'cancel_requested', 'review'].includes(status)) return 'warning'
  if (['shipped', 'delivered'].includes(status)) return 'success'
  return paid || status === 'preparing' ? 'primary' : 'neutral'
}

/** Returns an order's option or number of products, and its total quantity: "130호 · 총 2개", "3종 · 총 5개". */
export function orderSummary({ items }: Pick<ShopOrder, 'items'>) {
  const pieces = items.reduce((sum, { quantity }) => sum + (Number(quantity) || 0), 0)
  return [
    items.length === 1 && items[0]!.option_name,
    items.length > 1 && `${items.length}종`,
    pieces > 0 && `총 ${formatCount(pieces)}개`,
  ]
    .filter(Boolean)
    .join(' · ')
}
