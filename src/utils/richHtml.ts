import createPurifier from 'dompurify'
import { safeLink } from './links'

/** Elements that the editor creates, and three that older texts use instead. */
const ELEMENTS = 'p h2 h3 ul ol li blockquote pre code hr br strong em u s a mark span b i div'.split(' ')
/** Further elements of longer documents, which were made with other tools. */
const DOCUMENT_ELEMENTS =
  'h1 h4 h5 h6 table caption thead tbody tfoot tr th td img figure figcaption sub sup'.split(' ')
const DOCUMENT_ATTRIBUTES = ['src', 'alt', 'colspan', 'rowspan']
const PICTURE = /^(?:https?:\/\/|\/(?!\/)|data:image\/(?:png|jpeg|gif|webp);base64,)/i
const TEXT_SIZE = /^(?:[89]|[1-3]\d)px$/
const ALIGNMENT = /^(?:left|center|right)$/

/** Elements of product descriptions, which sellers write with their own tools. */
const PRODUCT_ELEMENTS =
  'div p br img a ul ol li strong b em i u s h1 h2 h3 h4 h5 h6 blockquote table thead tbody tfoot tr th td figure figcaption hr span pre code'.split(
    ' ',
  )
const PRODUCT_ATTRIBUTES = ['src', 'alt', 'href', 'title', 'colspan', 'rowspan', 'width', 'height']
const PRODUCT_PICTURE = /^(?:https:\/\/|data:image\/(?:png|jpe?g|gif|webp);base64,)/i

const purifier = createCleaner(PICTURE)
const productPurifier = createCleaner(PRODUCT_PICTURE)

/** Creates a sanitizer. Each set of rules needs its own, because hooks belong to an instance. */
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
 * Makes formatted text of a record safe to insert into the page: nothing in it runs, covers the page or passes for a part of it.
 * With `document`, it may contain pictures and tables.
 */
export const sanitizeRichText = (html: unknown, { document = false } = {}): string =>
  purifier.sanitize(typeof html === 'string' ? html : '', {
    ALLOWED_TAGS: [...ELEMENTS, ...(document ? DOCUMENT_ELEMENTS : [])],
    ALLOWED_ATTR: ['href', 'style', 'start', ...(document ? DOCUMENT_ATTRIBUTES : [])],
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  })

/**
 * Makes a product description safe to insert into the page. Removes all styles, and allows only embedded pictures and those
 * loaded over https.
 */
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
