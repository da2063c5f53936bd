import { isCardNumber } from '@/api/cardNumber'
import { isBlankOrMasked } from '@/utils/edits'
import { plainName } from '@/utils/personName'
import { formatPhoneNumber } from '@/utils/phone'
import type { UploadPreview } from './readUpload'

/** Somebody whom the centre knows already, in whatever state. */
export interface RegisteredPerson {
  number?: unknown
  name: string
  birth?: string | null
  /** The status of somebody who has left. */
  left?: string
  /** All that the centre's list tells of them. */
  record?: { tel?: string; sub_tel?: string }
}
const FIRST_NUMBER = 1001
/** As many as one file may bring. */
const WANTED_NUMBERS = 1000

const textOf = (number: unknown) => String(number ?? '').trim()
/** Numbers that a spreadsheet may have taken for figures are the same without their zeros. */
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

/** From here on no number is taken, for as many people as a file may bring. */
export function nextFreeNumber(people: RegisteredPerson[]) {
  const taken = people.map(({ number }) => Number(number) || 0).sort((one, other) => one - other)
  const isNear = (free: number, number: number) => number >= free && number < free + WANTED_NUMBERS
  return taken.reduce((free, number) => (isNear(free, number) ? number + 1 : free), FIRST_NUMBER)
}

/** Returns who may be meant by a number: the one who has exactly this, else those whose numbers differ by leading zeros only. */
function searchByNumber(people: RegisteredPerson[]) {
  const exact = new Map(people.map((person) => [textOf(person.number), person]))
  const alike = peopleBy(people, ({ number }) => plainNumber(number))
  return (number: string) => {
    const person = exact.get(number)
    return person ? [person] : (alike.get(plainNumber(number)) ?? [])
  }
}

/** What sending a row does to the people of the centre. */
export interface RowEffect {
  /** Whose record it changes; nobody's when it makes a new one. */
  changes?: RegisteredPerson
  /** Sent in place of the file's number. */
  number?: string
  /**
   * Why people are asked first: the number is somebody else's, nobody can tell whether somebody has it, several have it but for
   * the zeros before it, or only the name is the same as somebody's.
   */
  doubt?: 'other' | 'unseen' | 'alike' | 'namesake'
  /** The people who may be meant. */
  alike?: RegisteredPerson[]
}
/**
 * Finds out whom the rows are about: somebody of the same name whose birthday, phone or number is the same. If most of them have other
 * numbers in the file, or most numbers belong to strangers, these come from another program. Such a number tells nothing, and a new
 * person gets a free one in its place.
 * `knowsAll` is false for an employee whose list leaves out those whom others teach.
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
  // A single one may be somebody whose name and phone were corrected.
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

  /** True if the name differs, and so does the birthday or phone where both sides have one. */
  function isStranger(person: RegisteredPerson, row: Row) {
    const hasPhones = phonesOf(person).length > 0 && phonesAt.some((at) => row[at]!.text)
    const hasBirthdays = !isBlankOrMasked(person.birth) && !!row[birthdayAt]?.text
    const isNamesake = plainName(person.name) === plainName(row[nameAt]!.text)
    return !isNamesake && (hasPhones || hasBirthdays) && likenessOf(person, row) < 1
  }

  /** Returns less than 0 for another person, and less than 1 if only the name is the same. Records in use come before left ones. */
  function likenessOf(person: RegisteredPerson, row: Row) {
    const { birth, left } = person
    const birthday = isBlankOrMasked(birth) ? undefined : row[birthdayAt]?.text
    const phones = phonesOf(person)
    const hasPhone = phonesAt.some((at) => phones.includes(row[at]!.text))
    const hasBirthday = !!birthday && birth === birthday
    if (birthday && !hasBirthday && !hasPhone) return -2
    return Number(hasBirthday) * 4 + Number(hasPhone) * 2 + (left ? 0 : 0.5)
  }

  /** Gives one number to somebody who stands twice in the file. */
  function newNumber(row: Row) {
    const who = [nameAt, birthdayAt, ...phonesAt].map((at) => plainName(row[at]?.text)).join(' ')
    if (!newNumbers.has(who)) newNumbers.set(who, String(firstFree + newNumbers.size))
    return newNumbers.get(who)!
  }
}
const phonesOf = ({ record }: RegisteredPerson) =>
  [record?.tel, record?.sub_tel].map(formatPhoneNumber).filter(Boolean)
type Row = UploadPreview['rows'][number]
