import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join } from 'node:path'

/** The API address that `npm test` builds into the bundle. Each test replaces it with its own server's. */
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

/** Serves a built client like a web host, with `api` in place of the built-in address. `head` is added to each page. */
export async function serveBundle(folder: string, api: string, isShopOpen: boolean, head = '') {
  const files = new Map<string, Promise<Buffer | string>>()
  async function read(name: string) {
    const file = await readFile(join(folder, name))
    if (name === '/index.html') return file.toString().replace('<head>', `<head>${head}`)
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
