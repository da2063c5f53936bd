import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join } from 'node:path'

/** What `npm test` builds into the bundle; a test puts its own server's address in its place, and may open the shop. */
export const BUILT_IN_API = 'http://api.invalid/api'
const SHOP_SWITCH = 'unless-a-journey-opens-it'
const types: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.mjs': 'text/javascript',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
  '.woff2': 'font/woff2',
}

/** The bundle of a folder as a host would serve it; its built-in API address gives way to `api`. */
export async function serveBundle(folder: string, api: string, isShopOpen: boolean) {
  const files = new Map<string, Promise<Buffer | string>>()
  async function read(name: string) {
    const file = await readFile(join(folder, name))
    if (!/\.m?js$/.test(name)) return file
    const script = file.toString().replaceAll(BUILT_IN_API, api)
    return isShopOpen ? script.replaceAll(SHOP_SWITCH, 'false') : script
  }
  const server = createServer(async (request, response) => {
    const path = new URL(request.url!, 'http://x').pathname
    const name = extname(path) ? path : '/index.html'
    try {
      if (!files.has(name)) files.set(name, read(name))
      const file = await files.get(name)
      response.setHeader('Content-Type', types[extname(name)] ?? 'application/octet-stream')
      response.end(file)
    } catch {
      response.writeHead(404).end()
    }
  }).listen(0, '127.0.0.1')
  await new Promise((ready) => server.once('listening', ready))
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, stop: () => server.close() }
}
