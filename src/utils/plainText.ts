/** Their texts stand apart on the page, so they may not run together. */
const BLOCKS = 'blockquote, div, h1, h2, h3, h4, h5, h6, li, p, pre, td, th'
const APART = '\u2029'

/** What a reader sees of a formatted text, line by line. The parsed page is a dead one: nothing in it runs or loads. */
export function plainLines(html: unknown): string {
  const text = typeof html === 'string' ? html : ''
  if (!text.trim()) return ''
  const { body } = new DOMParser().parseFromString(text, 'text/html')
  for (const hidden of body.querySelectorAll('script, style, template, noscript')) hidden.remove()
  for (const br of body.querySelectorAll('br')) br.replaceWith('\n')
  for (const block of body.querySelectorAll(BLOCKS)) {
    block.before(APART)
    block.after(APART)
  }
  return (body.textContent ?? '').replace(/\s*\u2029\s*/g, '\n').trim()
}

/** The same on one line. */
export const plainText = (html: unknown) => plainLines(html).replace(/\s+/g, ' ')

/** As an editor writes it, in blocks from the first sign to the last. Tags amid a text were typed. */
const FORMATTED =
  /^\s*<(blockquote|div|h[1-6]|ol|p|pre|ul)(\s[^>]*)?>[^]*<\/(blockquote|div|h[1-6]|ol|p|pre|ul)>\s*$/

/** For a field without formatting: typed text stays as it is, whatever signs it holds. */
export const fieldText = (text: string) => (FORMATTED.test(text) ? plainLines(text) : text)

const SIGNS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' }

/** Typed text for the editor of formatted text, line by line. */
export const htmlOfText = (text: string) =>
  text
    .replace(/[&<>]/g, (sign) => SIGNS[sign]!)
    .split(/\r?\n/)
    .map((line) => `<p>${line}</p>`)
    .join('')

/** The beginning of a formatted text, for a list. */
export function textPreview(html: unknown, length = 30): string {
  const text = plainText(html)
  return text.length > length ? `${text.slice(0, length).trim()}...` : text
}
