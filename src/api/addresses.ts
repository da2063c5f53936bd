import { request } from './request'

export interface AddressRecord {
  road_address?: string
  road_address_full?: string
  jibun_address?: string
  zip_code?: string | number
  building_name?: string
}
interface AddressAnswer {
  items?: AddressRecord[]
  page?: number | string
  total_pages?: number | string
  has_previous?: boolean
  has_next?: boolean
}

const PAGE_SIZE = 10
const TIMEOUT = 10_000

/** One page of the postal addresses that fit a keyword. */
export async function searchAddresses(keyword: string, page: number, signal: AbortSignal) {
  const found = await request.get<AddressAnswer | ''>('', '/common/address/search/', {
    params: { keyword, page, size: PAGE_SIZE },
    signal,
    timeout: TIMEOUT,
  })
  const answer = found || {}
  return {
    addresses: Array.isArray(answer.items) ? answer.items : [],
    page: Number(answer.page) || page,
    pages: Number(answer.total_pages) || 0,
    hasPrevious: Boolean(answer.has_previous),
    hasNext: Boolean(answer.has_next),
  }
}
