import { ClientError } from '@/utils/clientError'
import { formatCount } from '@/utils/count'

/** Most names in a list, numbers in a range and people in a group. */
export const MAX_ENTRIES = 1000
const MAX_NAME_LENGTH = 80
/** Most characters in a text box for names. */
export const MAX_LIST_TEXT = MAX_ENTRIES * (MAX_NAME_LENGTH + 1)

export interface NameEntry {
  /** Position in the original list. */
  id: number
  name: string
  /** Name for display, print and copying. Repeated names get a number. */
  label: string
}

const isUnreadable = (name: string) => name.length > MAX_NAME_LENGTH || /[\u0000-\u001f\u007f]/.test(name)

/** Parses a list with one name per line. */
export function parseNameList(
  text = '',
  emptyMessage = '이름을 한 줄에 한 명씩 입력해 주세요.',
): NameEntry[] {
  const names = text
    .split(/\r?\n/)
    .map((line) => line.trim().normalize('NFC'))
    .filter(Boolean)
  if (!names.length) throw new ClientError(emptyMessage)
  if (names.length > MAX_ENTRIES)
    throw new ClientError(`한 번에 ${formatCount(MAX_ENTRIES)}명까지 입력할 수 있습니다.`)
  if (names.some(isUnreadable))
    throw new ClientError(
      '이름은 한 줄에 하나씩, 80자 이내로 입력해 주세요. 엑셀에서는 한 열만 복사해 주세요.',
    )

  const counts = new Map<string, number>()
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1)
  return names.map((name, id) => ({
    id,
    name,
    label: counts.get(name)! > 1 ? `${name} (${id + 1}번)` : name,
  }))
}

export const hasRepeatedNames = (entries: NameEntry[]) => entries.some(({ name, label }) => name !== label)

export type PickIndex = (count: number) => number

const RANGE = 2 ** 32
const systemRandom = (values: Uint32Array<ArrayBuffer>) => crypto.getRandomValues(values)

/** Returns a random index below `count`, each equally likely. Numbers from `limit` on would favour low ones: they are drawn again. */
export function pickRandomIndex(
  count: number,
  fill: (values: Uint32Array<ArrayBuffer>) => unknown = systemRandom,
) {
  if (!Number.isSafeInteger(count) || count < 1 || count > MAX_ENTRIES)
    throw new ClientError('대상 수를 확인해 주세요.')
  const limit = RANGE - (RANGE % count)
  const value = new Uint32Array(1)
  do fill(value)
  while (value[0]! >= limit)
  return value[0]! % count
}
