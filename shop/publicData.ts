/*
 * Keeps the answers for the shop's public pages in six caches, one for each kind of data, and
 * offers them through one object. A `fetch…` function goes through `read`, while its `cached…`
 * partner peeks into the same cache, so both have to build the key in the same way. Product lists
 * also feed the summary cache, so a product can be shown from its list row before its full data is
 * loaded.
 */
import { createLoadCache } from '@/utils/loadCache'
import {
  readCategories,
  readProduct,
  readProducts,
  readProductSummary,
  readQuote,
  readStoreInfo,
} from './api'
import type {
  ShopCategory,
  ShopProduct,
  ShopProductPage,
  ShopProductQuery,
  ShopProductSummary,
  ShopQuote,
  ShopQuoteItem,
  ShopStoreInfo,
} from './records'

/** Public shop data. It is cached for some seconds, so that pages appear at once when people move between them. */
const info = createLoadCache<ShopStoreInfo>({ lifetime: 30_000, limit: 1 })
const categories = createLoadCache<ShopCategory[]>({ lifetime: 60_000, limit: 1 })
const lists = createLoadCache<ShopProductPage>({ lifetime: 15_000, limit: 20 })
const products = createLoadCache<ShopProduct>({ lifetime: 60_000, limit: 4 })
const summaries = createLoadCache<ShopProductSummary>({ lifetime: 60_000, limit: 120 })
const quotes = createLoadCache<ShopQuote>({ lifetime: 15_000, limit: 20 })

/** `cached…` functions send no request. `isForced` ignores the cache. */
export const shopPublicData = {
  cachedStoreInfo: () => info.peek(''),
  fetchStoreInfo: (isForced = false) => read(info, '', isForced, () => readStoreInfo(isForced)),

  cachedCategories: () => categories.peek(''),
  fetchCategories: (isForced = false) => read(categories, '', isForced, readCategories),

  cachedProductList: (query: ShopProductQuery) => lists.peek(listKey(query)),
  fetchProductList: (query: ShopProductQuery, isForced = false) =>
    read(lists, listKey(query), isForced, async () => {
      const page = await readProducts(query)
      // Belongs to the loader, so it happens when a page is read from the server.
      // `cachedProductOrSummary` can then find each row by its id.
      for (const row of page.results) summaries.set(row.id, row)
      return page
    }),

  cachedProduct: (id: string) => products.peek(id),
  cachedProductOrSummary: (id: string): ShopProduct | ShopProductSummary | undefined =>
    products.peek(id) ?? summaries.peek(id),
  fetchProduct: (id: string, isForced = false) =>
    read(products, id, isForced, () => readProduct(id, isForced)),
  // Full product data contains all summary fields, so a cached product is preferred and saves a
  // request.
  fetchProductSummary: async (id: string) =>
    products.peek(id) ?? summaries.get(id, () => readProductSummary(id)),

  // The key depends on the order of the items and of their fields: the same items in another order
  // are a separate entry.
  cachedQuote: (items: ShopQuoteItem[]) => quotes.peek(JSON.stringify(items)),
  fetchQuote: (items: ShopQuoteItem[], isForced = false) =>
    read(quotes, JSON.stringify(items), isForced, () => readQuote(items, isForced)),
}

export function forgetPublicData() {
  for (const cache of [info, categories, lists, products, summaries, quotes]) cache.clear()
}

/**
 * This constant and `listKey` are declared below the object that uses them. That works because its
 * functions run only when called, after the module has loaded.
 */
const read = <Value>(
  cache: ReturnType<typeof createLoadCache<Value>>,
  key: string,
  isForced: boolean,
  load: () => Promise<Value>,
) => (isForced ? cache.renew(key, load) : cache.get(key, load))

/**
 * Defaults make equal queries share an entry: page '2' and page 2 both give 2, and a missing or
 * non-numeric page gives 1. For 'belt' on page '2' without sort or category, the key is
 * ["belt","newest",2,""].
 */
const listKey = ({ q, sort, page, category }: ShopProductQuery) =>
  JSON.stringify([q || '', sort || 'newest', Number(page) || 1, category || ''])
