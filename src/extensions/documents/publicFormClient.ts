import { settings } from '@/core/settings'
import { leavesItsPath } from '@/utils/links'
import type { FormReceipt, FormSubmission, PublicFormView } from './records'

const PATIENCE_MS = 30_000

/**
 * For people without an account. It stands on the browser's own calls, so that nothing of whoever is signed in on the same device
 * goes along: no token, no centre, no cookie, also where page and server share an address.
 */
export const publicFormClient = {
  get: (token: string) => send<PublicFormView>(token),
  submit: (token: string, body: FormSubmission) =>
    send<FormReceipt>(token, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    }),
}

async function send<Answer>(token: string, options: RequestInit = {}): Promise<Answer> {
  const address = `${settings.apiBaseUrl}/documents/forms/public/${encodeURIComponent(token)}/`
  if (leavesItsPath(address)) throw refusalOf(new Response(null, { status: 404 }), '')
  const patience = new AbortController()
  const timer = setTimeout(() => patience.abort(), PATIENCE_MS)
  try {
    const answer = await fetch(address, {
      ...options,
      credentials: 'omit',
      // Back would show a form that was sent meanwhile as it was before.
      cache: 'no-store',
      signal: patience.signal,
    })
    const text = await answer.text()
    if (answer.ok) return { answered_at: answer.headers.get('Date') ?? undefined, ...JSON.parse(text) }
    throw refusalOf(answer, text)
  } catch (cause) {
    // Who has waited in vain has not given up: that is no cancelled request.
    throw patience.signal.aborted ? new Error('timeout') : cause
  } finally {
    clearTimeout(timer)
  }
}

/** As the screens know refusals from every other call. */
function refusalOf({ status, headers }: Response, text: string) {
  const response = { status, headers, data: parsed(text) }
  return Object.assign(new Error(`Refused with ${status}`), { response })
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
