import { daysLater } from '@/utils/dates'
import { isCalendarDay } from '@/utils/pickerValue'

const BEFORE_TIME = /[ T]+(?:오전|오후)?\s*\d{1,2}:\d\d.*$/
const WEEKDAY = /\s*(?:\([월화수목금토일]\)|[월화수목금토일]요일)$/
/** How spreadsheets count days when nobody tells them that a figure is a date. */
const FIRST_DAY = '1899-12-30'
const HALF_A_CENTURY = 18_262

/**
 * The one day, "YYYY-MM-DD", that people can have meant in any of their ways to write it: "2011. 4. 4.", "25.01.01", "090202".
 * Nothing where it is no day or may be another one. A birthday is never in the future, and other days are not far in it.
 */
export function dayInCell(cell: string, today: string, isBirthday: boolean): string | undefined {
  const text = cell.replace(BEFORE_TIME, '').replace(WEEKDAY, '').trim()
  if (!/^'?\d[\d\s./년월일-]*$/.test(text)) return
  const latest = isBirthday ? today : daysLater(today, HALF_A_CENTURY)
  const parts = text.match(/\d+/g)!
  const days = new Set(readings(parts).flatMap((reading) => dayOf(reading, latest) ?? []))
  return days.size === 1 ? [...days][0] : undefined
}

/** Year, month and day in every order that the parts allow. */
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
  // Typed as a figure, "090202" has lost its zero, or it is a day as a spreadsheet counts it.
  return [cut(`0${first}`), daysLater(FIRST_DAY, Number(first)).split('-')]
}

function dayOf([year = '', month = '', day = '']: string[], latest: string) {
  if (month.length > 2 || day.length > 2) return
  const rest = `-${month.padStart(2, '0')}-${day.padStart(2, '0')}`
  const years = year.length === 2 ? [`20${year}`, `19${year}`] : year.length === 4 ? [year] : []
  return years.map((one) => one + rest).find((one) => one >= '1900' && one <= latest && isCalendarDay(one))
}
