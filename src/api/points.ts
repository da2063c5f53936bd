import { request } from './request'

/** Provider of prepaid points: Popbill for messages, PaySsam for bills. */
export type PointProvider = 'popbill' | 'payssam'

interface PayssamBalance {
  balance: number
  charge_url?: string
}
export const readPayssamBalance = (center: string, signal?: AbortSignal) =>
  request.get<PayssamBalance>(center, '/payment/payssam/balance/', { signal })

/** Returns the address where the centre buys points. */
export async function readChargeAddress(center: string, provider: PointProvider, signal?: AbortSignal) {
  if (provider === 'payssam') return (await readPayssamBalance(center, signal)).charge_url
  return (await request.get<{ url?: string }>(center, '/notification/charge-url/', { signal })).url
}
