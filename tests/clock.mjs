// Importing this file moves the clock of a process. Every run of the tests begins at the same moment in Korea, and time goes on from
// there, so that they pass or fail on every day alike. MOMENT='2027-03-01 00:05' chooses another one.

/**
 * A Wednesday, with a lesson and buses under way. It is the last day of a long month, which reveals mistakes in "a month later". For
 * unit tests, the device's date is still the day before.
 */
const moment = process.env.MOMENT ?? '2027-03-31 15:05'
const ahead = Date.parse(`${moment.replace(' ', 'T')}+09:00`) - Date.now()
if (Number.isNaN(ahead)) throw new Error(`MOMENT must look like '2027-03-01 00:05', not '${moment}'.`)
moveClock(ahead)

/** Moves the clock of a page to that of this process. Must run before the page's own scripts. */
export const clockScript = `(${moveClock})(${ahead})`

function moveClock(milliseconds) {
  const { now } = Date
  const moved = () => now() + milliseconds
  Date.now = moved
  globalThis.Date = new Proxy(Date, {
    construct: (real, given, made) => Reflect.construct(real, given.length ? given : [moved()], made),
  })
  Date.prototype.constructor = Date
}
