import { listOf } from './listOf'

/** A row of a people search. Its other fields belong to the screen that asked. */
export interface PersonSearchResult {
  id?: number | string
  name?: string
  member_number?: number | string
  number?: number | string
  status?: string
  [field: string]: unknown
}
/** The caller's own fields, then these; goes to the server as it is. */
export interface PersonSearchQuery {
  search: string
  /** From 1. */
  page: number
  page_size: number
  [field: string]: unknown
}
/** All rows at once, or one page of them. */
export type PersonSearchPage =
  | PersonSearchResult[]
  | {
      results?: PersonSearchResult[] | null
      count?: number | null
      page?: number | null
      [field: string]: unknown
    }

/** Asks the screen's own endpoint. It may ignore the signal: late answers are dropped all the same. */
export type FetchPersonPage = (query: PersonSearchQuery, signal: AbortSignal) => Promise<PersonSearchPage>
/** Names the key of a row: a field, or a function of the row. */
export type PersonKey = string | ((row: any) => unknown)

/** Keys are compared as text: 7 and "7" are one person. */
export const personKey = (row: any, key: PersonKey = 'id') =>
  String((typeof key === 'function' ? key(row) : row?.[key]) ?? '')

/** Number and status, which tell people of one name apart. */
export const personDetail = (row: PersonSearchResult) =>
  detailOf([row.member_number, row.number, row.member_id, row.staff_id], row.status)

/** The same for a chosen person, whose `member_id` is a key that says nothing to a reader. */
export const selectionDetail = (entry: PersonSearchResult) =>
  detailOf([entry.member_number, entry.number, entry.staff_id], entry.status)

export function readPersonPage(answer: PersonSearchPage, askedPage: number) {
  const results = listOf<PersonSearchResult>(answer)
  const page = Array.isArray(answer) ? {} : answer
  return { results, count: page.count ?? results.length, page: page.page || askedPage }
}

function detailOf(numbers: unknown[], status: unknown) {
  const isSet = (value: unknown) => value !== undefined && value !== null && value !== ''
  return [numbers.find(isSet), status].filter(isSet).join(' · ')
}
