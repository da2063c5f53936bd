/*
 * Keeps the last used rules and switches for each centre as URI-encoded JSON in a cookie, with
 * localStorage as the fallback in the desktop shell. Reading and writing both pass through
 * normalizePreferences, so a write refuses the same values as a read. Neither throws to the
 * caller: a failed read gives the defaults and a failed write gives false.
 */
import { isDesktopShell } from '@/core/device/platform'
import {
  defaultSettingsForm,
  validateScoreboardSettings,
  type ScoreboardSettings,
  type ScoreboardSettingsForm,
} from './settings'

interface Switches {
  sound: boolean
  keyboard: boolean
}
/** The rules and switches that were used last, without the players' names. */
export type ScoreboardPreferences = Omit<ScoreboardSettingsForm, 'blue' | 'red'> & Switches
export type ScoreboardForm = ScoreboardSettingsForm & Switches

export const PREFERENCE_FIELDS = [
  'minutes',
  'seconds',
  'rounds',
  'rest',
  'points',
  'penalty',
  'penaltyEvery',
  'penaltyPoints',
  'penaltyScope',
  'showControls',
  'design',
  'redFirst',
] as const

const LONGEST = 3000
const YEAR = 31_536_000

export const defaultPreferences = (): ScoreboardForm => ({
  ...defaultSettingsForm(),
  sound: true,
  keyboard: true,
})

export const preferenceCookieName = (centerCode: string) =>
  `orvena_scoreboard_v1_${centerCode ? encodeURIComponent(centerCode) : 'default'}`

export function toPreferences(
  settings: ScoreboardSettings,
  { sound, keyboard }: Partial<Switches> = {},
): ScoreboardPreferences {
  // The stored form splits the duration again: 150 seconds become 2 minutes and 30 seconds.
  const { duration, points, showControls } = settings
  return {
    minutes: Math.floor(duration / 60),
    seconds: duration % 60,
    rounds: settings.rounds,
    rest: settings.rest,
    points: points.join(', '),
    penalty: settings.penalty,
    penaltyEvery: settings.penaltyEvery,
    penaltyPoints: settings.penaltyPoints,
    penaltyScope: settings.penaltyScope,
    showControls,
    design: settings.design,
    redFirst: settings.redFirst,
    sound: sound !== false,
    // Without controls the keyboard is the only way to score.
    keyboard: !showControls || keyboard !== false,
  }
}

/** Validates stored preferences. Throws if any field is invalid. */
export function normalizePreferences(stored: unknown): ScoreboardPreferences {
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored))
    throw new Error('no preferences')
  const values = stored as Record<string, unknown>
  // Starting from the defaults means that a missing field is no error. Unknown fields are dropped,
  // since the loop copies known ones only.
  const form: Record<string, unknown> = { ...defaultSettingsForm() }
  for (const field of PREFERENCE_FIELDS) {
    if (!Object.hasOwn(values, field)) continue
    // A switch must hold a real boolean: the text "false" would pass the `!== false` test in the
    // validation and count as true.
    const allowed = typeof form[field] === 'boolean' ? ['boolean'] : ['string', 'number', 'boolean']
    if (!allowed.includes(typeof values[field])) throw new Error(`wrong kind of value: ${field}`)
    form[field] = values[field]
  }
  const settings = validateScoreboardSettings(form as unknown as ScoreboardSettingsForm)
  // sound and keyboard aren't in PREFERENCE_FIELDS and so skip the type check. toPreferences reads
  // anything except false as true.
  return toPreferences(settings, values as Partial<Switches>)
}

export function readPreferences(centerCode: string): ScoreboardForm {
  try {
    const value = readStored(preferenceCookieName(centerCode))
    if (value && value.length <= LONGEST)
      return { ...defaultSettingsForm(), ...normalizePreferences(JSON.parse(decodeURIComponent(value))) }
  } catch {
    // Use the defaults if the preferences are invalid.
  }
  return defaultPreferences()
}

/** Returns false if the browser hasn't stored them. */
export function writePreferences(centerCode: string, preferences: ScoreboardPreferences) {
  try {
    const name = preferenceCookieName(centerCode)
    const value = encodeURIComponent(JSON.stringify(normalizePreferences(preferences)))
    // Browsers drop cookies above about 4 KB. The length is taken after encoding, where one Hangul
    // syllable of a centre code takes nine characters.
    if (name.length + value.length > LONGEST) return false
    const secure = location.protocol === 'https:' ? '; Secure' : ''
    document.cookie = `${name}=${value}; Max-Age=${YEAR}; Path=/; SameSite=Lax${secure}`
    // Assigning to document.cookie doesn't report a refusal, so reading the value back is the only
    // proof that it was stored.
    if (readCookie(name) === value) return true
    // The desktop application's pages can't store cookies.
    if (!isDesktopShell()) return false
    localStorage.setItem(name, value)
    return localStorage.getItem(name) === value
  } catch {
    return false
  }
}

/**
 * A cookie takes precedence; localStorage is consulted only if no cookie has this name.
 */
const readStored = (name: string) =>
  readCookie(name) ?? (isDesktopShell() ? localStorage.getItem(name) : undefined)

/**
 * The "=" belongs to the search text, so that a longer name with the same beginning doesn't match.
 */
const readCookie = (name: string) =>
  document.cookie
    .split(';')
    .map((entry) => entry.trim())
    .find((entry) => entry.startsWith(`${name}=`))
    ?.slice(name.length + 1)
