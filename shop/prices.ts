import { formatWon } from '@/utils/won'
import type { ShopQuote } from './records'

/** Returns "무료" for free shipping. */
export const formatDelivery = (price: number) => (price ? formatWon(price) : '무료')

/** Returns a product's price, or "확인 중" while it is loading. */
export const priceText = (price: number | undefined) => (price === undefined ? '확인 중' : formatWon(price))

/** Returns the price rows of a cart. `unknown` is shown until the server has calculated the quote. */
export const quoteRows = (products: number | undefined, quote: ShopQuote | undefined, unknown: string) => [
  { label: '상품 금액', value: priceText(products) },
  { label: '기본 배송비', value: quote ? formatDelivery(quote.delivery_price) : unknown },
  { label: '총 결제 금액', value: quote ? formatWon(quote.amount) : unknown },
]
