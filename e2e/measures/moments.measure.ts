// Do the tests pass at every hour and on every day? Runs them at two dozen moments; a second word names one: '2027-03-01 00:05'.
import { test } from '@playwright/test'
import { execFileSync } from 'node:child_process'
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'

const { installClock } = await import(pathToFileURL(resolve('scripts/setup.mjs')).href)

/** Moments in Korea. Until 09:00 the date in UTC is the day before. */
const MOMENTS = [
  // The hours of a day, on different weekdays.
  '2027-04-30 03:30',
  '2027-05-31 06:05',
  '2027-03-11 07:05',
  '2027-03-04 08:05',
  '2027-03-12 09:05',
  '2027-03-13 10:05',
  '2027-03-15 11:05',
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
test.beforeAll(installClock)

for (const [at, moment] of (process.env.SCREEN ? [process.env.SCREEN] : MOMENTS).entries())
  test(moment, () => {
    const run = (...command: string[]) =>
      execFileSync('faketime', [`${moment} +0900`, process.execPath, ...command], { stdio: 'inherit' })
    run('scripts/check.mjs', 'unit', 'journeys')
    // Every screen takes long, so only every eighth moment includes them. Firefox doesn't start under faketime.
    if (at % 8 === 0) run('scripts/browsers.mjs', 'node_modules/.cache/checks', '--only', 'WebKit')
  })
