import type { PayssamInvoiceRequest } from '@/api/payssam'
import { createRequestId } from '@/utils/requestIdentity'
import { readStored, writeStored } from '@/utils/storedText'

const session = () => sessionStorage

/**
 * The keys of bills that were sent without an answer, each with its member. The server may still be creating them: another
 * member's bill must not get such a key, or the server would return the first bill instead. The same member's bill keeps it
 * even if it was changed: a new key would bill the fee twice.
 */
export function pendingBills(center: string) {
  const place = `payssam-pending:${center}`
  const keys = () => readStored(place, session)?.split(' ') ?? []
  const others = (key: string) => keys().filter((one) => one !== key)
  const write = (key: string, member: string | null) => writeStored(`${place}:${key}`, member, session)
  const keyOf = (member: string | null) =>
    keys().find((key) => readStored(`${place}:${key}`, session) === member)
  return {
    keys,
    keyFor: (member: string) => keyOf(member) ?? keyOf(null) ?? createRequestId(),
    add({ request_key, member }: PayssamInvoiceRequest) {
      writeStored(place, [request_key, ...others(request_key)].join(' '), session)
      write(request_key, member)
    },
    /** Lets the next bill use the key: the server has refused this one. */
    free: (key: string) => write(key, null),
    forget(key: string) {
      writeStored(place, others(key).join(' ') || null, session)
      write(key, null)
    },
  }
}
