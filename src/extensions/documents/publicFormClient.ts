import { settings } from '@/core/settings'
import { escapesPath } from '@/utils/links'
import type { FormReceipt, FormSubmission, PublicFormView } from './records'

const PATIENCE_MS = 30_000

/**
 * Requests of public forms, for people without an account. Uses `fetch` instead of the app's own client, so
 * that no token, centre or cookie of an account signed in on the same device is sent.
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
  if (escapesPath(address)) throw refusalOf(new Response(null, { status: 404 }), '')
  const patience = new AbortController()
  const timer = setTimeout(() => patience.abort(), PATIENCE_MS)
  try {
    const answer = await fetch(address, {
      ...options,
      credentials: 'omit',
      // A cached form would look unsubmitted after going back.
      cache: 'no-store',
      signal: patience.signal,
    })
    const text = await answer.text()
    if (answer.ok) return { answered_at: answer.headers.get('Date') ?? undefined, ...JSON.parse(text) }
    throw refusalOf(answer, text)
  } catch (cause) {
    // Report a timeout as a failed request, not as a cancelled one.
    throw patience.signal.aborted ? new Error('timeout') : cause
  } finally {
    clearTimeout(timer)
  }
}

/** Creates an error in the format of the app's other requests. */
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
