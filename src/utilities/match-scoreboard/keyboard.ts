/*
 * Turns key presses into match actions in two steps. readShortcutKey reduces a browser event to a
 * short key name, or to undefined when the page should keep the key. shortcutAction then looks at
 * the state of the match and picks what that key means at this moment. Neither step changes the
 * match: the result is a plain description for the caller to run.
 */
import { isComposingKey } from '@/utils/composing'
import { MAX_ROUNDS, canScore, type MatchAction, type ScoreboardMatch } from './engine'
import { SIDES } from './settings'

/** Keys for blue and red; the n-th key gives the n-th point value. They stay the same when the board swaps sides. */
export const POINT_KEYS = [
  ['Q', 'W', 'E', 'R', 'T'],
  ['I', 'O', 'P', '[', ']'],
] as const
export const DEDUCT_KEYS = ['A', 'K'] as const
export const PENALTY_KEYS = ['S', 'L'] as const

/** Shortcuts by physical key, so that they work in every keyboard layout, including Korean. */
export const SHORTCUT_KEY_CODES: Record<string, string> = {
  ...Object.fromEntries([...'QWERTIOPAKSLNFHC'].map((letter) => [`Key${letter}`, letter])),
  BracketLeft: '[',
  BracketRight: ']',
  Space: 'Space',
  Backspace: 'Backspace',
  Enter: 'Enter',
}

const TEXT_ENTRY =
  'input, textarea, select, [contenteditable]:not([contenteditable="false"]), [role=textbox], [role=combobox], [role=spinbutton], [role=slider]'
const PRESSED_BY_KEY = 'button, a, summary, [role=button], [role=radio], [role=menuitem]'

/** Returns undefined if the page should handle the key. */
export function readShortcutKey(event: KeyboardEvent): string | undefined {
  if (event.defaultPrevented || event.repeat || isComposingKey(event)) return
  // With a modifier the key belongs to the browser: otherwise Ctrl+R would score points instead of
  // reloading the page.
  if (event.ctrlKey || event.altKey || event.metaKey || event.shiftKey) return
  const target = event.target instanceof Element ? event.target : undefined
  if (target?.closest(TEXT_ENTRY)) return
  // A focused button or link already reacts to Space and Enter, so acting here too would do two
  // things at once. Letters still work as shortcuts there.
  if (['Space', 'Enter'].includes(event.code) && target?.closest(PRESSED_BY_KEY)) return
  return Object.hasOwn(SHORTCUT_KEY_CODES, event.code) ? SHORTCUT_KEY_CODES[event.code] : undefined
}

export interface Shortcut {
  /** "help" and "finish" open the page's dialogs. */
  action: MatchAction | 'help'
  data?: unknown
}

export function shortcutAction(key: string | undefined, match?: ScoreboardMatch): Shortcut | undefined {
  if (!match || !key) return
  const { state, clock, rounds, config } = match
  const isCorrecting = clock.editing_round !== null
  if (key === 'H') return { action: 'help' }
  if (state === 'completed') return key === 'C' ? { action: 'correct' } : undefined
  if (key === 'Enter' && isCorrecting) return { action: 'finish_edit' }
  if (key === 'F' && state === 'active' && !isCorrecting) return { action: 'finish' }
  // With config.rounds at 3, two entries in rounds give "next" and three give "extra", as long as
  // MAX_ROUNDS isn't reached.
  if (key === 'N' && clock.phase === 'ended' && !isCorrecting && rounds.length < MAX_ROUNDS)
    return { action: rounds.length < config.rounds ? 'next' : 'extra' }
  if (key === 'Space' && !isCorrecting) {
    if (clock.running) return { action: 'pause' }
    if (clock.phase !== 'ended' && clock.remaining_ms > 0) return { action: 'start' }
  }
  if (!canScore(match)) return
  if (key === 'Backspace') return match.last_input ? { action: 'undo' } : undefined
  for (const side of SIDES) {
    // The other side's keys give index -1 and keys beyond the configured values an index past the
    // end. Both read undefined and fall through. With points 1, 2, 3, E scores 3 for side 0 and R
    // does nothing.
    const points = config.points[(POINT_KEYS[side] as readonly string[]).indexOf(key)]
    if (points) return { action: 'score', data: { side, points } }
    if (key === DEDUCT_KEYS[side]) return { action: 'deduct', data: { side } }
    if (key === PENALTY_KEYS[side]) return { action: 'penalty', data: { side } }
  }
}
