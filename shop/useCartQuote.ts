/*
 * Gets the cart's price from the server and works out what to show in the meantime. When the cart
 * changes, `follow` cancels running reads and takes over a cached quote if there is one; otherwise
 * `calculate` loads one, after a short pause. Without a quote, line prices come from earlier
 * quotes, then from cached product data, and last from the cart line itself.
 */
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { createLatestReads } from '@/utils/latestReads'
import { shopErrorMessage } from './api'
import { shopPublicData } from './publicData'
import type { ShopCartLine, ShopQuote, ShopQuoteItem } from './records'
import { cartLineKey, cartLines } from './store'

const TYPING_PAUSE_MS = 200

/** The cart as the server needs it for a quote or an order. */
export const cartQuoteItems = (): ShopQuoteItem[] =>
  cartLines.value.map(({ product_id, product_option_id, quantity }) => ({
    product_id,
    product_option_id,
    quantity,
  }))
/** Identifies the cart's content. */
export const cartKey = () => JSON.stringify(cartQuoteItems())

/** Loads the cart's price from the server. Until it arrives, the last known prices are shown. */
export function useCartQuote() {
  const quote = shallowRef<ShopQuote>()
  const quoteBusy = ref(false)
  const quoteError = ref('')
  // Unit prices by product and option. They outlive the quote, so a changed quantity can be priced
  // before the new quote arrives.
  const learnedPrices = new Map<string, number>()
  const reads = createLatestReads()
  onScopeDispose(reads.dispose)
  const typing = useTimeoutFn(() => calculate(false), TYPING_PAUSE_MS, { immediate: false })
  const quotedItems = computed(
    () => new Map(quote.value?.items.map((item) => [cartLineKey(item), item] as const)),
  )
  // One line without a known price makes the whole sum undefined, since a partial sum would look
  // like the real total. An empty cart gives 0.
  const displayProductPrice = computed(() => {
    if (quote.value) return quote.value.product_price
    const prices = cartLines.value.map(displayLinePrice)
    return prices.includes(undefined)
      ? undefined
      : prices.reduce<number>((sum, price) => sum + Number(price), 0)
  })

  // The first quote is loaded without the pause. Later changes restart the timer, so several
  // within 200 ms lead to one request.
  if (follow()) void calculate(false)
  watch(cartLines, () => follow() && typing.start())

  return { quote, quoteBusy, quoteError, calculate, quotedItem, displayLinePrice, displayProductPrice }

  /** Resets the quote for the changed cart. Returns true if a new one has to be loaded. */
  function follow() {
    // Has to happen before the new state is set: a late answer for the previous cart would
    // otherwise replace the quote.
    reads.cancelAll()
    typing.stop()
    quote.value = shopPublicData.cachedQuote(cartQuoteItems())
    quoteError.value = ''
    // An empty cart needs no quote, so it is never busy here.
    quoteBusy.value = cartLines.value.length > 0 && !quote.value
    return quoteBusy.value
  }

  // Callers outside get a fresh quote by default; the calls in this function pass false and accept
  // a cached one.
  async function calculate(isForced = true) {
    if (!cartLines.value.length) return
    typing.stop()
    const signal = reads.start()
    const items = cartQuoteItems()
    quoteBusy.value = true
    quoteError.value = ''
    try {
      const answer = await shopPublicData.fetchQuote(items, isForced)
      // The cart has changed or the scope has ended during the request, so the answer no longer
      // applies.
      if (signal.aborted) return
      for (const item of answer.items) learnedPrices.set(cartLineKey(item), item.unit_price)
      quote.value = answer
    } catch (cause) {
      if (!signal.aborted) quoteError.value = shopErrorMessage(cause)
    } finally {
      // A cancelled run leaves the flag alone, because it now belongs to whatever replaced that
      // run.
      if (!signal.aborted) quoteBusy.value = false
    }
  }

  function quotedItem(line: ShopCartLine) {
    return quotedItems.value.get(cartLineKey(line))
  }

  // A quoted line price already includes the quantity; the other prices are per piece. A learned
  // price of 7,000 for 3 pieces gives 21,000. Missing, negative or fractional prices give
  // undefined.
  function displayLinePrice(line: ShopCartLine): number | undefined {
    const quoted = quotedItem(line)
    if (quoted) return quoted.line_price
    const price = learnedPrices.get(cartLineKey(line)) ?? knownPrice(line)
    return Number.isSafeInteger(price) && price! >= 0 ? price! * line.quantity : undefined
  }
}

/**
 * If the cached product lacks the line's option, its price would miss the surcharge, so the line's
 * own `unit_price` is used. A stored line may lack that too, as `readCart` doesn't check prices;
 * `price` replaces it only for lines without an option.
 */
function knownPrice({ product_id, product_option_id, unit_price, price }: ShopCartLine) {
  const product = shopPublicData.cachedProductOrSummary(product_id)
  const option = product?.options?.find(({ id }) => id === product_option_id)
  if (product && (!product_option_id || option)) return product.price + (option?.price ?? 0)
  return unit_price ?? (product_option_id ? undefined : price)
}
