import { hexadecimal, sha256 } from '@/utils/sha256'
import { readStored, writeStored } from '@/utils/storedText'

/** Stored hash of the PIN that ends a lesson's kiosk. The PIN itself is never stored. */
export interface UserAttendancePin {
  /** 32 hexadecimal digits, generated at each start of the kiosk. */
  salt: string
  /** SHA-256 of salt and PIN, 64 hexadecimal digits. */
  digest: string
}
type LessonKey = string | number

const keyOf = (center: string, lesson: LessonKey) => `ua_pin:${center}:${lesson}`

export async function createUserAttendancePin(pin: string): Promise<UserAttendancePin> {
  const salt = hexadecimal(crypto.getRandomValues(new Uint8Array(16)))
  return { salt, digest: await digestOf(salt + pin) }
}

/** Throws if the device can't store the record. */
export function saveUserAttendancePin(center: string, lesson: LessonKey, record: UserAttendancePin) {
  localStorage.setItem(keyOf(center, lesson), JSON.stringify(record))
}

export async function storeUserAttendancePin(center: string, lesson: LessonKey, pin: string) {
  saveUserAttendancePin(center, lesson, await createUserAttendancePin(pin))
}

export const hasUserAttendancePin = async (center: string, lesson: LessonKey) =>
  !!(await readRecord(center, lesson))

/** Compares an entered PIN with the stored one. "none": there is no valid record. */
export async function verifyUserAttendancePin(
  center: string,
  lesson: LessonKey,
  entered: string,
): Promise<'none' | 'match' | 'mismatch'> {
  const record = await readRecord(center, lesson)
  if (!record) return 'none'
  const { salt, digest } = record
  // Older records were made with a colon between salt and PIN.
  const possible = await Promise.all([digestOf(salt + entered), digestOf(`${salt}:${entered}`)])
  return possible.includes(digest) ? 'match' : 'mismatch'
}

async function readRecord(center: string, lesson: LessonKey): Promise<UserAttendancePin | undefined> {
  const text = readStored(keyOf(center, lesson)) ?? ''
  if (/^\d{4,8}$/.test(text)) return replacePlainPin(center, lesson, text)
  try {
    const record = JSON.parse(text)
    return /^[\da-f]{32}$/.test(record.salt) && /^[\da-f]{64}$/.test(record.digest) ? record : undefined
  } catch {
    return undefined
  }
}

/** Replaces a PIN that an earlier version stored as plain text. */
async function replacePlainPin(center: string, lesson: LessonKey, pin: string) {
  const record = await createUserAttendancePin(pin)
  writeStored(keyOf(center, lesson), JSON.stringify(record))
  return record
}

const digestOf = (text: string) => sha256(new TextEncoder().encode(text))
