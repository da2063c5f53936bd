import { EventEmitter } from 'node:events'

type Handler = (event: object, ...values: unknown[]) => unknown
const handlers = new Map<string, Handler>()

class Messages extends EventEmitter {
  handle(channel: string, handler: Handler) {
    handlers.set(channel, handler)
  }
  async answer(channel: string, event: object, values: unknown[]) {
    const handler = handlers.get(channel)
    if (!handler) throw new Error(`No handler registered for '${channel}'`)
    return handler(event, ...values)
  }
}
export const ipcMain = new Messages()
