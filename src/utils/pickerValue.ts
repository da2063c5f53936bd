import {
  type CalendarDate,
  type CalendarDateTime,
  parseDate,
  parseDateTime,
  parseTime,
  type Time,
  toCalendarDateTime,
} from '@internationalized/date'
import { seoulMinute } from './dates'

export type PickerMode = 'date' | 'time' | 'datetime'
export type PickerValue = CalendarDate | CalendarDateTime | Time
/** Values that a date field accepts: a text, a `Date`, or hours and minutes. */
export type PickerInput = string | Date | { hours: number; minutes: number } | null | undefined

const DATE = /^(\d{4}-\d\d-\d\d)(?=$|[T ])/
const DATE_TIME = /^(\d{4}-\d\d-\d\d)[T ](\d\d:\d\d)(?=$|[:Z+-])/
const TIME = /^\d\d:\d\d$/

/**
 * Parses a value for the mode; returns `undefined` if it is invalid. Texts keep their time as written; a `Date` is read in Korean
 * time.
 */
export function parsePickerValue(input: PickerInput, mode: PickerMode): PickerValue | undefined {
  if (!input) return undefined
  try {
    if (input instanceof Date) return parseMoment(input, mode)
    if (typeof input === 'string') return parseText(input.trim(), mode)
    const { hours, minutes } = input
    return mode === 'time' ? parseTime([hours, minutes].map(twoDigits).join(':')) : undefined
  } catch {
    return undefined
  }
}

/** Whether a text, for example from an address, is an existing day: "YYYY-MM-DD". */
export const isCalendarDay = (text: unknown): text is string =>
  typeof text === 'string' && /^\d{4}-\d\d-\d\d$/.test(text) && !!parsePickerValue(text, 'date')

function parseMoment(moment: Date, mode: PickerMode) {
  const text = seoulMinute(moment)
  return parseText(mode === 'time' ? text.slice('YYYY-MM-DDT'.length) : text, mode)
}

function parseText(text: string, mode: PickerMode) {
  if (mode === 'time') return TIME.test(text) ? parseTime(text) : undefined
  const date = DATE.exec(text)?.[1]
  if (mode === 'date') return date ? parseDate(date) : undefined
  if (date === text) return toCalendarDateTime(parseDate(date))
  const [, day, time] = DATE_TIME.exec(text) ?? []
  return day ? parseDateTime(`${day}T${time}`) : undefined
}

/** Returns "YYYY-MM-DD", "HH:mm" or "YYYY-MM-DDTHH:mm", or '' if the value lacks a part. */
export function formatPickerValue(value: PickerValue | null | undefined, mode: PickerMode) {
  const date = value && 'year' in value && value.toString().slice(0, 10)
  const time = value && 'hour' in value && `${twoDigits(value.hour)}:${twoDigits(value.minute)}`
  if (mode === 'date') return date || ''
  if (mode === 'time') return time || ''
  return date && time ? `${date}T${time}` : ''
}

/** Compares the values as texts, which sort like the times. Both bounds are inclusive; a missing one is open. */
export function isPickerValueInRange(
  value: PickerValue | null | undefined,
  min: PickerValue | undefined,
  max: PickerValue | undefined,
  mode: PickerMode,
) {
  const [text, first, last] = [value, min, max].map((one) => formatPickerValue(one, mode)) as [
    string,
    string,
    string,
  ]
  return Boolean(text) && (!first || text >= first) && (!last || text <= last)
}

function twoDigits(number: number) {
  return String(number).padStart(2, '0')
}
