import { request } from './request'

/** A centre's connection to the bill service. */
export interface PayssamConnection {
  /** False where the service cannot be used at all. */
  available: boolean
  can_manage: boolean
  requested: boolean
  enabled: boolean
  /** Empty, or the letter of the service's review of the business. */
  review_status: string
  /** New bills can be sent now. */
  active: boolean
  /** "sandbox": the service's test environment. */
  environment: string
  company_name?: string
  has_history: boolean
}
const CONNECTION = '/payment/payssam/connection/'

export const readPayssamConnection = (center: string, signal?: AbortSignal) =>
  request.get<PayssamConnection>(center, CONNECTION, { signal })

/** Answers the address at which the centre signs up or logs in and chooses its business. */
export async function applyForPayssam(center: string, businessNumber: string) {
  const body = { action: 'apply', ...(businessNumber && { business_number: businessNumber }) }
  return (await request.post<{ url?: string }>(center, CONNECTION, body)).url
}

/** "refresh": the server asks the service how the review stands. */
export const changePayssamConnection = (center: string, action: 'refresh' | 'disconnect') =>
  request.post<PayssamConnection>(center, CONNECTION, { action })
