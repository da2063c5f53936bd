import { daysLater } from '@/utils/dates'
import { isCalendarDay } from '@/utils/pickerValue'

const BEFORE_TIME = /[ T]+(?:오전|오후)?\s*\d{1,2}:\d\d.*$/
const WEEKDAY = /\s*(?:\([월화수목금토일]\)|[월화수목금토일]요일)$/
/** Day 0 of dates that a spreadsheet stores as numbers. */
const FIRST_DAY = '1899-12-30'
const HALF_A_CENTURY = 18_262

/**
 * Returns the only day, "YYYY-MM-DD", that a written date can mean: "2011. 4. 4.", "25.01.01", "090202". Returns
 * nothing if it is invalid or ambiguous. Birthdays are never in the future, other days at most 50 years ahead.
 */
export function dayInCell(cell: string, today: string, isBirthday: boolean): string | undefined {
  const text = cell.replace(BEFORE_TIME, '').replace(WEEKDAY, '').trim()
  if (!/^'?\d[\d\s./년월일-]*$/.test(text)) return
  const latest = isBirthday ? today : daysLater(today, HALF_A_CENTURY)
  const parts = text.match(/\d+/g)!
  const days = new Set(readings(parts).flatMap((reading) => dayOf(reading, latest) ?? []))
  return days.size === 1 ? [...days][0] : undefined
}

/** Returns year, month and day in every possible order. */
function readings(parts: string[]): string[][] {
  const [first = '', second = '', third = ''] = parts
  if (parts.length === 3) {
    if (third.length !== 4) return [parts]
    return [
      [third, first, second],
      [third, second, first],
    ]
  }
  if (parts.length > 1) return []
  const cut = (digits: string) => [digits.slice(0, -4), digits.slice(-4, -2), digits.slice(-2)]
  if (first.length === 6 || first.length === 8) return [cut(first)]
  if (first.length !== 5) return []
  // A number: either "090202" without its leading zero or a spreadsheet's day count.
  return [cut(`0${first}`), daysLater(FIRST_DAY, Number(first)).split('-')]
}

function dayOf([year = '', month = '', day = '']: string[], latest: string) {
  if (month.length > 2 || day.length > 2) return
  const rest = `-${month.padStart(2, '0')}-${day.padStart(2, '0')}`
  const years = year.length === 2 ? [`20${year}`, `19${year}`] : year.length === 4 ? [year] : []
  return years.map((one) => one + rest).find((one) => one >= '1900' && one <= latest && isCalendarDay(one))
}
