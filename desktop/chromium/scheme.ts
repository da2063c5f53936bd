type Handler = (request: Request) => Response | Promise<Response>

/**
 * Chromium knows no scheme of ours. The client's pages live under a name that no network answers,
 * every request for it is answered here, and the shell sees its own addresses.
 */
const APP = 'orvena://app'
export const HOST = 'https://app.orvena.invalid'

export const toBrowser = (text: string) => text.replace(/orvena:\/\/app(?=\/|$)/, HOST)
export const fromBrowser = (url: string) =>
  url === HOST || url.startsWith(`${HOST}/`) ? APP + url.slice(HOST.length) : url

let handler: Handler | undefined
export const handleScheme = (_scheme: string, answer: Handler) => {
  handler = answer
}
export const schemeHandler = () => handler
