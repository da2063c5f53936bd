import type { AxiosResponse } from 'axios'
import { listOf } from '@/utils/listOf'

/**
 * For each record, the response that first brought it to this page. Responses are numbered in the order of
 * their arrival. The outer key is made of session, centre and list; the inner one is the record's id.
 */
const lists = new Map<string, Map<unknown, number>>()
const firstReadings = new WeakMap<object, number>()
/** Records that were loaded as one page of a longer list. */
const onPages = new WeakSet<object>()
let answers = 0

export const answersSoFar = () => answers

/**
 * Whether the record first came to this page after `earlier`, an earlier result of `answersSoFar`. Pass the
 * record that the API returned, not a copy.
 */
export const isFirstReadAfter = (record: object, earlier: number) =>
  (firstReadings.get(record) ?? Infinity) > earlier

/** Whether the list has more records than these: a missing one may be on another page. */
export const isPartOfList = (records: object[]) => records.some((record) => onPages.has(record))

export function noteReadings({ config, data }: AxiosResponse) {
  answers++
  // Records created at "/lesson/create/" are listed at "/lesson/".
  const address = (config.url ?? '').replace(/\?.*/, '').replace(/\/create\/$/, '/')
  const place = `${config._authVersion} ${config.headers['X-Center-Code']}`
  const rows = listOf(data)
  for (const record of rows.length ? rows : [data]) {
    const id = record?.id ?? record?.center_code
    if (id === undefined) continue
    const own = `/${id}/`
    const list = `${place} ${address.endsWith(own) ? address.slice(0, 1 - own.length) : address}`
    const known = lists.get(list) ?? new Map<unknown, number>()
    lists.set(list, known)
    if (!known.has(id)) known.set(id, answers)
    firstReadings.set(record, known.get(id)!)
    if (data.count > rows.length) onPages.add(record)
  }
}
