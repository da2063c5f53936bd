import createPurifier from 'dompurify'
import { safeLink } from './links'

/** What the editor can make, and three elements that older texts use for the same. */
const ELEMENTS = 'p h2 h3 ul ol li blockquote pre code hr br strong em u s a mark span b i div'.split(' ')
/** What longer documents hold besides, made with other tools. */
const DOCUMENT_ELEMENTS =
  'h1 h4 h5 h6 table caption thead tbody tfoot tr th td img figure figcaption sub sup'.split(' ')
const DOCUMENT_ATTRIBUTES = ['src', 'alt', 'colspan', 'rowspan']
const PICTURE = /^(?:https?:\/\/|\/(?!\/)|data:image\/(?:png|jpeg|gif|webp);base64,)/i
const TEXT_SIZE = /^(?:[89]|[1-3]\d)px$/
const ALIGNMENT = /^(?:left|center|right)$/

/** What sellers write about their goods, with tools of their own. */
const PRODUCT_ELEMENTS =
  'div p br img a ul ol li strong b em i u s h1 h2 h3 h4 h5 h6 blockquote table thead tbody tfoot tr th td figure figcaption hr span pre code'.split(
    ' ',
  )
const PRODUCT_ATTRIBUTES = ['src', 'alt', 'href', 'title', 'colspan', 'rowspan', 'width', 'height']
const PRODUCT_PICTURE = /^(?:https:\/\/|data:image\/(?:png|jpe?g|gif|webp);base64,)/i

const purifier = createCleaner(PICTURE)
const productPurifier = createCleaner(PRODUCT_PICTURE)

/** Hooks belong to one instance: each set of rules has its own. */
function createCleaner(picture: RegExp) {
  const cleaner = createPurifier(window)
  cleaner.addHook('uponSanitizeAttribute', (element, attribute) => {
    if (attribute.attrName === 'style') attribute.attrValue = editorStyle((element as HTMLElement).style)
    if (attribute.attrName === 'href')
      attribute.attrValue = safeLink(attribute.attrValue, ['mailto:', 'tel:']) ?? ''
    if (attribute.attrName === 'src' && !picture.test(attribute.attrValue)) attribute.attrValue = ''
    attribute.keepAttr = Boolean(attribute.attrValue)
  })
  cleaner.addHook('afterSanitizeAttributes', (element) => {
    if (!element.hasAttribute('href')) return
    element.setAttribute('target', '_blank')
    element.setAttribute('rel', 'noopener noreferrer')
  })
  return cleaner
}

/**
 * Formatted text of a record as it may be put into the page: nothing in it runs, covers the page or passes for a part of it.
 * A `document` may also hold pictures and tables.
 */
export const sanitizeRichText = (html: unknown, { document = false } = {}): string =>
  purifier.sanitize(typeof html === 'string' ? html : '', {
    ALLOWED_TAGS: [...ELEMENTS, ...(document ? DOCUMENT_ELEMENTS : [])],
    ALLOWED_ATTR: ['href', 'style', 'start', ...(document ? DOCUMENT_ATTRIBUTES : [])],
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  })

/** The same for the description of a product: no style at all, and pictures only from where nobody can change them on the way. */
export const sanitizeProductText = (html: string): string =>
  productPurifier
    .sanitize(html, {
      ALLOWED_TAGS: PRODUCT_ELEMENTS,
      ALLOWED_ATTR: PRODUCT_ATTRIBUTES,
      ALLOW_DATA_ATTR: false,
      ALLOW_ARIA_ATTR: false,
    })
    .trim()

function editorStyle({ fontSize, textAlign }: CSSStyleDeclaration) {
  const size = TEXT_SIZE.test(fontSize) && `font-size: ${fontSize}`
  const alignment = ALIGNMENT.test(textAlign) && `text-align: ${textAlign}`
  return [size, alignment].filter(Boolean).join('; ')
}
