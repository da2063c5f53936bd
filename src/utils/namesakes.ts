import { dottedDate } from './dates'

/** The person of a row. */
export interface Person {
  /** Key by which the server knows the person. */
  id?: number | string | null
  name?: string | null
  /** Number by which users know the person, such as a member's. */
  number?: unknown
  birth?: string | null
  /** Whether `id` is a member's key. A message from a list is then sent to the member's current phone number. */
  isMember?: boolean
}

export const personId = ({ id }: Person) => String(id ?? '')

/** Returns the people who share their name with somebody else. The same person in several rows doesn't count. */
export function namesakesAmong<One extends Person>(people: readonly One[]): One[] {
  const named = new Map<string, Set<string>>()
  for (const person of people) {
    const name = nameOf(person)
    if (!named.has(name)) named.set(name, new Set())
    named.get(name)!.add(personId(person))
  }
  return people.filter((person) => nameOf(person) && named.get(nameOf(person))!.size > 1)
}

/** Returns "정도윤(1015)" or, for a person without a number, "정도윤(2016.03.02)". */
export function nameWithDetail(person: Person) {
  const detail = person.number || dottedDate(person.birth)
  return nameOf(person) + (detail ? `(${detail})` : '')
}

const nameOf = ({ name }: Person) => name?.trim() ?? ''
