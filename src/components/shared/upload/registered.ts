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
export function nextFreeNumber(people: RegisteredPerson[]) {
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
 * Matches rows with registered people who have the same name and the same birthday, phone or number. If most of them
 * have other numbers in the file, or most numbers belong to strangers, the numbers come from another program: they are
 * ignored, and new people get free ones. `knowsAll` is `false` for an employee who sees only some of the people.
 */
export function effectsOf(
  { rows, numberAt, nameAt, birthdayAt, phonesAt }: Omit<UploadPreview, 'errors'>,
  people: RegisteredPerson[],
  knowsAll: boolean,
) {
  const search = searchByNumber(people)
  const byName = peopleBy(people, ({ name }) => plainName(name))
  const found = rows.map((row) => {
    const owners = search(row[numberAt]!.text)
    const namesakes = (byName.get(plainName(row[nameAt]!.text)) ?? [])
      .map((person) => ({ person, likeness: likenessOf(person, row) + Number(owners.includes(person)) }))
      .filter(({ likeness }) => likeness >= 0)
      .sort((one, other) => other.likeness - one.likeness)
    const same = namesakes.find(({ likeness }) => likeness >= 1)?.person
    return { row, owners, same, alike: namesakes.map(({ person }) => person) }
  })
  const known = found.filter(({ same }) => same)
  const renumbered = new Set(known.flatMap(({ same, owners }) => (owners.includes(same!) ? [] : same!)))
  const strangers = found.filter(({ row, owners: [owner], same }) => !same && owner && isStranger(owner, row))
  // Ignore a single stranger: it may be a registered person whose name and phone were corrected.
  const strange = strangers.length > 1 ? strangers.length : 0
  const isForeign = renumbered.size + strange > (known.length + strange) / 2
  const newNumbers = new Map<string, string>()
  const written = rows.map((row) => ({ name: '', number: row[numberAt]!.text }))
  const firstFree = nextFreeNumber([...people, ...written])

  return found.map(({ row, owners, same, alike }): RowEffect => {
    if (same) return { changes: same, number: textOf(same.number) }
    const isNew = alike.length ? { doubt: 'namesake' as const, alike } : {}
    const [owner] = owners
    const isNoNumber = isForeign && (owner || !isCardNumber(row[numberAt]!.text))
    if (knowsAll && (isNoNumber || renumbered.has(owner!))) return { ...isNew, number: newNumber(row) }
    if (owners.length > 1) return { doubt: 'alike', alike: owners }
    if (owner) return { doubt: 'other', changes: owner, number: textOf(owner.number) }
    return knowsAll ? isNew : { doubt: 'unseen' }
  })

  /** Whether a row has the number of a registered person, but another name and another birthday or phone. */
  function isStranger(person: RegisteredPerson, row: Row) {
    const hasPhones = phonesOf(person).length > 0 && phonesAt.some((at) => row[at]!.text)
    const hasBirthdays = !isBlankOrMasked(person.birth) && !!row[birthdayAt]?.text
    const isNamesake = plainName(person.name) === plainName(row[nameAt]!.text)
    return !isNamesake && (hasPhones || hasBirthdays) && likenessOf(person, row) < 1
  }

  /**
   * Rates how well the birthday and phone in a row fit a registered person: below 0 if they are another person's, below 1 if neither is
   * the same. Current people get a higher rating than former ones.
   */
  function likenessOf(person: RegisteredPerson, row: Row) {
    const { birth, left } = person
    const birthday = isBlankOrMasked(birth) ? undefined : row[birthdayAt]?.text
    const phones = phonesOf(person)
    const hasPhone = phonesAt.some((at) => phones.includes(row[at]!.text))
    const hasBirthday = !!birthday && birth === birthday
    if (birthday && !hasBirthday && !hasPhone) return -2
    return Number(hasBirthday) * 4 + Number(hasPhone) * 2 + (left ? 0 : 0.5)
  }

  /** Returns a free number for a new person. If the file lists the person twice, both rows get the same one. */
  function newNumber(row: Row) {
    const who = [nameAt, birthdayAt, ...phonesAt].map((at) => plainName(row[at]?.text)).join(' ')
    if (!newNumbers.has(who)) newNumbers.set(who, String(firstFree + newNumbers.size))
    return newNumbers.get(who)!
  }
}
const phonesOf = ({ record }: RegisteredPerson) =>
  [record?.tel, record?.sub_tel].map(formatPhoneNumber).filter(Boolean)
type Row = UploadPreview['rows'][number]
