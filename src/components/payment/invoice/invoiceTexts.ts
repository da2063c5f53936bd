import { payssamPostingLabels, payssamStateLabels, type PayssamInvoice } from '@/api/payssam'
import { labelIn } from '@/utils/labelIn'

/** Label of a bill's state; an unknown code is shown as it is. */
export const stateText = ({ state }: Pick<PayssamInvoice, 'state'>) =>
  labelIn(payssamStateLabels, state) ?? state
export const postingText = ({ posting_status: posting }: Pick<PayssamInvoice, 'posting_status'>) =>
  labelIn(payssamPostingLabels, posting) ?? posting

/** Returns whether somebody has to correct the payment records. */
export const needsReview = ({ posting_status }: Pick<PayssamInvoice, 'posting_status'>) =>
  posting_status === 'review'
export const isTest = ({ environment }: { environment: string }) => environment === 'sandbox'

const COLORS: Partial<Record<PayssamInvoice['state'], 'success' | 'info' | 'warning' | 'error'>> = {
  W: 'info',
  F: 'success',
  unknown: 'warning',
  failed: 'error',
}
export const stateColor = ({ state }: Pick<PayssamInvoice, 'state'>) => COLORS[state] ?? 'neutral'
// Complete class names, so that Tailwind finds them.
const MARKERS = {
  info: 'bg-info',
  success: 'bg-success',
  warning: 'bg-warning',
  error: 'bg-error',
  neutral: 'bg-accented',
}
export const stateMarker = (invoice: Pick<PayssamInvoice, 'state'>) => MARKERS[stateColor(invoice)]
