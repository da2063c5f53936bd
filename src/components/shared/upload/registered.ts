import { plainName, plainNumber, type UploadPreview } from './readUpload'

/** Somebody whom the centre knows already, in whatever state. */
export interface RegisteredPerson {
  number?: string | number
  name: string
  birth?: string | null
}
const FIRST_NUMBER = 1001
/** As many as one file may bring. */
const WANTED_NUMBERS = 1000

/** From here on no number is taken, for as many people as a file may bring. */
export function nextFreeNumber(people: RegisteredPerson[]) {
  const taken = people.map(({ number }) => Number(number) || 0).sort((one, other) => one - other)
  const isNear = (free: number, number: number) => number >= free && number < free + WANTED_NUMBERS
  return taken.reduce((free, number) => (isNear(free, number) ? number + 1 : free), FIRST_NUMBER)
}

/** What sending a row does to the people of the centre. */
export interface RowEffect {
  /** Whose record it changes; nobody's when it makes a new one. */
  changes?: RegisteredPerson
  /** That is somebody of another name, or nobody can tell. */
  isOther?: boolean
  /** For a new one: who may be the same person under another number. */
  namesake?: RegisteredPerson
}

/** `knowsAll`: no employee's view, which leaves out those whom others teach. */
export function effectsOf(
  { rows, numberAt, nameAt, birthdayAt }: UploadPreview,
  people: RegisteredPerson[],
  knowsAll: boolean,
) {
  const byNumber = new Map(people.map((person) => [plainNumber(person.number), person]))
  const named = people.map((person) => ({ person, name: plainName(person.name) }))
  return rows.map((row): RowEffect => {
    const name = plainName(row[nameAt]!.text)
    const changes = byNumber.get(plainNumber(row[numberAt]!.text))
    if (changes) return { changes, isOther: plainName(changes.name) !== name }
    const birthday = row[birthdayAt]?.text
    const isSame = ({ birth }: RegisteredPerson) => !birth || !birthday || birth === birthday
    return {
      isOther: !knowsAll,
      namesake: named.find((one) => one.name === name && isSame(one.person))?.person,
    }
  })
}
