import { settings } from '@/core/settings'

/** Returns a link to a map search for the address; empty without an address. */
export function mapSearchUrl(address: string) {
  const place = address.trim()
  return place && `${settings.naverMapUrl}/p/search/${encodeURIComponent(place)}`
}

/** Sets the address. If it differs from the previous one, `address_detail` (floor, room) is cleared. */
export function withAddress<Place extends Record<string, unknown>>(place: Place, chosen: string): Place {
  const address = chosen.trim()
  const address_detail = address === place.address ? place.address_detail : ''
  return { ...place, address, map_url: mapSearchUrl(address), address_detail }
}
