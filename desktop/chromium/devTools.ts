import { spawn, type ChildProcess } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'

type Params = Record<string, any>
interface Message {
  id?: number
  method: string
  params: Params
  sessionId?: string
  result?: any
  error?: { message: string }
}

/** A browser and its DevTools connection over two pipes of the process: no port is opened. */
export class DevTools {
  readonly browser: ChildProcess
  #lastCall = 0
  #calls = new Map<number, { resolve(result: any): void; reject(error: Error): void }>()
  #listeners = new Set<(message: Message) => void>()

  constructor(executable: string, flags: string[]) {
    this.browser = spawn(executable, ['--remote-debugging-pipe', ...flags], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    })
    let rest = ''
    ;(this.browser.stdio[4] as Readable).setEncoding('utf8').on('data', (text: string) => {
      const messages = (rest + text).split('\0')
      rest = messages.pop()!
      for (const message of messages) this.#receive(JSON.parse(message))
    })
    // Writing fails while the browser is closing. `#endCalls` rejects the pending calls then.
    this.#input.on('error', () => {})
    this.browser.once('error', () => this.#endCalls()).once('exit', () => this.#endCalls())
  }

  send(method: string, params: Params = {}, sessionId?: string): Promise<any> {
    const id = ++this.#lastCall
    return new Promise((resolve, reject) => {
      this.#calls.set(id, { resolve, reject })
      this.#input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    })
  }

  on(method: string, listener: (params: Params) => void, sessionId?: string) {
    this.#listeners.add((message) => {
      if (message.method === method && message.sessionId === sessionId) listener(message.params)
    })
  }

  get #input() {
    return this.browser.stdio[3] as Writable
  }

  #receive(message: Message) {
    if (message.id === undefined) {
      for (const listen of this.#listeners) listen(message)
      return
    }
    const call = this.#calls.get(message.id)
    this.#calls.delete(message.id)
    if (message.error) call?.reject(new Error(message.error.message))
    else call?.resolve(message.result)
  }

  #endCalls() {
    for (const call of this.#calls.values()) call.reject(new Error('The browser has ended.'))
    this.#calls.clear()
  }
}
