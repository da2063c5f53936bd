import { plainName } from '@/utils/personName'
import type { UploadPreview } from './readUpload'

/** Somebody whom the centre knows already, in whatever state. */
export interface RegisteredPerson {
  number?: unknown
  name: string
  birth?: string | null
  /** The status of somebody who has left. */
  left?: string
  /** All that the centre's list tells of them. */
  record?: object
}
const FIRST_NUMBER = 1001
/** As many as one file may bring. */
const WANTED_NUMBERS = 1000

const textOf = (number: unknown) => String(number ?? '').trim()
/** Numbers that a spreadsheet may have taken for figures are the same without their zeros. */
const plainNumber = (number: unknown) => textOf(number).replace(/^0+(?=.)/, '')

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

/** Who may be meant by a number of a file: the one who has exactly this, else whose number differs by zeros before it only. */
function searchByNumber(people: RegisteredPerson[]) {
  const exact = new Map(people.map((person) => [textOf(person.number), person]))
  const alike = peopleBy(people, ({ number }) => plainNumber(number))
  return (number: string) => {
    const person = exact.get(number)
    return person ? [person] : (alike.get(plainNumber(number)) ?? [])
  }
}
/** What two rows of a file have in common when they are about one number. */
export function numberMeant(people: RegisteredPerson[]) {
  const search = searchByNumber(people)
  return (number: string) => {
    const found = search(number)
    return found.length === 1 ? `known ${textOf(found[0]!.number)}` : plainNumber(number)
  }
}

/** What sending a row does to the people of the centre. */
export interface RowEffect {
  /** Whose record it changes; nobody's when it makes a new one. */
  changes?: RegisteredPerson
  /**
   * Why people are asked first: this is somebody of another name or birthday, nobody can tell whether somebody has the number, or
   * several have it but for the zeros before it.
   */
  doubt?: 'other' | 'unseen' | 'alike'
  alike?: RegisteredPerson[]
  /** For a new one: who may be the same person under another number. */
  namesake?: RegisteredPerson
}

/** `knowsAll`: no employee's view, which leaves out those whom others teach. */
export function effectsOf(
  { rows, numberAt, nameAt, birthdayAt }: UploadPreview,
  people: RegisteredPerson[],
  knowsAll: boolean,
) {
  const search = searchByNumber(people)
  const byName = peopleBy(people, ({ name }) => plainName(name))
  return rows.map((row): RowEffect => {
    const namesakes = byName.get(plainName(row[nameAt]!.text)) ?? []
    const birthday = row[birthdayAt]?.text
    const found = search(row[numberAt]!.text)
    const [changes] = found
    if (found.length > 1) return { doubt: 'alike', alike: found }
    if (changes) {
      const isOther =
        !namesakes.includes(changes) ||
        (!!birthday &&
          changes.birth !== birthday &&
          // Without a birthday of its own, the record may still be of a child whose namesake has this one.
          (!!changes.birth || namesakes.some(({ birth }) => birth === birthday)))
      return isOther ? { changes, doubt: 'other' } : { changes }
    }
    const isSame = ({ birth }: RegisteredPerson) => !birth || !birthday || birth === birthday
    return { doubt: knowsAll ? undefined : 'unseen', namesake: namesakes.find(isSame) }
  })
}
