import { centerMemberView } from '@/core/center/centerMemberView'
import { authSession, currentAccount } from '@/core/session/authSession'
import { readStored, writeStored } from '@/utils/storedText'

interface Reading {
  center?: string
  path: string
  params?: object
}

const STORED = 'orvena:first-readings'
const MOST_PAGES = 30
/** So long a page is taken to be opening, unless somebody presses something before, and so long what was read ahead is new. */
const OPENING_MS = 15_000
const ENDS = ['pointerdown', 'keydown', 'pagehide'] as const

/** What the opening page has read; nothing of later ones, which have their data as soon as they stand. */
let opening: Reading[] | undefined
const ahead = new Map<string, { answer: Promise<unknown>; abort: () => void }>()

/**
 * A page that is opened by its address asks for its data last, once its frame is drawn. So what it read the last time is asked
 * for as soon as the session is there. Whoever then reads the same takes the answer; all others are thrown away.
 */
export function readAhead(read: (reading: Reading, signal: AbortSignal) => Promise<unknown>) {
  const page = `${currentAccount()} ${location.pathname}${location.hash}`
  const { [page]: expected = [], ...others } = storedPages()
  if (!isOfCenter(page)) return writeStored(STORED, JSON.stringify(others))
  // The page adds its lesson to each request, so that an answer without it would show all lessons.
  if (location.href.includes('lesson_context=')) return
  for (const reading of expected) {
    const controller = new AbortController()
    const answer = read(reading, controller.signal).catch(() => undefined)
    ahead.set(nameOf(reading), { answer, abort: () => controller.abort() })
  }
  opening = []
  const timer = setTimeout(end, OPENING_MS)
  for (const event of ENDS) window.addEventListener(event, end, true)

  function end() {
    clearTimeout(timer)
    for (const event of ENDS) window.removeEventListener(event, end, true)
    const pages = [...Object.entries(others).slice(1 - MOST_PAGES), [page, opening]]
    // Of an account that was deleted meanwhile nothing may come back.
    if (authSession.getAccess()) writeStored(STORED, JSON.stringify(Object.fromEntries(pages)))
    opening = undefined
    forgetReadings()
  }
}

/** Undefined where nothing was read ahead, a promise of undefined where nothing came of it. */
export function takeReading(reading: Reading) {
  opening?.push(reading)
  const name = nameOf(reading)
  const taken = ahead.get(name)
  ahead.delete(name)
  return taken?.answer
}

/** Once something is written, what was read before is old. */
export function forgetReadings() {
  for (const { abort } of ahead.values()) abort()
  ahead.clear()
}

/** The same reading by somebody else, or in the other view of a centre, is another one. */
const nameOf = ({ center, path, params }: Reading) =>
  JSON.stringify([authSession.version, centerMemberView.version, center, path, params])

/** Elsewhere an address may be a key itself, to a form, an invitation or a new password: it must not outlive the visit. */
const isOfCenter = (page: string) => /^\S* ([^#]*#)?\/center\//.test(page)

function storedPages(): Record<string, Reading[]> {
  try {
    const pages = Object.entries<Reading[]>(JSON.parse(readStored(STORED) ?? '{}'))
    return Object.fromEntries(pages.filter(([page]) => isOfCenter(page)))
  } catch {
    return {}
  }
}
