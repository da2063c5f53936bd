import { apiClient } from '@/core/apiClient'

export interface Address {
  road_address?: string
  road_address_full?: string
  /** By lot number. */
  jibun_address?: string
  zip_code?: string
  building_name?: string
  building_management_code?: string
  road_management_code?: string
}
export interface AddressPage {
  items?: Address[]
  page?: number | string
  total_pages?: number | string
  has_previous?: boolean
  has_next?: boolean
}

export async function searchAddresses(keyword: string, page: number, signal?: AbortSignal) {
  const options = { params: { keyword, page, size: 10 }, timeout: 10_000, signal }
  return (await apiClient.get<AddressPage | undefined>('/common/address/search/', options)).data ?? {}
}
