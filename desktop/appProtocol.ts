import { readFile } from 'node:fs/promises'
import { extname, isAbsolute, relative, resolve } from 'node:path'

export const APP_ORIGIN = 'orvena://app'

const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.pfb': 'application/x-font-type1',
  '.wav': 'audio/wav',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.svg': 'image/svg+xml',
  '.ico': 'image/x-icon',
  '.xlsx': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  '.hwp': 'application/x-hwp',
}

/** Whether an address is one of the client's own: no other host, no port, no user name. */
export function isAppUrl(value: string): boolean {
  if (!URL.canParse(value)) return false
  const url = new URL(value)
  return url.protocol === 'orvena:' && url.host === 'app' && !url.username && !url.password
}

/** Returns the path of the bundle's file for an address, or `undefined` if the address is not allowed. */
export function resolveAppFile(root: string, value: string): string | undefined {
  if (!isAppUrl(value)) return undefined
  const path = decoded(new URL(value).pathname)
  if (path === undefined || /[\\\0:]/.test(path)) return undefined

  const file = resolve(root, `.${path === '/' ? '/index.html' : path}`)
  const inside = relative(root, file)
  return inside === '' || inside.startsWith('..') || isAbsolute(inside) ? undefined : file
}

/** Answers a page's request for an address of the client: files of the bundle can be read, nothing else. */
export async function answerAppRequest(root: string, request: Request): Promise<Response> {
  if (request.method !== 'GET' && request.method !== 'HEAD') return new Response(null, { status: 405 })
  const file = resolveAppFile(root, request.url)
  if (!file) return new Response(null, { status: 403 })
  try {
    const content = new Uint8Array(await readFile(file))
    const type = CONTENT_TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream'
    return new Response(request.method === 'HEAD' ? null : content, { headers: { 'Content-Type': type } })
  } catch {
    return new Response(null, { status: 404 })
  }
}

function decoded(path: string): string | undefined {
  try {
    return decodeURIComponent(path)
  } catch {
    return undefined
  }
}
