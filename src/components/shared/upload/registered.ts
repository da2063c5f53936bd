import { isCardNumber } from '@/api/cardNumber'
import { isBlankOrMasked } from '@/utils/edits'
import { plainName } from '@/utils/personName'
import { formatPhoneNumber } from '@/utils/phone'
import type { UploadPreview } from './readUpload'

/** A person registered with the centre, whatever their status. */
export interface RegisteredPerson {
  number?: unknown
  name: string
  birth?: string | null
  /** The status of a former member or employee; missing for current ones. */
  left?: string
  /** The person's entry in the centre's list. */
  record?: { tel?: string; sub_tel?: string }
}
const FIRST_NUMBER = 1001
/** The most people that one file may contain. */
const WANTED_NUMBERS = 1000

const textOf = (number: unknown) => String(number ?? '').trim()
/** Returns a number without leading zeros, which a spreadsheet may have removed. */
export const plainNumber = (number: unknown) => textOf(number).replace(/^0+(?=.)/, '')

function peopleBy(people: RegisteredPerson[], keyOf: (person: RegisteredPerson) => string) {
  const groups = new Map<string, RegisteredPerson[]>()
  for (const person of people) {
    const group = groups.get(keyOf(person))
    if (group) group.push(person)
    else groups.set(keyOf(person), [person])
  }
  return groups
}

/** Returns the first of 1,000 free numbers in a row, enough for one file. */
export function nextFreeNumber(people: Pick<RegisteredPerson, 'number'>[]) {
  const taken = people.map(({ number }) => Number(number) || 0).sort((one, other) => one - other)
  const isNear = (free: number, number: number) => number >= free && number < free + WANTED_NUMBERS
  return taken.reduce((free, number) => (isNear(free, number) ? number + 1 : free), FIRST_NUMBER)
}

/**
 * Returns the people who may have a number: the exact match, otherwise those whose numbers differ only by leading
 * zeros.
 */
function searchByNumber(people: RegisteredPerson[]) {
  const exact = new Map(people.map((person) => [textOf(person.number), person]))
  const alike = peopleBy(people, ({ number }) => plainNumber(number))
  return (number: string) => {
    const person = exact.get(number)
    return person ? [person] : (alike.get(plainNumber(number)) ?? [])
  }
}

/** The effect of a row on the registered people. */
export interface RowEffect {
  /** The person whose record changes. Missing if the row creates one. */
  changes?: RegisteredPerson
  /** The number to send instead of the file's. */
  number?: string
  /**
   * The reason to ask the user first: the number belongs to somebody else (`other`), may belong to somebody whom this
   * employee can't see (`unseen`), matches several people except for leading zeros (`alike`), or only the name matches
   * (`namesake`).
   */
  doubt?: 'other' | 'unseen' | 'alike' | 'namesake'
  /** The people who may be meant. */
  alike?: RegisteredPerson[]
}
/**
 * Finds the registered person of each row: one with the same name, and the same birthday, phone or number. Without one, the
 * number's owner may be meant: ask. If the number is free, the row is a new person. `knowsAll` is `false` for an employee who
 * sees only some people.
 */
export function effectsOf(
  { rows, numberAt, nameAt, birthdayAt, phonesAt }: Omit<UploadPreview, 'errors'>,
  people: RegisteredPerson[],
  knowsAll: boolean,
) {
  const search = searchByNumber(people)
  const currentFirst = people.toSorted((one, other) => Number(!!one.left) - Number(!!other.left))
  const byName = peopleBy(currentFirst, ({ name }) => plainName(name))
  const found = rows.map((row) => {
    const owners = search(row[numberAt]!.text)
    const namesakes = (byName.get(plainName(row[nameAt]!.text)) ?? []).flatMap((person) => {
      const { birthday, phone } = compare(person, row)
      // Another birthday means another person, unless the phone is the same.
      if (birthday === false && !phone) return []
      // The birthday decides before the phone, and the phone before the number.
      return { person, likeness: (birthday ? 4 : 0) + (phone ? 2 : 0) + (owners.includes(person) ? 1 : 0) }
    })
    const [best] = namesakes.toSorted((one, other) => other.likeness - one.likeness)
    const same = best?.likeness ? best.person : undefined
    return { row, owners, same, alike: namesakes.map(({ person }) => person) }
  })

  const known = found.filter(({ same }) => same)
  /** People who have another number in the file. */
  const renumbered = new Set(known.flatMap(({ same, owners }) => (owners.includes(same!) ? [] : same!)))
  /** Rows with somebody else's number: the owner has another name, and another birthday or phone. */
  const strangers = found.filter(({ row, owners: [owner], same }) => {
    if (same || !owner || plainName(owner.name) === plainName(row[nameAt]!.text)) return false
    const shared = Object.values(compare(owner, row))
    return shared.includes(false) && !shared.includes(true)
  })
  // Ignore a single stranger: it may be a registered person whose name and phone were corrected.
  const strange = strangers.length > 1 ? strangers.length : 0
  /** Most numbers are wrong, so they come from another program: they don't say who is meant, and new people get free ones. */
  const hasForeignNumbers = renumbered.size + strange > (known.length + strange) / 2
  const firstFree = nextFreeNumber([...people, ...rows.map((row) => ({ number: row[numberAt]!.text }))])
  const newNumbers = new Map<string, string>()

  return found.map(({ row, owners, same, alike }): RowEffect => {
    if (same) return { changes: same, number: textOf(same.number) }
    const [owner] = owners
    const isOwnerMeant = owner && !(knowsAll && (hasForeignNumbers || renumbered.has(owner)))
    if (isOwnerMeant && owners.length > 1) return { doubt: 'alike', alike: owners }
    if (isOwnerMeant) return { doubt: 'other', changes: owner, number: textOf(owner.number) }
    if (!knowsAll) return { doubt: 'unseen' }
    const needsNumber = owner || (hasForeignNumbers && !isCardNumber(row[numberAt]!.text))
    const number = needsNumber ? newNumber(row) : undefined
    return alike.length ? { doubt: 'namesake', alike, number } : { number }
  })

  /** Whether a row has the birthday and a phone of a registered person; undefined if one of them has none. */
  function compare({ birth, record }: RegisteredPerson, row: Row) {
    const birthday = row[birthdayAt]?.text
    const phones = phonesAt.map((at) => row[at]!.text).filter(Boolean)
    const known = [record?.tel, record?.sub_tel].map(formatPhoneNumber).filter(Boolean)
    return {
      birthday: birthday && !isBlankOrMasked(birth) ? birthday === birth : undefined,
      phone: phones.length && known.length ? phones.some((phone) => known.includes(phone)) : undefined,
    }
  }

  /** Returns a free number for a new person. If the file lists the person twice, both rows get the same one. */
  function newNumber(row: Row) {
    const who = [nameAt, birthdayAt, ...phonesAt].map((at) => plainName(row[at]?.text)).join(' ')
    if (!newNumbers.has(who)) newNumbers.set(who, String(firstFree + newNumbers.size))
    return newNumbers.get(who)!
  }
}
type Row = UploadPreview['rows'][number]
