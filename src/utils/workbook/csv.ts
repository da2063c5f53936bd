import { refuse } from './refusal'

/** Decodes UTF-8, UTF-16 with a byte order mark, or CP949, which Korean spreadsheet programs save. */
function decodeText(bytes: Uint8Array): string {
  const [first, second] = bytes
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    // Browsers call CP949 "euc-kr".
    return new TextDecoder('euc-kr').decode(bytes)
  }
}

/** Returns the rows of a csv file, with every cell as text. Refuses pictures, documents and web pages. */
export function readCsv(bytes: Uint8Array) {
  const text = decodeText(bytes)
  if (text.includes('\0') || /^\s*(%PDF|<!doctype|<html|<\?xml)/i.test(text)) refuse('foreign')
  return parseTable(text)
}

/** Returns the rows of csv text, or of cells copied from a spreadsheet. A quoted cell may contain separators and line breaks. */
export function parseTable(text: string, separator = separatorOf(text)): string[][] {
  const rows: string[][] = []
  let row: string[] = []
  let at = text.startsWith('\ufeff') ? 1 : 0
  while (at < text.length) {
    let cell = ''
    if (text[at] === '"') cell = readQuoted()
    const from = at
    while (at < text.length && !isEnd(text[at]!)) at++
    row.push(cell + text.slice(from, at))
    if (text[at] === separator) {
      at++
      if (at < text.length) continue
      row.push('')
    }
    if (text[at] === '\r' && text[at + 1] === '\n') at++
    at++
    rows.push(row)
    row = []
  }
  return rows

  function isEnd(sign: string) {
    return sign === separator || sign === '\n' || sign === '\r'
  }

  /** Reads a quoted cell. Two quotes stand for one. A quote that is never closed is an ordinary character. */
  function readQuoted() {
    const parts: string[] = []
    let open = at
    do {
      const close = text.indexOf('"', open + 1)
      if (close < 0) return ''
      parts.push(text.slice(open + 1, close))
      open = close + 1
    } while (text[open] === '"')
    at = open
    return parts.join('"')
  }
}

/**
 * Returns a tab for cells copied from a spreadsheet, else a comma. In copied cells the first line contains tabs; if it also
 * contains commas, another line must have as many tabs.
 */
function separatorOf(text: string) {
  const [first = '', ...further] = text
    .slice(0, 20_000)
    .replace(/"[^"]*"/g, '')
    .split(/[\r\n]+/, 6)
  const tabs = (line: string) => line.split('\t').length - 1
  const isCopied =
    !first.includes(',') || !further.join('') || further.some((line) => tabs(line) === tabs(first))
  return tabs(first) && isCopied ? '\t' : ','
}
