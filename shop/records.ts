/** One product and option in the cart. */
export interface ShopCartLine {
  product_id: string
  /** Empty if the product has no options. */
  product_option_id: string
  name: string
  option_name: string
  image: string
  /** Prices at the time when the item was last added. The server decides what is charged. */
  price: number
  unit_price: number
  quantity: number
}
export type ShopQuoteItem = Pick<ShopCartLine, 'product_id' | 'product_option_id' | 'quantity'>

export interface ShopBuyer {
  id: number
  name: string
  phone: string
  email: string
}

export interface ShopStoreInfo {
  phone: string
  email: string
  shipping: {
    configured: boolean
    base_fee: number
    /** From this amount on shipping is free. */
    free_over: number | null
  }
  contact_unavailable: boolean
}

export interface ShopCategory {
  id: string
  name: string
  children?: ShopCategory[]
}

export interface ShopProductOption {
  id: string
  name: string
  /** Surcharge on the product's price. */
  price: number
  available: boolean
  /** Null: no limit. */
  stock: number | null
}

/** The data of a product that lists contain. */
export interface ShopProductSummary {
  id: string
  name: string
  price: number
  images: string[]
  options: ShopProductOption[]
  available: boolean
  status_label: string
  stock: number | null
  /**
   * Whether this data is enough to add the product to the cart. If not, the full product has to be loaded
   * first.
   */
  metadata_complete: boolean
  requires_shipping?: boolean
  /** Days from payment to dispatch; 0 is the same day. */
  dispatch_days?: number | null
}
export interface ShopProduct extends ShopProductSummary {
  description_html: string
  description: string
}

export interface ShopProductPage {
  results: ShopProductSummary[]
  count: number
  page: number
  pages: number
}
export interface ShopProductQuery {
  q: string
  sort: string
  page: string | number
  category: string
}

export interface ShopQuote {
  items: { product_id: string; product_option_id: string; unit_price: number; line_price: number }[]
  product_price: number
  /** 0 is free. */
  delivery_price: number
  amount: number
  requires_shipping: boolean
}

export interface ShopShippingAddress {
  name: string
  phone: string
  zipcode: string
  address: string
  address_detail: string
  /** The buyer's request to the carrier. */
  memo: string
}

export type ShopOrderStatus =
  | 'pending'
  | 'review'
  | 'preparing'
  | 'shipped'
  | 'delivered'
  | 'cancel_requested'
  | 'cancelled'

export interface ShopOrderItem extends ShopQuoteItem {
  name: string
  option_name: string
  image: string
}

/** An order. If its id begins with "local-", it was made in this shop, otherwise in the earlier shop system. */
export interface ShopOrder {
  id: string
  number: string
  name: string
  status: ShopOrderStatus
  status_label: string
  paid: boolean
  /** Can no longer be paid. */
  expired: boolean
  created_at: string
  items: ShopOrderItem[]
  amount: number
  product_price: number
  delivery_price: number
  requires_shipping: boolean
  shipping: ShopShippingAddress
  carrier: string
  tracking_number: string
  receipt_url: string
  can_cancel: boolean
  cancel_pending: boolean
  can_pay: boolean
  /** Why the last payment could not be verified. */
  verification_error: string
  /** "orvena": ordered in this shop. */
  source: string
}

export interface ShopOrderPage {
  results: ShopOrder[]
  count: number
  page: number
  pages: number
  /** An unpaid order sheet of the earlier shop system. */
  pending_checkout?: { id: string }
}
/** `purchases`: orders made in this shop. `orders`: those made in the earlier shop system. */
export type ShopOrderKind = 'purchases' | 'orders'

export interface ShopOrderer {
  name: string
  phone: string
  email: string
}
export interface ShopOrderDraft {
  buyer: ShopOrderer
  shipping: ShopShippingAddress
  request_id: string
  /** The cart for which the draft was written, see `cartKey`. */
  cart_key: string
}
export interface ShopPurchaseRequest {
  /** Identifies the purchase, so that a repeated request doesn't create a second one. */
  request_id: string
  items: ShopQuoteItem[]
  /** The amount that the buyer has seen. */
  expected_amount: number
  buyer: ShopOrderer
  shipping: ShopShippingAddress | Record<string, never>
  consent: true
}

export interface ShopPaymentStart {
  /** A payment was already attempted. The server has to check its result first. */
  needs_verify: boolean
  /** Passed on to the payment service's window unchanged. */
  payment: object
}
export type ShopPaymentConfirmation = { approve: boolean; receipt_id?: string }

/** An order sheet of the earlier shop system. */
export interface ShopCheckoutSheet {
  request_id: string
  expired: boolean
  order_id?: string
  items: Omit<ShopOrderItem, 'image'>[]
  product_price: number | null
  delivery_price: number | null
  amount: number
  checkout_url?: string
}
