import { fromBrowser, HOST, schemeHandler } from './scheme'

/** A page's request. The browser holds it until it gets a response or may continue. */
export interface PausedRequest {
  requestId: string
  request: { url: string; method: string; postData?: string }
  resourceType: string
  frameId: string
}
interface Caller {
  call(method: string, params: object): Promise<unknown>
}

/** Allows a page everything except opening windows. The browser still reports the address that it wanted to open. */
const NO_NEW_WINDOWS =
  'sandbox allow-scripts allow-same-origin allow-forms allow-modals allow-downloads ' +
  'allow-pointer-lock allow-orientation-lock allow-presentation'
/** Headers that describe the transfer. They are wrong for the decoded body. */
const TRANSPORT_HEADERS = ['content-encoding', 'content-length', 'transfer-encoding']

/**
 * Responds to requests for the client's own addresses. Also fetches the main document from a development server, to add a header
 * that forbids new windows.
 */
export async function answerRequest(page: Caller, paused: PausedRequest, isMainDocument: boolean) {
  const { requestId, request } = paused
  const url = new URL(request.url)
  const read = url.origin === HOST ? schemeHandler() : isMainDocument ? fetch : undefined
  if (!read) return page.call('Fetch.continueRequest', { requestId })
  const response = await read(new Request(fromBrowser(request.url), { method: request.method }))
  return fulfill(
    page,
    requestId,
    response,
    isMainDocument ? { 'Content-Security-Policy': NO_NEW_WINDOWS } : {},
  )
}

export async function fulfill(
  page: Caller,
  requestId: string,
  response: Response,
  extra: Record<string, string> = {},
) {
  const headers = new Headers(response.headers)
  for (const name of TRANSPORT_HEADERS) headers.delete(name)
  for (const [name, value] of Object.entries(extra)) headers.set(name, value)
  return page.call('Fetch.fulfillRequest', {
    requestId,
    responseCode: response.status,
    responseHeaders: [...headers].map(([name, value]) => ({ name, value })),
    body: Buffer.from(await response.arrayBuffer()).toString('base64'),
  })
}
