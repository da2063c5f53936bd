/** Block elements, whose texts must not run together. */
const BLOCKS = 'blockquote, div, h1, h2, h3, h4, h5, h6, li, p, pre, td, th'
const APART = '\u2029'

/** Returns the visible text of formatted text, line by line. Nothing in it runs or loads while it is parsed. */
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

/** Returns the visible text of formatted text on one line. */
export const plainText = (html: unknown) => plainLines(html).replace(/\s+/g, ' ')

/** Matches text from the editor, which consists of blocks from beginning to end. Tags within other text were typed. */
const FORMATTED =
  /^\s*<(blockquote|div|h[1-6]|ol|p|pre|ul)(\s[^>]*)?>[^]*<\/(blockquote|div|h[1-6]|ol|p|pre|ul)>\s*$/

/** Returns the text for a field without formatting. Typed text stays as it is, even if it contains tags. */
export const fieldText = (text: string) => (FORMATTED.test(text) ? plainLines(text) : text)

const SIGNS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' }

/** Converts typed text to HTML for the editor, line by line. */
export const htmlOfText = (text: string) =>
  text
    .replace(/[&<>]/g, (sign) => SIGNS[sign]!)
    .split(/\r?\n/)
    .map((line) => `<p>${line}</p>`)
    .join('')

/** Returns the beginning of a formatted text for a list. */
export function textPreview(html: unknown, length = 30): string {
  const text = plainText(html)
  return text.length > length ? `${text.slice(0, length).trim()}...` : text
}
