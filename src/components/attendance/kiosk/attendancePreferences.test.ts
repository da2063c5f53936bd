import { expect, it } from 'vitest'
import {
  attendancePreferencesFromQuery,
  loadAttendancePreferences,
  normalizeAttendancePreferences,
  saveAttendancePreferences,
} from './attendancePreferences'

const usual = normalizeAttendancePreferences()

it('keeps only the valid values of a stored record', () => {
  localStorage.setItem('attendance:preferences:v1:A1', '{"mode":"both","skin":"pink","fullscreen":0}')
  expect(loadAttendancePreferences('A1')).toEqual({ ...usual, mode: 'both' })
  localStorage.setItem('attendance:preferences:v1:A1', '{')
  expect([loadAttendancePreferences('A1'), loadAttendancePreferences('')]).toEqual([usual, usual])
})

it('stores only the five settings, separately for each centre', () => {
  const chosen = { ...usual, skin: 'forest' as const, pin: '1234' }
  expect([saveAttendancePreferences('A1', chosen), saveAttendancePreferences('', chosen)]).toEqual([
    true,
    false,
  ])
  expect({ ...localStorage }).toEqual({
    'attendance:preferences:v1:A1': JSON.stringify({ ...usual, skin: 'forest' }),
  })
})

it.each([
  [
    { mode: 'leave', fullscreen: '0' },
    { mode: 'leave', fullscreen: false },
  ],
  [{ sound: 'yes', skin: 'pink', soundPreset: ['bell'] }, {}],
  [
    { sound: '1', soundPreset: 'bell' },
    { soundEnabled: true, soundPreset: 'bell' },
  ],
])('the address %j changes %j of what is stored', (query, changes) => {
  const stored = { ...usual, mode: 'both' as const, soundEnabled: false, skin: 'dark' as const }
  expect(attendancePreferencesFromQuery(query, stored)).toEqual({ ...stored, ...changes })
})
