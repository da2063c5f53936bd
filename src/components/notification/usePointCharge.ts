import { ref, type MaybeRefOrGetter } from 'vue'

export { default as PointChargeButton } from './PointChargeButton.vue'

/** Whose points are bought: Popbill's send messages, PaySsam's send invoices. */
export type PointProvider = 'popbill' | 'payssam'

/** Opens the page on which an outside service sells its points. */
export function usePointCharge(_options: {
  centerCode: MaybeRefOrGetter<string>
  provider: PointProvider
  /** True when absent. */
  canManage?: MaybeRefOrGetter<boolean>
  /** The user is back from that page: time to read the balance again. */
  onReturn?: () => unknown
}) {
  return { opening: ref(false), error: ref(''), open: () => {} }
}
