import purify from 'dompurify'

/** Formatted text of a record as it may be put into the page: no scripts, no form, nothing the page could mistake for its own. */
export const sanitizeRichText = (html: unknown): string =>
  purify.sanitize(typeof html === 'string' ? html : '', {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['form', 'input', 'button', 'textarea', 'select', 'style'],
    FORBID_ATTR: ['id', 'name'],
  })
