import { firstStored } from '@/utils/storedText'

/** Anything that may name a centre: the user store, a record, nothing. */
type Holder = object | null | undefined

const CENTER_KEYS = ['active_center', 'activeCenter']
const ROLE_KEYS = ['active_role', 'activeRole']

/** The active centre's code, in whatever form a caller or the browser's storage holds it; empty without one. */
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

/** A reference gives its value; text that reads as JSON text or object gives what it says. */
function unwrap(value: unknown): unknown {
  if (typeof value === 'object' && value && 'value' in value) return unwrap(value.value)
  if (typeof value !== 'string') return value
  try {
    const parsed = JSON.parse(value)
    // A code made of digits is a code, not a number.
    return typeof parsed === 'string' || (typeof parsed === 'object' && parsed) ? unwrap(parsed) : value
  } catch {
    return value
  }
}

/** A centre may carry its role; its bare code must never be taken for one. */
const recordOnly = (value: unknown) => {
  const record = unwrap(value)
  return typeof record === 'object' ? record : undefined
}

/** A centre's name, else its code. The name is kept beside the centre: that of another one must not stand over this one's data. */
export const storedCenterName = (center: string) =>
  // Another window may have renamed the centre since this one has entered it.
  [localStorage, sessionStorage]
    .filter((storage) => storage.getItem('active_center') === center)
    .map((storage) => storage.getItem('active_center_name'))
    .find(Boolean) || center
