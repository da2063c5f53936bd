import { ref } from 'vue'
import { isNavigationFailure, NavigationFailureType, type Router } from 'vue-router'
import { writeStored } from '@/utils/storedText'
import { currentAccount } from '../session/authSession'
import { coveringLock } from '../session/sessionPause'
import { hasUnsavedInput } from '../session/unsavedInput'

/**
 * Lock of a centre's screens on this device while a self check-in kiosk runs. It is a record in
 * `localStorage`; if that is missing or unreadable, nothing is locked.
 */
interface UserAttendanceLock {
  locked: boolean
  lessonId?: string | number
  /** Address of the kiosk inside the client. */
  url?: string
  /** Launch time in milliseconds. */
  at?: number
  unlockedAt?: number | null
  /**
   * Accounts that have signed in with their password since the kiosk was launched: their windows aren't
   * locked.
   */
  liftedFor?: string[]
  /** New on every write, so that other windows notice each of them. */
  nonce: string
}

const PREFIX = 'ua_admin_lock:'
export const attendanceLockKey = (center: string) => PREFIX + center

/** Incremented with every change, so that everything that depends on a lock is computed again. */
const changesHere = ref(0)
export const lockChangesElsewhere = ref(0)
window.addEventListener('storage', ({ key }) => {
  if (key === null || key.startsWith(PREFIX)) lockChangesElsewhere.value++
})
// A page restored from the back/forward cache has missed the storage events.
window.addEventListener('pageshow', ({ persisted }) => persisted && lockChangesElsewhere.value++)

export function readAttendanceLock(center: string): UserAttendanceLock | undefined {
  void [changesHere.value, lockChangesElsewhere.value]
  try {
    const record = JSON.parse(localStorage.getItem(attendanceLockKey(center)) ?? 'null')
    return record && typeof record === 'object' ? record : undefined
  } catch {
    return undefined
  }
}

/** Whether the centre is locked for this window's account. */
function isLocked(center: string) {
  const lock = readAttendanceLock(center)
  return lock?.locked === true && !lock.liftedFor?.includes(currentAccount())
}
const storedCenters = () =>
  Object.keys(localStorage)
    .filter((key) => key.startsWith(PREFIX))
    .map((key) => key.slice(PREFIX.length))

/**
 * Returns the code under which a centre is locked; empty if it isn't. An address may write the code in
 * other letter case, or with characters that headers can't carry, and still reach the centre.
 */
export function lockedCenter(code: string): string {
  if (isLocked(code)) return code
  const asSent = plain(code)
  return storedCenters().find((center) => asSent && plain(center) === asSent && isLocked(center)) ?? ''
}
const plain = (code: string) => code.replaceAll(/[^!-~]/g, '').toLowerCase()
export const isAttendanceLocked = (center: string) => !!lockedCenter(center)

export const lockPageOf = (center: string, next?: string) => ({
  name: 'AttendanceLock',
  params: { code: center },
  query: { next },
})

/** Opens the lock page. A screen with unsaved input is covered instead. */
export async function openLockPage(router: Router, center: string, next?: string) {
  const refusal = hasUnsavedInput() || (await router.replace(lockPageOf(center, next)).catch(() => {}))
  if (refusal === true || isNavigationFailure(refusal, NavigationFailureType.aborted))
    coveringLock.value = center
}

/** Locks the centre for a kiosk that is about to open. Throws when the device cannot store it. */
export function startAttendanceLock(center: string, kiosk: { lessonId: string | number; url: string }) {
  write(center, { ...kiosk, locked: true, at: Date.now() })
}

export function setUserAttendanceLocked(center: string, locked: boolean) {
  try {
    write(center, {
      ...readAttendanceLock(center),
      locked,
      unlockedAt: locked ? null : Date.now(),
      liftedFor: undefined,
    })
  } catch {
    // The storage is full. To unlock, delete the record: without one nothing is locked.
    if (!locked) writeStored(attendanceLockKey(center), null)
    changesHere.value++
  }
}

/**
 * Lifts all locks for an account that has signed in with its password: a forgotten PIN must not lock people
 * out of their own device.
 */
export function liftAttendanceLocks(account: string) {
  for (const center of storedCenters()) {
    const lock = readAttendanceLock(center)
    if (!lock?.locked) continue
    try {
      write(center, { ...lock, liftedFor: [...(lock.liftedFor ?? []), account] })
    } catch {
      setUserAttendanceLocked(center, false)
    }
  }
}

function write(center: string, record: Omit<UserAttendanceLock, 'nonce'>) {
  const nonce = Math.random().toString(36).slice(2)
  localStorage.setItem(attendanceLockKey(center), JSON.stringify({ ...record, nonce }))
  changesHere.value++
}
