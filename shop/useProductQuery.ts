import { computed, ref, watch } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { useRoute, useRouter, type LocationQueryRaw } from 'vue-router'
import type { ShopProductQuery } from './records'
import { useOwnQuery } from './useOwnQuery'

const NEWEST = 'newest'
export const SORTS = [
  { value: NEWEST, label: '최신 상품순' },
  { value: 'price_low', label: '낮은 가격순' },
  { value: 'price_high', label: '높은 가격순' },
]
const TYPING_PAUSE_MS = 300

/** Keeps search, order, category and page of the product list in the address. */
export function useProductQuery() {
  const route = useRoute()
  const router = useRouter()
  const own = useOwnQuery()
  // Keep the path as it is: links lead to "/shop/", and without the slash the page would be created again during typing.
  const { path } = route
  const query = computed<ShopProductQuery>(() => {
    const { q, sort, page, category } = own.value
    return {
      q: textOf(q).trim(),
      sort: SORTS.some(({ value }) => value === sort) ? textOf(sort) : NEWEST,
      page: textOf(page) || 1,
      category: textOf(category),
    }
  })
  const search = ref(query.value.q)
  const sort = ref(query.value.sort)
  const typing = useTimeoutFn(apply, TYPING_PAUSE_MS, { immediate: false })
  /** The search text that this page has just put into the address. It must not overwrite what was typed since. */
  let written: string | undefined

  watch(search, () => typing.start())
  watch(
    () => query.value.q,
    (q) => {
      if (q !== written) {
        search.value = q
        typing.stop()
      }
      written = undefined
    },
  )
  watch(query, (now) => (sort.value = now.sort))
  return { query, search, sort, apply, showCategory, showPage, showAll }

  function apply() {
    typing.stop()
    const q = search.value.trim()
    if (q === query.value.q && sort.value === query.value.sort) return
    written = q
    const { category } = query.value
    void router.replace({
      path,
      query: filled({ category, q, sort: sort.value === NEWEST ? '' : sort.value }),
    })
  }

  function showCategory(category: string) {
    typing.stop()
    written = search.value.trim()
    const { page: _page, ...rest } = route.query
    void router.push({ path, query: filled({ ...rest, q: written, category }) })
  }

  function showPage(page: number) {
    void router.push({ path, query: { ...route.query, page: String(page) } })
  }

  function showAll() {
    search.value = written = ''
    sort.value = NEWEST
    void router.replace({ path, query: {} })
  }
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')
const filled = (query: LocationQueryRaw) =>
  Object.fromEntries(Object.entries(query).filter(([, value]) => value !== ''))
