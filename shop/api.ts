import { apiClient, type ApiRequestOptions } from '@/core/apiClient'
import { authSession } from '@/core/session/authSession'
import { SessionError } from '@/core/session/sessionRestore'
import type {
  ShopBuyer,
  ShopCategory,
  ShopCheckoutSheet,
  ShopOrder,
  ShopOrderDraft,
  ShopOrderKind,
  ShopOrderPage,
  ShopPaymentConfirmation,
  ShopPaymentStart,
  ShopProduct,
  ShopProductPage,
  ShopProductQuery,
  ShopProductSummary,
  ShopPurchaseRequest,
  ShopQuote,
  ShopQuoteItem,
  ShopStoreInfo,
} from './records'

type ShopRequestOptions = ApiRequestOptions & { params?: object; signal?: AbortSignal }

const TIMEOUT_MS = 60_000
export const NOT_CONNECTED = '연결하지 못했습니다. 입력한 내용은 유지되니 잠시 후 다시 시도해 주세요.'

/**
 * Sends a request: POST with a body, else GET. Throws if another session has begun meanwhile, so that nobody sees the previous
 * person's orders.
 */
export async function shopRequest<Answer>(
  path: string,
  body?: object,
  options: ShopRequestOptions = {},
): Promise<Answer> {
  const { version } = authSession
  const { data } = await apiClient.request<Answer>({
    url: `/shop/${path}/`,
    method: body ? 'post' : 'get',
    data: body,
    timeout: TIMEOUT_MS,
    // Orders belong to the account: the response stays valid when an employee switches to the member view.
    skipMemberView: true,
    ...options,
  })
  if (!options.skipAuth && authSession.version !== version)
    throw new SessionError('SESSION_CHANGED', 'Session changed')
  return data
}

/** Returns the server's message, or its first message about a field. */
export function shopErrorMessage(error: unknown): string {
  const body = (error as { response?: { data?: unknown } } | undefined)?.response?.data
  if (typeof body !== 'object' || !body) return NOT_CONNECTED
  const { detail } = body as { detail?: unknown }
  if (typeof detail === 'string') return detail
  const aboutField = Object.values(body).find((value) => Array.isArray(value) && typeof value[0] === 'string')
  return aboutField?.[0] ?? NOT_CONNECTED
}

/** Products and prices are public: they load even if the session has ended. */
const PUBLIC = { skipAuth: true, skipAuthRefresh: true }
const publicly = (isRefresh = false) => ({ ...PUBLIC, ...(isRefresh && { params: { refresh: 1 } }) })
const productPath = (id: string) => `products/${encodeURIComponent(id)}`

export const readStoreInfo = (isRefresh: boolean) =>
  shopRequest<ShopStoreInfo>('info', undefined, publicly(isRefresh))
export const readCategories = async () =>
  (await shopRequest<{ results: ShopCategory[] }>('categories', undefined, PUBLIC)).results
export const readProducts = (params: ShopProductQuery) =>
  shopRequest<ShopProductPage>('products', undefined, { ...PUBLIC, params })
export const readProduct = (id: string, isRefresh: boolean) =>
  shopRequest<ShopProduct>(productPath(id), undefined, publicly(isRefresh))
export const readProductSummary = (id: string) =>
  shopRequest<ShopProductSummary>(`${productPath(id)}/summary`, undefined, PUBLIC)
export const readQuote = (items: ShopQuoteItem[], isRefresh: boolean) =>
  shopRequest<ShopQuote>('quote', { items }, { ...publicly(isRefresh), skipProgress: true })

export const readBuyer = () => shopRequest<ShopBuyer>('me')
export const readDraft = () => shopRequest<Partial<ShopOrderDraft>>('draft')
export const saveDraft = (draft: ShopOrderDraft) =>
  shopRequest<ShopOrderDraft>('draft', draft, { skipProgress: true })

export const isPurchase = (id: string) => id.startsWith('local-')
/** The server's path has no "local-" prefix: that only distinguishes purchases from orders of the earlier shop. */
export const purchasePath = (id: string) => `purchases/${encodeURIComponent(id.replace(/^local-/, ''))}`
const orderPath = (id: string) => (isPurchase(id) ? purchasePath(id) : `orders/${encodeURIComponent(id)}`)

export const readOrders = (kind: ShopOrderKind, page: string | number) =>
  shopRequest<ShopOrderPage>(kind, undefined, { params: { page }, skipProgress: true })
/** `verify`: the server first asks the payment service how a payment ended. */
export const readOrder = (id: string, verify = false) =>
  shopRequest<ShopOrder>(orderPath(id), undefined, verify && isPurchase(id) ? { params: { verify: 1 } } : {})
export const createPurchase = (purchase: ShopPurchaseRequest) => shopRequest<ShopOrder>('purchases', purchase)
export const startPayment = (id: string) => shopRequest<ShopPaymentStart>(`${purchasePath(id)}/payment`, {})
export const confirmPayment = (id: string, confirmation: ShopPaymentConfirmation) =>
  shopRequest<ShopOrder>(`${purchasePath(id)}/confirm`, confirmation)
export const cancelOrder = (id: string, reason: string) =>
  shopRequest<{ message: string }>(`${orderPath(id)}/cancel`, { reason })

const checkoutPath = (id: string) => `checkout/${encodeURIComponent(id)}`
export const readCheckout = (id: string) => shopRequest<ShopCheckoutSheet>(checkoutPath(id))
export const confirmCheckout = (id: string, order_id: string) =>
  shopRequest<ShopOrder>(checkoutPath(id), { order_id })
export const resumeCheckout = (id: string) => shopRequest<ShopCheckoutSheet>(`${checkoutPath(id)}/resume`, {})
