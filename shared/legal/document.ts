/**
 * Formatted text as data, so that the client's pages and the static pages beside it show the same words. Inside a text,
 * `**…**` is bold and `[label](address)` a link.
 */
export interface LegalDocument {
  /** Before the first section. */
  opening?: string
  sections: { heading: string; blocks: Block[] }[]
  /** Small print at the end. */
  closing: string[]
}
export type Block = string | { list: string[]; isNumbered?: boolean }

export type Inline = { text: string; isBold?: boolean; href?: string }

const MARK = /\*\*(.+?)\*\*|\[([^\]]+)\]\(([^)\s]+)\)/g

export function readInline(text: string): Inline[] {
  const parts: Inline[] = []
  let end = 0
  for (const match of text.matchAll(MARK)) {
    const [whole, bold, label, href] = match
    if (match.index > end) parts.push({ text: text.slice(end, match.index) })
    parts.push(bold ? { text: bold, isBold: true } : { text: label!, href })
    end = match.index + whole.length
  }
  if (end < text.length) parts.push({ text: text.slice(end) })
  return parts
}

/** The static pages at the root of the bundle. */
export const PRIVACY_PAGE = 'privacy-policy.html'
export const DELETION_PAGE = 'account-deletion.html'

/** Contacts of the operator of this installation. Lines of the documents that need an empty one are left out. */
export interface OperatorContacts {
  privacyOfficer: string
  privacyPhone: string
  privacyEmail: string
  deletionEmail: string
  /** The product's public website. */
  siteUrl: string
  webClientUrl: string
}

type Environment = Record<string, string | undefined>
export const operatorContacts = (env: Environment): OperatorContacts => ({
  privacyOfficer: env.VITE_PRIVACY_OFFICER || '개인정보 보호 담당자',
  privacyPhone: env.VITE_PRIVACY_PHONE ?? '',
  privacyEmail: env.VITE_PRIVACY_EMAIL ?? '',
  deletionEmail: env.VITE_DELETION_EMAIL || (env.VITE_PRIVACY_EMAIL ?? ''),
  siteUrl: env.VITE_SITE_URL ?? '',
  webClientUrl: (env.VITE_WEB_CLIENT_URL ?? '').replace(/\/+$/, ''),
})
