import { dottedDate } from './dates'

/** Whom a row is about. */
export interface Person {
  /** By which the server knows the person. */
  id?: number | string | null
  name?: string | null
  /** By which people do: a member's number. */
  number?: unknown
  birth?: string | null
  /** The `id` is a member's key: a message out of a list goes to the number that the member has by then. */
  isMember?: boolean
}

export const personId = ({ id }: Person) => String(id ?? '')

/** Those whose name stands there for somebody else, too. One person on several rows is nobody's namesake. */
export function namesakesAmong<One extends Person>(people: readonly One[]): One[] {
  const named = new Map<string, Set<string>>()
  for (const person of people) {
    const name = nameOf(person)
    if (!named.has(name)) named.set(name, new Set())
    named.get(name)!.add(personId(person))
  }
  return people.filter((person) => nameOf(person) && named.get(nameOf(person))!.size > 1)
}

/** "정도윤(1015)", without a number "정도윤(2016.03.02)". */
export function nameWithDetail(person: Person) {
  const detail = person.number || dottedDate(person.birth)
  return nameOf(person) + (detail ? `(${detail})` : '')
}

const nameOf = ({ name }: Person) => name?.trim() ?? ''
