const USUAL_DAYS = '3'

/**
 * Returns the days before the next payment at which a member is reminded: as entered, or the usual three. Without a reminder, the
 * usual ones are removed again: otherwise one that was switched on and off would count as an edit.
 */
export function reminderDays(entered: string, isReminded: boolean) {
  if (isReminded) return entered.trim() ? entered : USUAL_DAYS
  return entered === USUAL_DAYS ? '' : entered
}
