const LONG = 500_000
const ROWS_START = /^\s*\{[^{[]*"results"\s*:\s*\[/
/** Long enough to get on, short enough for a key press to be answered at once. */
const STEP_MS = 12

const [QUOTE, BACKSLASH, COMMA, OPEN_LIST, CLOSE_LIST, OPEN_RECORD, CLOSE_RECORD] = [...'"\\,[]{}'].map(
  (character) => character.charCodeAt(0),
)

/**
 * Reads an answer of the form `{ "results": [ … ], … }`. One of many megabytes would hold the page for as long as it is read
 * in one go: its rows are read a few at a time, with room in between for whatever the user does.
 */
export async function readLongJson<Answer>(text: string): Promise<Answer> {
  const first = text.length < LONG ? 0 : (ROWS_START.exec(text)?.[0].length ?? 0)
  if (!first) return JSON.parse(text)

  const results: unknown[] = []
  let from = first
  let depth = 0
  let inText = false
  let stepEnds = performance.now() + STEP_MS
  for (let at = first; at < text.length; at++) {
    const character = text.charCodeAt(at)
    if (inText) {
      if (character === BACKSLASH) at++
      else if (character === QUOTE) inText = false
    } else if (character === QUOTE) inText = true
    else if (character === OPEN_RECORD || character === OPEN_LIST) depth++
    else if (character === CLOSE_RECORD) depth--
    else if (character === COMMA && !depth && at - from > 50_000) {
      take(at)
      from = at + 1
      if (performance.now() > stepEnds) {
        await nextTask()
        stepEnds = performance.now() + STEP_MS
      }
    } else if (character === CLOSE_LIST && !depth--) {
      take(at)
      return { ...JSON.parse(`${text.slice(0, first)}${text.slice(at)}`), results }
    }
  }
  return JSON.parse(text)

  function take(end: number) {
    for (const row of JSON.parse(`[${text.slice(from, end)}]`)) results.push(row)
  }
}

/** Input and drawing come first; a timer would wait at least four milliseconds, and a second in a hidden page. */
const nextTask = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      resolve()
    }
    port2.postMessage(null)
  })
