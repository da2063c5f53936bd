import { expect, it } from 'vitest'
import { hasUserAttendancePin, storeUserAttendancePin, verifyUserAttendancePin } from './attendancePin'

const stored = () => localStorage.getItem('ua_pin:A1:7')
const verify = (entered: string) => verifyUserAttendancePin('A1', 7, entered)

it('verifies a PIN without storing it, and stores another record at each start', async () => {
  await storeUserAttendancePin('A1', 7, '482913')
  const first = stored()
  await storeUserAttendancePin('A1', 7, '482913')
  expect(stored()).not.toBe(first)
  expect(JSON.stringify({ ...localStorage })).not.toContain('482913')
  expect([await verify('482913'), await verify('48291'), await verify('')]).toEqual([
    'match',
    'mismatch',
    'mismatch',
  ])
  expect(await verifyUserAttendancePin('A1', 8, '482913')).toBe('none')
})

it('accepts a record that was made with a colon', async () => {
  const salt = '00112233445566778899aabbccddeeff'
  const digest = 'dbe6ef0408bebf4c7892671ad2ab9190727da92765b91ed67d41ba43f5297095'
  localStorage.setItem('ua_pin:A1:7', JSON.stringify({ salt, digest }))
  expect([await verify('0420'), await verify('0421')]).toEqual(['match', 'mismatch'])
})

it('accepts a PIN stored as plain text, and replaces it with a hash', async () => {
  localStorage.setItem('ua_pin:A1:7', '0420')
  expect(await hasUserAttendancePin('A1', 7)).toBe(true)
  expect(stored()).not.toContain('0420')
  expect(await verify('0420')).toBe('match')
})

it.each(['', '{', 'null', '12', '{"salt":"1","digest":"2"}'])('takes %j for no PIN', async (text) => {
  localStorage.setItem('ua_pin:A1:7', text)
  expect([await hasUserAttendancePin('A1', 7), await verify('12')]).toEqual([false, 'none'])
})
