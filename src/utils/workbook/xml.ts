import { refuse } from './refusal'

const NAMED: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }
const SLASH = 47
const COLON = 58
const CLOSING = 62
const EXCLAMATION = 33
const QUESTION = 63
const QUOTES = [34, 39]

function decodeEntities(text: string) {
  if (!text.includes('&')) return text
  return text.replace(/&(?:#x([\da-f]+)|#(\d+)|(\w+));/gi, (_, hex, decimal, name) =>
    name
      ? (NAMED[name] ?? refuse('damaged'))
      : String.fromCodePoint(hex ? parseInt(hex, 16) : Number(decimal)),
  )
}

const attributePatterns = new Map<string, RegExp>()
/** Returns the value of an attribute. `tag` is the text between an element's name and its ">". */
export function attribute(tag: string, name: string) {
  let pattern = attributePatterns.get(name)
  if (!pattern)
    attributePatterns.set(name, (pattern = new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`)))
  const found = pattern.exec(tag)
  return found ? decodeEntities(found[1] ?? found[2]!) : undefined
}

interface XmlReader {
  open?: (name: string, tag: string) => void
  /** `text` is the text between the previous tag and this end. */
  close?: (name: string, text: string) => void
}

/**
 * Reads the XML of a workbook and reports the start and end of each element, by its name without prefix. Works in workers, where
 * `DOMParser` is missing. Refuses document types, with which a few lines can expand to gigabytes.
 */
export function walkXml(xml: string, { open = () => {}, close = () => {} }: XmlReader) {
  let at = 0
  let depth = 0
  let text = ''
  for (;;) {
    const start = xml.indexOf('<', at)
    if (start < 0) break
    if (start > at) text += decodeEntities(xml.slice(at, start).replace(/\r\n?/g, '\n'))
    const first = xml.charCodeAt(start + 1)
    if (first === EXCLAMATION || first === QUESTION) {
      const special = readSpecial(xml, start)
      text += special.text
      at = special.end
      continue
    }
    const end = findTagEnd(xml, start)
    const isClosing = first === SLASH
    const isWhole = xml.charCodeAt(end - 1) === SLASH
    const { name, fullName, nameEnd } = readName(xml, start + (isClosing ? 2 : 1), end)
    at = end + 1
    if (isClosing) {
      depth--
      close(name, text)
    } else {
      open(name, xml.slice(nameEnd, end))
      if (isWhole) close(name, '')
      else depth++
    }
    text = ''
    // Skip extensions: they repeat the names of the main part with another meaning.
    if (name === 'extLst' && !isClosing && !isWhole) {
      at = xml.indexOf(`</${fullName}>`, at)
      if (at < 0) refuse('damaged')
    }
  }
  if (depth) refuse('damaged')
}

/** Reads comments, instructions and literal text. */
function readSpecial(xml: string, start: number) {
  const kinds = [
    ['<![CDATA[', ']]>'],
    ['<!--', '-->'],
    ['<?', '?>'],
  ] as const
  const [opening, closing] = kinds.find(([opening]) => xml.startsWith(opening, start)) ?? refuse('damaged')
  const end = xml.indexOf(closing, start)
  if (end < 0) refuse('damaged')
  const text = opening === '<![CDATA[' ? xml.slice(start + opening.length, end) : ''
  return { text, end: end + closing.length }
}

/** Returns the end of a tag. A ">" inside an attribute doesn't end it. */
function findTagEnd(xml: string, start: number) {
  let quote = 0
  for (let at = start + 1; at < xml.length; at++) {
    const code = xml.charCodeAt(at)
    if (quote) {
      if (code === quote) quote = 0
    } else if (code === CLOSING) return at
    else if (QUOTES.includes(code)) quote = code
  }
  return refuse('damaged')
}

function readName(xml: string, start: number, tagEnd: number) {
  let from = start
  let nameEnd = start
  for (; nameEnd < tagEnd; nameEnd++) {
    const code = xml.charCodeAt(nameEnd)
    if (code <= 32 || code === SLASH) break
    if (code === COLON) from = nameEnd + 1
  }
  return { name: xml.slice(from, nameEnd), fullName: xml.slice(start, nameEnd), nameEnd }
}
