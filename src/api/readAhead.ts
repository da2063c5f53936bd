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
/** How long a page counts as opening, unless the user clicks or types before, and how long data loaded ahead is used. */
const OPENING_MS = 15_000
const ENDS = ['pointerdown', 'keydown', 'pagehide'] as const

/** Requests of the page that is opening; `undefined` afterwards. Only the first page needs data loaded ahead. */
let opening: Reading[] | undefined
const ahead = new Map<string, { answer: Promise<unknown>; abort: () => void }>()

/**
 * Loads data for a page that is opened by its address. The page itself sends its requests only after its layout has been drawn,
 * so the requests of its last visit are sent as soon as there is a session. The page uses the responses that it needs; the others
 * are discarded.
 */
export function readAhead(read: (reading: Reading, signal: AbortSignal) => Promise<unknown>) {
  const page = `${currentAccount()} ${location.pathname}${location.hash}`
  const { [page]: expected = [], ...others } = storedPages()
  if (!isOfCenter(page)) return writeStored(STORED, JSON.stringify(others))
  // The page adds its lesson to each request: a response without it would show all lessons.
  if (/lesson_context=[^&#]/.test(location.href)) return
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
    // Store nothing if the account has been deleted meanwhile.
    if (authSession.getAccess()) writeStored(STORED, JSON.stringify(Object.fromEntries(pages)))
    opening = undefined
    forgetReadings()
  }
}

/** Returns `undefined` if nothing was loaded ahead, and a promise of `undefined` if loading failed. */
export function takeReading(reading: Reading) {
  opening?.push(reading)
  const name = nameOf(reading)
  const taken = ahead.get(name)
  ahead.delete(name)
  return taken?.answer
}

/** Discards data loaded ahead. Called before each write, which may change it. */
export function forgetReadings() {
  for (const { abort } of ahead.values()) abort()
  ahead.clear()
}

/** Returns the key of a request. It includes the session and the view (work or member), so that no other one gets its data. */
const nameOf = ({ center, path, params }: Reading) =>
  JSON.stringify([authSession.version, centerMemberView.version, center, path, params])

/**
 * Whether the address belongs to a centre. Other addresses may contain a key to a form, an invitation or a new password, and must
 * not be stored.
 */
const isOfCenter = (page: string) => /^\S* ([^#]*#)?\/center\//.test(page)

function storedPages(): Record<string, Reading[]> {
  try {
    const pages = Object.entries<Reading[]>(JSON.parse(readStored(STORED) ?? '{}'))
    return Object.fromEntries(pages.filter(([page]) => isOfCenter(page)))
  } catch {
    return {}
  }
}
