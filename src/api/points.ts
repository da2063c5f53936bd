import { request } from './request'

/** Whose prepaid points are meant: Popbill's send messages, PaySsam's send bills. */
export type PointProvider = 'popbill' | 'payssam'

interface PayssamBalance {
  balance: number
  charge_url?: string
}
export const readPayssamBalance = (center: string, signal?: AbortSignal) =>
  request.get<PayssamBalance>(center, '/payment/payssam/balance/', { signal })

/** Where the centre buys points, as the server names it. */
export async function readChargeAddress(center: string, provider: PointProvider, signal?: AbortSignal) {
  if (provider === 'payssam') return (await readPayssamBalance(center, signal)).charge_url
  return (await request.get<{ url?: string }>(center, '/notification/charge-url/', { signal })).url
}
