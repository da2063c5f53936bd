import { readStored } from '@/utils/storedText'

export type KioskMode = 'att' | 'leave' | 'both'
export type KioskSkin = (typeof attendanceSkins)[number]['id']
export type SoundPreset = (typeof attendanceSoundPresets)[number]['id']

/** This device's settings for a centre's check-in kiosk. */
export interface AttendancePreferences {
  mode: KioskMode
  fullscreen: boolean
  soundEnabled: boolean
  soundPreset: SoundPreset
  skin: KioskSkin
}

export const attendanceSkins = [
  { id: 'classic', label: '기본', description: '익숙하고 깔끔한 화면' },
  { id: 'warm', label: '포근한 교실', description: '따뜻한 색과 둥근 버튼' },
  { id: 'forest', label: '차분한 그린', description: '여백이 넉넉한 차분한 화면' },
  { id: 'dark', label: '선명한 다크', description: '큰 숫자와 선명한 대비' },
] as const
export const attendanceSoundPresets = [
  { id: 'classic', label: '기본 효과음' },
  { id: 'bell', label: '맑은 벨' },
  { id: 'soft', label: '부드러운 알림' },
  { id: 'digital', label: '짧은 전자음' },
] as const

const DEFAULTS: AttendancePreferences = {
  mode: 'att',
  fullscreen: true,
  soundEnabled: true,
  soundPreset: 'classic',
  skin: 'classic',
}
const isBoolean = (value: unknown) => typeof value === 'boolean'
const isOneOf = (ids: string[]) => (value: unknown) => ids.includes(value as string)
const ALLOWED: Record<keyof AttendancePreferences, (value: unknown) => boolean> = {
  mode: isOneOf(['att', 'leave', 'both']),
  fullscreen: isBoolean,
  soundEnabled: isBoolean,
  soundPreset: isOneOf(attendanceSoundPresets.map(({ id }) => id)),
  skin: isOneOf(attendanceSkins.map(({ id }) => id)),
}

/** Returns the five settings, each from the first source with a valid value. */
export function normalizeAttendancePreferences(primary?: unknown, fallback?: unknown): AttendancePreferences {
  const sources = [primary, fallback, DEFAULTS].map((source) => (source ?? {}) as Record<string, unknown>)
  return Object.fromEntries(
    Object.entries(ALLOWED).map(([field, isAllowed]) => [
      field,
      sources.map((source) => source[field]).find(isAllowed),
    ]),
  ) as unknown as AttendancePreferences
}

const keyOf = (center: string) => `attendance:preferences:v1:${center}`

export function loadAttendancePreferences(center: string, storage?: Storage): AttendancePreferences {
  try {
    const text = center && readStored(keyOf(center), () => storage ?? localStorage)
    return normalizeAttendancePreferences(JSON.parse(text || '{}'))
  } catch {
    return normalizeAttendancePreferences()
  }
}

/** Stores the settings on this device. Returns whether that succeeded. */
export function saveAttendancePreferences(
  center: string,
  preferences: AttendancePreferences,
  storage?: Storage,
): boolean {
  if (!center) return false
  try {
    const text = JSON.stringify(normalizeAttendancePreferences(preferences))
    ;(storage ?? localStorage).setItem(keyOf(center), text)
    return true
  } catch {
    return false
  }
}

const SWITCH: Record<string, boolean> = { '0': false, '1': true }

/** Returns the settings in a kiosk's URL, with the stored ones for those that are missing. */
export function attendancePreferencesFromQuery(
  query: Record<string, unknown>,
  stored: AttendancePreferences,
): AttendancePreferences {
  const { mode, soundPreset, skin, sound, fullscreen } = query
  const switches = { soundEnabled: SWITCH[String(sound)], fullscreen: SWITCH[String(fullscreen)] }
  return normalizeAttendancePreferences({ mode, soundPreset, skin, ...switches }, stored)
}
