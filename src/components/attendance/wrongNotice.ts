import { warnOfWrongNotice } from '@/core/overlay/wrongNotice'
import { todayInSeoul } from '@/utils/dates'
import { isAttending } from '@/api/attendanceStates'

interface Correction {
  name: string
  was?: string
  is: string
  /** A recorded departure was removed. */
  isBack?: boolean
}

/** Warns after a correction of today's attendance that guardians may have been notified of a wrong arrival or departure. */
export function warnAfterCorrection(day: string, corrections: Correction[]) {
  if (day !== todayInSeoul()) return
  const missing = corrections.filter(({ was = '', is }) => isAttending(was) && !isAttending(is))
  const back = corrections.filter((one) => one.isBack && !missing.includes(one))
  warnOfWrongNotice(
    '출석',
    missing.map(({ name }) => name),
  )
  warnOfWrongNotice(
    '하원',
    back.map(({ name }) => name),
  )
}
