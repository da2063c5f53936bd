import { computed, ref, shallowRef } from 'vue'
import { isCancelled, isShutOut } from '@/core/errors'
import { authSession, readTokenUserId, SIGNED_OUT_KEY } from '@/core/session/authSession'
import { ClientError } from '@/utils/clientError'
import { readStored } from '@/utils/storedText'
import { readBuyer, shopErrorMessage } from './api'
import type { ShopBuyer, ShopCartLine, ShopProductOption, ShopProductSummary, ShopQuoteItem } from './records'

/** What all pages of the shop share: the cart of this browser, which all its windows see, and who is buying. */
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
/** Whose answer counts: a session that has ended or changed has no say any more. */
let readingNumber = 0
let seenSession = ''
let readAt = 0

/** Once for a window; tests begin anew with it. */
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
  // Windows renew the session for each other every few minutes: whoever is writing an order goes on.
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

/** The same for lines of the cart, of a price and of an order. */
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

/** A renewed token is no other session. */
const currentSession = () => `${authSession.version} ${readTokenUserId(authSession.getAccess())}`

function forgetBuyer() {
  readingNumber++
  reading = undefined
  shopBuyer.value = null
  shopBuyerLoaded.value = false
  seenSession = currentSession()
  readAt = 0
}

/** Who is signed in, as the shop knows them. Nobody is asked twice within half a minute, unless `isForced`. Never fails. */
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

/** Between two sessions a request is not even sent. */
const isSignedOut = (cause: unknown) => isShutOut(cause) || isCancelled(cause)

/** The earlier shop kept the order under way here. */
export function forgetShopRequest(user: number, request: string) {
  const key = `orvena_shop_request_${user}`
  try {
    if (JSON.parse(localStorage.getItem(key) ?? 'null')?.id === request) localStorage.removeItem(key)
  } catch {
    // Not readable: nobody will read it.
  }
}

startShop()
