type Handler = (request: Request) => Response | Promise<Response>

/**
 * Chromium doesn't know the scheme "orvena:". Pages are loaded from a host name that doesn't exist, requests to it are answered
 * here, and the shell still sees "orvena:" addresses.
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
