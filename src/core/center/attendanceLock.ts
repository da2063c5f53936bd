/**
 * While a self check-in kiosk runs, the centre's other screens on this device stay behind the lock page. The stored record
 * is the only truth about it; without a readable one nothing is locked.
 */
export interface UserAttendanceLock {
  locked: boolean
  lessonId?: string | number
  /** Address of the kiosk inside the client. */
  url?: string
  /** Launch time in milliseconds. */
  at?: number
  unlockedAt?: number | null
  /** New on every write, so that other windows notice each of them. */
  nonce: string
}

const PREFIX = 'ua_admin_lock:'
export const attendanceLockKey = (center: string) => PREFIX + center

export function readAttendanceLock(center: string): UserAttendanceLock | undefined {
  try {
    const record = JSON.parse(localStorage.getItem(attendanceLockKey(center)) ?? 'null')
    return record && typeof record === 'object' ? record : undefined
  } catch {
    return undefined
  }
}

export const isAttendanceLocked = (center: string) => readAttendanceLock(center)?.locked === true

/** Locks the centre for a kiosk that is about to open. Throws when the device cannot store it. */
export function startAttendanceLock(center: string, kiosk: { lessonId: string | number; url: string }) {
  write(center, { ...kiosk, locked: true, at: Date.now() })
}

export function setUserAttendanceLocked(center: string, locked: boolean) {
  try {
    write(center, { ...readAttendanceLock(center), locked, unlockedAt: locked ? null : Date.now() })
  } catch {
    // The caller leaves the lock page all the same.
  }
}

/** After a password sign-in: a forgotten PIN must not shut a centre out of its own device. */
export function endAttendanceLocks() {
  for (const key of Object.keys(localStorage))
    if (key.startsWith(PREFIX) && isAttendanceLocked(key.slice(PREFIX.length)))
      setUserAttendanceLocked(key.slice(PREFIX.length), false)
}

function write(center: string, record: Omit<UserAttendanceLock, 'nonce'>) {
  const nonce = Math.random().toString(36).slice(2)
  localStorage.setItem(attendanceLockKey(center), JSON.stringify({ ...record, nonce }))
}
