import { formatWon } from '@/utils/won'
import type { ShopQuote } from './records'

/** Shipping that costs nothing has a word of its own. */
export const formatDelivery = (price: number) => (price ? formatWon(price) : '무료')

/** Of goods, whose price may still be on its way. */
export const priceText = (price: number | undefined) => (price === undefined ? '확인 중' : formatWon(price))

/** What a cart costs. `unknown` stands where the server has not said it. */
export const quoteRows = (products: number | undefined, quote: ShopQuote | undefined, unknown: string) => [
  { label: '상품 금액', value: priceText(products) },
  { label: '기본 배송비', value: quote ? formatDelivery(quote.delivery_price) : unknown },
  { label: '총 결제 금액', value: quote ? formatWon(quote.amount) : unknown },
]
