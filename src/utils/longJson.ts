/** Longest time in milliseconds for which rows are parsed before the page can react to a key press. */
const STEP_MS = 12
const ROWS_START = /^\s*\{[^{[]*"(results|rows)"\s*:\s*\[/
const FARTHEST_START = 5000
const PIECE = 50_000

const [QUOTE, BACKSLASH, COMMA, OPEN_LIST, CLOSE_LIST, OPEN_RECORD, CLOSE_RECORD] = [...'"\\,[]{}'].map(
  (character) => character.charCodeAt(0),
)

/**
 * Reads a response of the form `{ "results": [ … ], … }` while it arrives; "rows" works, too. Parsing many megabytes at once
 * would block the page, so the rows are parsed a few at a time, with pauses for the user's input.
 */
export async function readLongJson<Answer>(body: ReadableStream<Uint8Array>): Promise<Answer> {
  const rows: unknown[] = []
  const reader = body.getReader()
  const decoder = new TextDecoder()
  /** Text that has arrived, but isn't parsed yet. Begins with the first row once `head` is set. */
  let text = ''
  let head = ''
  let name = ''
  let at = 0
  let depth = 0
  let inText = false
  let hasEnded = false
  let stepEnds = performance.now() + STEP_MS

  for (let isLast = false; !isLast;) {
    const { done, value } = await reader.read()
    isLast = done
    text += done ? decoder.decode() : decoder.decode(value, { stream: true })
    if (!head && text.length < FARTHEST_START + (value?.length ?? 0)) {
      const start = ROWS_START.exec(text)
      head = start?.[0] ?? ''
      name = start?.[1] ?? ''
      text = text.slice(head.length)
    }
    if (head && !hasEnded) readRows()
    if (performance.now() > stepEnds) {
      await nextTask()
      stepEnds = performance.now() + STEP_MS
    }
  }
  const answer = JSON.parse(head + text)
  return head ? { ...answer, [name]: rows } : answer

  function readRows() {
    for (; at < text.length; at++) {
      const character = text.charCodeAt(at)
      if (inText) {
        if (character === BACKSLASH) at++
        else if (character === QUOTE) inText = false
      } else if (character === QUOTE) inText = true
      else if (character === OPEN_RECORD || character === OPEN_LIST) depth++
      else if (character === CLOSE_RECORD) depth--
      else if (character === COMMA && !depth && at > PIECE) take(1)
      else if (character === CLOSE_LIST && !depth--) {
        take(0)
        hasEnded = true
        return
      }
    }
  }

  /** Parses the rows before the current character. `after` is the length of the separator behind them. */
  function take(after: number) {
    for (const row of JSON.parse(`[${text.slice(0, at)}]`)) rows.push(row)
    text = text.slice(at + after)
    at = -after
  }
}

/** Lets input and drawing go first. A timer would wait at least four milliseconds, and a second in a hidden page. */
const nextTask = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      resolve()
    }
    port2.postMessage(null)
  })
