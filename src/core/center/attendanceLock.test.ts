import { expect, it } from 'vitest'
import { accessTokenCopy } from '../session/authSession'
import {
  attendanceLockKey,
  isAttendanceLocked,
  liftAttendanceLocks,
  lockedCenter,
  readAttendanceLock,
  setUserAttendanceLocked,
  startAttendanceLock,
} from './attendanceLock'

it('locks one centre until it is opened, and informs other windows of each change', () => {
  startAttendanceLock('A1', { lessonId: 7, url: '/kiosk' })
  const locked = readAttendanceLock('A1')
  expect([isAttendanceLocked('A1'), isAttendanceLocked('B2')]).toEqual([true, false])
  setUserAttendanceLocked('A1', false)
  const opened = readAttendanceLock('A1')
  expect(opened).toMatchObject({ locked: false, lessonId: 7, url: '/kiosk', unlockedAt: expect.any(Number) })
  expect(opened?.nonce).not.toBe(locked?.nonce)
})

it('finds a locked centre however its code is written', () => {
  startAttendanceLock('A1', { lessonId: 7, url: '/kiosk' })
  expect(['A1', 'a1 ', 'A1\0', '한A1\u200b'].map(lockedCenter)).toEqual(['A1', 'A1', 'A1', 'A1'])
  expect(['A11', 'B2', '', '한'].map(lockedCenter)).toEqual(['', '', '', ''])
})

it.each(['{', 'null', '"locked"', '{"locked":"yes"}'])('treats the record %s as unlocked', (record) => {
  localStorage.setItem(attendanceLockKey('A1'), record)
  expect(isAttendanceLocked('A1')).toBe(false)
})

it('unlocks every centre of the device for an account that has signed in with its password, and for no other', () => {
  const openTo = (account: number) => {
    accessTokenCopy.value = `x.${btoa(JSON.stringify({ user_id: account }))}.x`
    return ['A1', 'B2'].map((center) => !isAttendanceLocked(center))
  }
  for (const center of ['A1', 'B2']) startAttendanceLock(center, { lessonId: 1, url: '/kiosk' })
  liftAttendanceLocks('5')
  expect([1, 5].map(openTo)).toEqual([
    [false, false],
    [true, true],
  ])
  liftAttendanceLocks('1')
  expect([1, 5].map(openTo)).toEqual([
    [true, true],
    [true, true],
  ])
  startAttendanceLock('A1', { lessonId: 1, url: '/kiosk' })
  expect(openTo(5)).toEqual([false, true])
})
