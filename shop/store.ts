import { computed, ref, shallowRef } from 'vue'
import { isCancelled, isAccessLost } from '@/core/errors'
import { authSession, readTokenUserId, SIGNED_OUT_KEY } from '@/core/session/authSession'
import { ClientError } from '@/utils/clientError'
import { readStored } from '@/utils/storedText'
import { readBuyer, shopErrorMessage } from './api'
import type { ShopBuyer, ShopCartLine, ShopProductOption, ShopProductSummary, ShopQuoteItem } from './records'

/** State that all shop pages share: the signed-in buyer, and the cart, which all windows of this browser share. */

const CART_KEY = 'orvena_shop_cart'
const MOST_LINES = 30
export const MOST_PIECES = 99
const BUYER_LIFETIME_MS = 30_000

export const cartLines = shallowRef<readonly ShopCartLine[]>([])
export const cartStorageError = ref('')
export const cartTotalQuantity = computed(() =>
  cartLines.value.reduce((sum, { quantity }) => sum + quantity, 0),
)

export const shopBuyer = shallowRef<ShopBuyer | null>(null)
export const shopBuyerLoaded = ref(false)
export const shopBuyerError = ref('')
let reading: Promise<ShopBuyer | null> | undefined
/** Number of the latest request for the buyer. Responses to earlier ones are ignored, since the session may have changed. */
let readingNumber = 0
let seenSession = ''
let readAt = 0

/** Resets the state and follows other windows. Runs once when the shop's code loads, and before each test. */
export function startShop() {
  stopShop()
  cartLines.value = readCart()
  cartStorageError.value = ''
  shopBuyerError.value = ''
  forgetBuyer()
  window.addEventListener('storage', followOtherWindow)
}

export function stopShop() {
  window.removeEventListener('storage', followOtherWindow)
}

function followOtherWindow({ key }: StorageEvent) {
  if (key === CART_KEY) cartLines.value = readCart()
  if (key !== null && key !== 'access_token' && key !== SIGNED_OUT_KEY) return
  // Keep the buyer if another window has only renewed the token, as happens every few minutes: the order form must stay as it is.
  if (key === 'access_token' && shopBuyer.value && currentSession() === seenSession) return
  forgetBuyer()
  void loadShopBuyer(true)
}

export const isQuantity = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= MOST_PIECES

function readCart(): ShopCartLine[] {
  try {
    const stored: unknown = JSON.parse(readStored(CART_KEY) ?? '')
    return Array.isArray(stored) ? stored.filter(isCartLine).slice(0, MOST_LINES) : []
  } catch {
    return []
  }
}

function isCartLine(line: Partial<ShopCartLine> | null): line is ShopCartLine {
  return (
    /^[\w-]{1,100}$/.test(String(line?.product_id)) &&
    typeof line?.product_option_id === 'string' &&
    isQuantity(line.quantity)
  )
}

/** Identifies a product and option. Works for lines of the cart, a quote and an order. */
export const cartLineKey = ({
  product_id,
  product_option_id,
}: Pick<ShopQuoteItem, 'product_id'> & { product_option_id?: string | null }) =>
  `${product_id}:${product_option_id || ''}`

export function saveCartLines(lines: readonly ShopCartLine[]) {
  cartLines.value = lines
  try {
    localStorage.setItem(CART_KEY, JSON.stringify(lines))
    cartStorageError.value = ''
  } catch {
    cartStorageError.value =
      '이 브라우저에서는 장바구니를 저장할 수 없습니다. 페이지를 닫으면 내용이 사라질 수 있습니다.'
  }
}

/** Throws an error whose Korean message says which limit is reached. */
export function addToCart(
  product: Pick<ShopProductSummary, 'id' | 'name' | 'images' | 'price'>,
  option: Pick<ShopProductOption, 'id' | 'name' | 'price'> | undefined,
  quantity: number,
) {
  const line: ShopCartLine = {
    product_id: product.id,
    product_option_id: option?.id ?? '',
    name: product.name,
    option_name: option?.name ?? '',
    image: product.images?.[0] ?? '',
    price: product.price,
    unit_price: product.price + (option?.price ?? 0),
    quantity,
  }
  const lines = cartLines.value
  const known = lines.find((one) => cartLineKey(one) === cartLineKey(line))
  if (known && known.quantity + quantity > MOST_PIECES)
    throw new ClientError('같은 상품은 99개까지 담을 수 있습니다.')
  if (!known && lines.length >= MOST_LINES) throw new ClientError('상품은 30종까지 담을 수 있습니다.')
  const merged = { ...line, quantity: quantity + (known?.quantity ?? 0) }
  saveCartLines(known ? lines.map((one) => (one === known ? merged : one)) : [...lines, merged])
}

export function removePurchasedFromCart(items: readonly ShopQuoteItem[]) {
  const left = cartLines.value.map((line) => {
    const bought = items.find((item) => cartLineKey(item) === cartLineKey(line))
    return bought ? { ...line, quantity: line.quantity - bought.quantity } : line
  })
  saveCartLines(left.filter(({ quantity }) => quantity > 0))
}

/** Identifies the session. It stays the same when the token is renewed. */
const currentSession = () => `${authSession.version} ${readTokenUserId(authSession.getAccess())}`

function forgetBuyer() {
  readingNumber++
  reading = undefined
  shopBuyer.value = null
  shopBuyerLoaded.value = false
  seenSession = currentSession()
  readAt = 0
}

/** Loads the signed-in buyer, or returns the cached one for 30 seconds unless `isForced`. Never throws. */
export async function loadShopBuyer(isForced = false): Promise<ShopBuyer | null> {
  if (currentSession() !== seenSession) forgetBuyer()
  if (reading) return reading
  if (shopBuyerLoaded.value && !isForced && Date.now() - readAt < BUYER_LIFETIME_MS) return shopBuyer.value
  return (reading = readWhoBuys(++readingNumber))
}

async function readWhoBuys(number: number) {
  shopBuyerError.value = ''
  const outcome = await readBuyer().then(
    (buyer) => ({ buyer, error: '' }),
    (cause) => ({ buyer: null, error: isSignedOut(cause) ? '' : shopErrorMessage(cause) }),
  )
  if (number !== readingNumber) return shopBuyer.value
  readAt = outcome.buyer ? Date.now() : 0
  shopBuyer.value = outcome.buyer
  shopBuyerError.value = outcome.error
  shopBuyerLoaded.value = true
  reading = undefined
  return outcome.buyer
}

/** A request that is cancelled because the session is changing also counts as signed out. */
const isSignedOut = (cause: unknown) => isAccessLost(cause) || isCancelled(cause)

/** Deletes the request id that the earlier version of the shop has stored for an open order. */
export function forgetShopRequest(user: number, request: string) {
  const key = `orvena_shop_request_${user}`
  try {
    if (JSON.parse(localStorage.getItem(key) ?? 'null')?.id === request) localStorage.removeItem(key)
  } catch {
    // An unreadable entry can stay: nothing uses it.
  }
}

startShop()
