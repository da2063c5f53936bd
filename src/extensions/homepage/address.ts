import { settings } from '@/core/settings'

/** Where a place can be looked up on a map; empty without an address. */
export function mapSearchUrl(address: string) {
  const place = address.trim()
  return place && `${settings.naverMapUrl}/p/search/${encodeURIComponent(place)}`
}

/** The details belong to the address that they were written for. */
export function withAddress<Place extends Record<string, unknown>>(place: Place, chosen: string): Place {
  const address = chosen.trim()
  const address_detail = address === place.address ? place.address_detail : ''
  return { ...place, address, map_url: mapSearchUrl(address), address_detail }
}
