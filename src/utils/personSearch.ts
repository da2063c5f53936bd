import { listOf } from './listOf'

/** A row of a people search. Its other fields belong to the screen that asked. */
export interface PersonSearchResult {
  id?: number | string
  name?: string
  member_number?: number | string
  number?: number | string
  status?: string
  end_day?: string | null
  [field: string]: unknown
}
/** Query parameters of a people search. Screens can add others, such as a status. */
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

/** Loads people from the screen's own endpoint. It may ignore the signal: late responses are dropped anyway. */
export type FetchPersonPage = (query: PersonSearchQuery, signal: AbortSignal) => Promise<PersonSearchPage>
/** Source of a row's key: the name of a field, or a function that returns the key. */
export type PersonKey = string | ((row: any) => unknown)

/** Keys are compared as text: 7 and "7" are one person. */
export const personKey = (row: any, key: PersonKey = 'id') =>
  String((typeof key === 'function' ? key(row) : row?.[key]) ?? '')

/** Returns number and status, which tell people with the same name apart. */
export const personDetail = (row: PersonSearchResult) =>
  detailOf([row.member_number, row.number, row.member_id, row.staff_id], row.status)

/** Like `personDetail`, for a selected person, whose `member_id` is a key that means nothing to users. */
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
