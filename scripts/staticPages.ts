/*
 * Renders the privacy policy and the account deletion guide to complete HTML strings and serves
 * them through Vite. The strings are written when the configuration is resolved, because the
 * contacts in them come from its environment variables. After that the development server answers
 * from them, and the client build emits the same strings as assets. On the way, writeDocument and
 * inline turn document data into escaped markup, and page wraps it with the head and styles.
 */
import type { Plugin } from 'vite'
import {
  DELETION_PAGE,
  operatorContacts,
  PRIVACY_PAGE,
  readInline,
  type LegalDocument,
} from '../shared/legal/document.ts'
import { deletionGuide, deletionMail } from '../shared/legal/deletionGuide.ts'
import { privacyPolicy } from '../shared/legal/privacy.ts'

/**
 * Creates the pages that also outsiders read, such as the privacy policy. They are at the root of the
 * bundle and need no script.
 */
export function staticPages(): Plugin {
  // Maps file names without a leading slash to HTML. It stays empty until configResolved has run,
  // which Vite does before the two hooks that read it.
  let pages: Record<string, string> = {}
  return {
    name: 'static-pages',
    configResolved: ({ env }) => void (pages = writePages(env)),
    configureServer(vite) {
      vite.middlewares.use((request, response, next) => {
        // Drops the leading slash and the query, so "/privacy-policy.html?a=1" finds
        // "privacy-policy.html".
        const page = pages[request.url?.slice(1).split('?')[0] ?? '']
        if (page) response.setHeader('Content-Type', 'text/html; charset=utf-8').end(page)
        else next()
      })
    },
    generateBundle() {
      // Vite can call this hook for several environments. Without the check, a server build would
      // get the pages too.
      if (this.environment.name !== 'client') return
      for (const [fileName, source] of Object.entries(pages))
        this.emitFile({ type: 'asset', fileName, source })
    },
  }
}

function writePages(env: Record<string, string>) {
  const contacts = operatorContacts(env)
  const mail = deletionMail(contacts)
  // Without an address for deletion requests, mail is empty and the guide shows neither the button
  // nor the address.
  const contact = mail
    ? `<p><a class="button" href="${escape(mail)}">이메일로 삭제 요청하기</a></p>
<p><a href="${escape(mail)}">${escape(contacts.deletionEmail)}</a></p>`
    : ''
  // The keys become file names at the same level, so DELETION_PAGE also works as a relative link
  // inside the policy.
  return {
    [PRIVACY_PAGE]: page(
      '개인정보처리방침',
      writeDocument(privacyPolicy(contacts, DELETION_PAGE)),
      contacts.siteUrl ? `<p><a href="${escape(contacts.siteUrl)}">오르베나</a></p>` : '<p>오르베나</p>',
    ),
    [DELETION_PAGE]: page(
      '계정 및 데이터 삭제 요청',
      writeDocument(deletionGuide(contacts), contact),
      '',
      '<meta name="robots" content="noindex">',
    ),
  }
}

/**
 * Writes numeric references, such as &#38; for an ampersand. Single quotes stay as they are, so
 * attributes built with this need double quotes.
 */
const escape = (text: string) => text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`)

const inline = (text: string) =>
  readInline(text)
    .map((part) => {
      if (part.isBold) return `<strong>${escape(part.text)}</strong>`
      if (!part.href) return escape(part.text)
      // Web addresses open a new tab, while mailto links and the relative link to the guide don't.
      const window = part.href.startsWith('http') ? ' target="_blank" rel="noopener"' : ''
      return `<a href="${escape(part.href)}"${window}>${escape(part.text)}</a>`
    })
    .join('')

/**
 * The text of the document is escaped here, but afterOpening goes in as markup, so its caller must
 * escape the values in it.
 */
function writeDocument({ opening, sections, closing }: LegalDocument, afterOpening = '') {
  const blocks = sections.map(
    ({ heading, blocks }) =>
      `<h2>${escape(heading)}</h2>\n${blocks
        .map((block) => {
          if (typeof block === 'string') return `<p>${inline(block)}</p>`
          const tag = block.isNumbered ? 'ol' : 'ul'
          return `<${tag}>${block.list.map((item) => `<li>${inline(item)}</li>`).join('')}</${tag}>`
        })
        .join('\n')}`,
  )
  // A missing opening or an empty afterOpening is filtered out, so it leaves no blank line.
  return [
    opening && `<p>${inline(opening)}</p>`,
    afterOpening,
    ...blocks,
    `<footer>${closing.map((line) => `<p>${inline(line)}</p>`).join('')}</footer>`,
  ]
    .filter(Boolean)
    .join('\n')
}

/**
 * Inserts all four arguments as they are, so they must already be valid markup.
 */
const page = (title: string, body: string, top = '', head = '') => `<!doctype html>
<html lang="ko">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
${head}<title>${title} | 오르베나</title>
<style>
:root { color-scheme: light dark; }
body { max-width: 46rem; margin: 0 auto; padding: 2.5rem 1.25rem; font: 1rem/1.75 system-ui, sans-serif; word-break: keep-all; overflow-wrap: anywhere; }
h1 { font-size: 1.5rem; } h2 { margin-top: 2rem; font-size: 1.0625rem; } footer { margin-top: 2rem; font-size: .875rem; opacity: .75; }
.button { display: inline-block; padding: .625rem 1.125rem; border-radius: .5rem; background: #6f57bd; color: #fff; text-decoration: none; font-weight: 600; }
</style>
</head>
<body>
${top}<h1>${title}</h1>
${body}
</body>
</html>
`
