/** Their texts stand apart on the page, so they may not run together in one line. */
const BLOCKS = 'br, blockquote, div, h1, h2, h3, h4, h5, h6, li, p, pre, td, th'

/** What a reader sees of a formatted text, on one line. The parsed page is a dead one: nothing in it runs or loads. */
export function plainText(html: unknown): string {
  const text = typeof html === 'string' ? html : ''
  if (!text.trim()) return ''
  const { body } = new DOMParser().parseFromString(text, 'text/html')
  for (const hidden of body.querySelectorAll('script, style, template, noscript')) hidden.remove()
  for (const block of body.querySelectorAll(BLOCKS)) {
    block.before(' ')
    block.after(' ')
  }
  return (body.textContent ?? '').replace(/\s+/g, ' ').trim()
}

/** The beginning of a formatted text, for a list. */
export function textPreview(html: unknown, length = 30): string {
  const text = plainText(html)
  return text.length > length ? `${text.slice(0, length).trim()}...` : text
}
