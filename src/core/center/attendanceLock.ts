import { ref } from 'vue'
import { isNavigationFailure, NavigationFailureType, type Router } from 'vue-router'
import { writeStored } from '@/utils/storedText'
import { currentAccount } from '../session/authSession'
import { coveringLock } from '../session/sessionPause'
import { hasUnsavedInput } from '../session/unsavedInput'

/**
 * While a self check-in kiosk runs, the centre's other screens on this device stay behind the lock page. The stored record
 * is the only truth about it; without a readable one nothing is locked.
 */
interface UserAttendanceLock {
  locked: boolean
  lessonId?: string | number
  /** Address of the kiosk inside the client. */
  url?: string
  /** Launch time in milliseconds. */
  at?: number
  unlockedAt?: number | null
  /** Accounts that have signed in with their password since: the lock doesn't hold for their windows. */
  liftedFor?: string[]
  /** New on every write, so that other windows notice each of them. */
  nonce: string
}

const PREFIX = 'ua_admin_lock:'
export const attendanceLockKey = (center: string) => PREFIX + center

/** They grow with every change, so that what depends on a lock is computed anew. */
const changesHere = ref(0)
export const lockChangesElsewhere = ref(0)
window.addEventListener('storage', ({ key }) => {
  if (key === null || key.startsWith(PREFIX)) lockChangesElsewhere.value++
})
// A page that the browser kept aside has heard nothing meanwhile.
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

/** Whether the lock holds for this window: its account, if there is one, hasn't signed in with a password since. */
function isLocked(center: string) {
  const lock = readAttendanceLock(center)
  return lock?.locked === true && !lock.liftedFor?.includes(currentAccount())
}
const storedCenters = () =>
  Object.keys(localStorage)
    .filter((key) => key.startsWith(PREFIX))
    .map((key) => key.slice(PREFIX.length))

/**
 * The code under which a centre is locked; empty when it isn't. An address may write a code in other letters, or with signs
 * that no header can carry, and still reach the centre: requests leave them out, and servers are lenient.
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

/** The lock page takes the place of this window's screen. Where something was typed, the lock lies over it instead. */
export async function goBehindLock(router: Router, center: string, next?: string) {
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
    // A full storage must shut nobody out: without a record nothing is locked.
    if (!locked) writeStored(attendanceLockKey(center), null)
    changesHere.value++
  }
}

/** After a password sign-in, for its account alone: a forgotten PIN must not shut people out of their own device. */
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
