import { firstStored } from '@/utils/storedText'

/** Object that may contain a centre's code, such as the user store or a record. */
type Holder = object | null | undefined

const CENTER_KEYS = ['active_center', 'activeCenter']
const ROLE_KEYS = ['active_role', 'activeRole']

/**
 * Returns the active centre's code from `holder` or the browser's storage, in any of their formats; empty
 * without one.
 */
export function resolveActiveCenter(holder?: Holder): string {
  const { activeCenter, activeCenterCode, centerCode, active_center } = (holder ?? {}) as Record<
    string,
    unknown
  >
  return firstText(
    [activeCenter, activeCenterCode, centerCode, active_center, firstStored(CENTER_KEYS)],
    (record) => [record.code, record.center_code, record.center?.code, record.center?.center_code],
  )
}

/** The role in the active centre, in lower case; empty without one. */
export function resolveActiveRole(holder?: Holder): string {
  const { role, activeRole, activeCenter, active_center } = (holder ?? {}) as Record<string, unknown>
  const held = [role, activeRole, recordOnly(activeCenter), recordOnly(active_center)]
  return firstText([...held, firstStored(ROLE_KEYS), recordOnly(firstStored(CENTER_KEYS))], (record) => [
    record.role,
    record.active_role,
    record.membership_role,
    record.membership?.role,
  ]).toLowerCase()
}

function firstText(candidates: unknown[], fields: (record: any) => unknown[]): string {
  for (const candidate of candidates) {
    const value = unwrap(candidate)
    const found = typeof value === 'object' && value ? fields(value).find(Boolean) : value
    const text = String(found ?? '').trim()
    if (text) return text
  }
  return ''
}

/** Returns the value of a ref, or the content of a JSON text or object. */
function unwrap(value: unknown): unknown {
  if (typeof value === 'object' && value && 'value' in value) return unwrap(value.value)
  if (typeof value !== 'string') return value
  try {
    const parsed = JSON.parse(value)
    // Keep a code made of digits as text: `JSON.parse` has turned it into a number.
    return typeof parsed === 'string' || (typeof parsed === 'object' && parsed) ? unwrap(parsed) : value
  } catch {
    return value
  }
}

/** Returns the centre's record, which may contain the role, or `undefined` for a bare code. */
const recordOnly = (value: unknown) => {
  const record = unwrap(value)
  return typeof record === 'object' ? record : undefined
}

/**
 * Returns a centre's stored name, else its code. A name stored for another centre must not appear above
 * this one's data.
 */
export const storedCenterName = (center: string) =>
  // `localStorage` first: another window may have renamed the centre.
  [localStorage, sessionStorage]
    .filter((storage) => storage.getItem('active_center') === center)
    .map((storage) => storage.getItem('active_center_name'))
    .find(Boolean) || center
