import { createRequestId } from '@/utils/requestIdentity'
import type { ScoreboardMatch } from './engine'

/** The part of a match that is sent to the audience's window. */
type DisplayedMatch = Omit<ScoreboardMatch, 'history' | 'last_input'>

export type ScoreboardDisplayMessage = { token: string } & (
  | { type: 'scoreboard-ready' }
  | { type: 'scoreboard-state'; match: DisplayedMatch }
  | { type: 'scoreboard-close' }
)

/** Sends a message to another window of the same origin. */
export const send = (target: Window, message: ScoreboardDisplayMessage) =>
  target.postMessage(message, location.origin)

export const isFrom = (event: MessageEvent, source: Window | null | undefined, token: string) =>
  event.origin === location.origin && !!source && event.source === source && event.data?.token === token

/** Connects the operator's window to one audience window and sends it the match. */
export function createDisplayLink(match: () => ScoreboardMatch | undefined) {
  let display: Window | null = null
  let token = ''
  let isReady = false
  window.addEventListener('message', onMessage)
  return { open, sendState, close, dispose }

  /** Returns false if the browser blocks the window. */
  function open(addressOf: (token: string) => string) {
    if (display && !display.closed) {
      display.focus()
      return true
    }
    token = createRequestId()
    isReady = false
    display = window.open(addressOf(token), `scoreboard-${token}`, 'popup,width=1100,height=650')
    return !!display
  }

  function onMessage(event: MessageEvent) {
    if (!isFrom(event, display, token) || event.data.type !== 'scoreboard-ready') return
    isReady = true
    sendState()
  }

  function sendState() {
    const current = match()
    if (!isReady || !display || display.closed || !current) return
    const { history: _history, last_input: _lastInput, ...shown } = current
    send(display, { type: 'scoreboard-state', token, match: JSON.parse(JSON.stringify(shown)) })
  }

  function close() {
    if (display && !display.closed) {
      send(display, { type: 'scoreboard-close', token })
      display.close()
    }
    display = null
    isReady = false
  }

  function dispose() {
    close()
    window.removeEventListener('message', onMessage)
  }
}
