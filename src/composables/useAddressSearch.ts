import { onScopeDispose, ref, shallowRef } from 'vue'
import { searchAddresses, type Address } from '@/api/addresses'
import { isCancelled, logFailure } from '@/core/errors'
import { preferredAddressForm, type AddressForm } from '@/utils/addressForms'
import { answerFields } from '@/utils/answerFields'
import { bodySentence } from '@/utils/errorMessage'
import { createLatestReads } from '@/utils/latestReads'

const LABELS: Record<AddressForm, string> = { road: '도로명', jibun: '지번' }

/** Looks addresses up by a keyword, page by page. */
export function useAddressSearch() {
  const keyword = ref('')
  const results = shallowRef<ReturnType<typeof shownAddress>[]>([])
  const isLoading = ref(false)
  const hasSearched = ref(false)
  const error = ref('')
  const pages = shallowRef({ current: 1, total: 0, hasPrevious: false, hasNext: false })
  const reads = createLatestReads()
  onScopeDispose(reads.dispose)
  return { keyword, results, isLoading, hasSearched, error, pages, search, reset }

  function reset() {
    reads.cancelAll()
    keyword.value = error.value = ''
    results.value = []
    isLoading.value = hasSearched.value = false
    pages.value = { current: 1, total: 0, hasPrevious: false, hasNext: false }
  }

  async function search(page = 1) {
    const asked = keyword.value.trim()
    if (!asked || isLoading.value) return
    const signal = reads.start()
    isLoading.value = true
    error.value = ''
    try {
      const answer = await searchAddresses(asked, page, signal)
      if (signal.aborted) return
      const found = Array.isArray(answer.items) ? answer.items : []
      const preferred = preferredAddressForm(asked, found.map(textsOf))
      results.value = found.map((address, row) => shownAddress(address, row, preferred))
      pages.value = {
        current: Number(answer.page) || page,
        total: Number(answer.total_pages) || 0,
        hasPrevious: !!answer.has_previous,
        hasNext: !!answer.has_next,
      }
      hasSearched.value = true
    } catch (cause) {
      if (signal.aborted || isCancelled(cause)) return
      logFailure('AddressSearchError', cause)
      const text = await failureOf(cause)
      if (signal.aborted) return
      results.value = []
      hasSearched.value = false
      pages.value = { ...pages.value, current: page }
      error.value = text
    } finally {
      if (!signal.aborted) isLoading.value = false
    }
  }
}

const textsOf = (address: Address) => ({
  road: (address.road_address || address.road_address_full || '').trim(),
  jibun: (address.jibun_address ?? '').trim(),
})

/** What a row offers to choose, the form that fits the keyword first. */
function shownAddress(address: Address, row: number, preferred: AddressForm) {
  const texts = textsOf(address)
  const { zip_code, building_name, building_management_code, road_management_code } = address
  const forms: AddressForm[] = preferred === 'road' ? ['road', 'jibun'] : ['jibun', 'road']
  return {
    key: [building_management_code, road_management_code, texts.road, texts.jibun, zip_code, row].join('|'),
    zipCode: String(zip_code ?? ''),
    place: [zip_code, building_name].filter(Boolean).join(' '),
    choices: forms
      .filter((form) => texts[form])
      .map((form) => ({ form, label: LABELS[form], text: texts[form] })),
  }
}

async function failureOf(cause: unknown) {
  const { detail } = answerFields(cause)
  if (detail && typeof detail === 'string') return detail
  const { code, message = '' } = cause as { code?: string; message?: string }
  const isLate = code === 'ECONNABORTED' || /timeout/i.test(message)
  return (
    (await bodySentence(cause)) ||
    (isLate ? '검색 응답이 지연되고 있습니다. 잠시 후 다시 시도해 주세요.' : '잠시 후 다시 시도해 주세요.')
  )
}
