// Do the tests pass at every hour and on every day? Runs them at two dozen moments; a second word names one: '2027-03-01 00:05'.
import { test } from '@playwright/test'
import { execFileSync } from 'node:child_process'

/** Moments in Korea. Until 09:00 the date in UTC is the day before. */
const MOMENTS = [
  // The hours of a day, on different weekdays.
  '2027-04-30 03:30',
  '2027-05-31 06:05',
  '2027-03-11 07:05',
  '2027-03-04 08:05',
  '2027-03-12 09:05',
  '2027-03-13 10:05',
  '2027-03-22 11:05',
  '2027-02-28 12:05',
  '2027-03-16 13:05',
  '2027-03-17 14:05',
  '2028-02-29 15:30',
  '2027-03-02 16:05',
  '2027-03-18 17:05',
  '2027-03-05 18:05',
  '2027-03-08 19:05',
  '2027-03-03 20:05',
  '2027-03-09 21:05',
  '2027-03-10 22:30',
  // Around midnight, at the ends of months and years.
  '2027-01-31 23:50',
  '2027-03-01 00:05',
  '2027-06-01 01:05',
  '2027-12-31 23:50',
  '2028-01-01 00:05',
  '2028-02-28 23:50',
]

test.describe.configure({ mode: 'default' })

for (const [at, MOMENT] of (process.env.SCREEN ? [process.env.SCREEN] : MOMENTS).entries())
  test(MOMENT, () => {
    // Every screen takes long, so only every eighth moment includes them.
    const checks = ['unit', 'journeys', ...(at % 8 ? [] : ['browsers'])]
    execFileSync(process.execPath, ['scripts/check.mjs', ...checks], {
      stdio: 'inherit',
      env: { ...process.env, MOMENT },
    })
  })
