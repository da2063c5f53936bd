/*
 * Connects the page's scripts, the isolated bridge script and the shell. The two worlds share the
 * document but not their objects, so they talk through DOM events with JSON. `bridgeWorld` keeps
 * the exposed functions and announces their names, and `pageWorld` builds an object whose calls
 * travel back as events. Messages to the shell leave through `tellHost`, and those from it arrive
 * in `hear`. Numbered calls let a late result find its promise.
 */
import type { MenuEntry, showMenu as ShowMenu } from './menuScript'

// The source text of these functions is sent to the pages, so each can use nothing from outside itself.

/** Messages from the shell to the bridge script. */
export type HostMessage =
  | { channel: string; values: unknown[] }
  | { reply: number; value?: unknown; error?: string }
  | { menu: MenuEntry[]; at: { x: number; y: number } }

/**
 * Runs among the page's own scripts and creates the object that the bridge exposes. Its calls reach the bridge as events with
 * JSON.
 */
export function pageWorld() {
  if (window !== top) return
  // Calls whose promise is still open, by id. An entry is removed when its result arrives.
  const calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()
  let lastCall = 0
  let answer: { value?: unknown; error?: string; isPromise?: boolean } = {}
  const listen = (name: string, listener: (detail: any) => void) =>
    document.addEventListener(name, (event) => listener(JSON.parse((event as CustomEvent).detail)))

  listen('bridge:answer', (given) => {
    answer = given
  })
  listen('bridge:settle', ({ id, value, error }) => {
    if (error === undefined) calls.get(id)?.resolve(value)
    else calls.get(id)?.reject(new Error(error))
    calls.delete(id)
  })
  listen('bridge:expose', ({ name, values, functions }) => {
    // JSON drops functions, so they are listed by name and added here. An API `{ version: '1',
    // print() {} }` arrives as values `{ version: '1' }` and functions `['print']`.
    const exposed = { ...values }
    for (const member of functions)
      exposed[member] = (...args: unknown[]) => {
        const id = ++lastCall
        const detail = JSON.stringify({ id, name, member, args })
        // Dispatching is synchronous: the bridge runs the function and its 'bridge:answer' event
        // fills `answer` before the next line. This is how an exposed function can return a plain
        // value or throw directly.
        document.dispatchEvent(new CustomEvent('bridge:call', { detail }))
        if (answer.error !== undefined) throw new Error(answer.error)
        if (!answer.isPromise) return answer.value
        // The bridge settles in a later microtask, so the entry exists before 'bridge:settle'
        // looks for it.
        return new Promise((resolve, reject) => calls.set(id, { resolve, reject }))
      }
    // The property can be neither overwritten nor redefined, so exposing the same name twice in
    // one document throws.
    Object.defineProperty(window, name, { value: Object.freeze(exposed), enumerable: true })
  })
}

/**
 * Runs the bridge script, isolated from the page. Provides its `require('electron')`, and reports keys, mouse buttons, links and
 * context menus to the shell.
 */
export function bridgeWorld(
  process: { platform: string; argv: string[] },
  showMenu: typeof ShowMenu,
  runBridge: (require: (name: string) => unknown, process: object, module: object, exports: object) => void,
) {
  if (window !== top) return
  const world = globalThis as unknown as {
    tellHost(text: string): void
    hear(message: HostMessage): void
    navigation: EventTarget
  }
  const tell = (message: object) => world.tellHost(JSON.stringify(message))
  const errorText = (error: unknown) => (error instanceof Error ? error.message : String(error))

  // Messages and the exposed object
  const exposed = new Map<string, Record<string, any>>()
  // Open `invoke` calls, by id. Several can wait at once and be answered in any order.
  const invoked = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()
  const listeners: { channel: string; listen(event: object, ...values: unknown[]): void }[] = []
  let lastInvoke = 0
  const dispatch = (name: string, detail: object) =>
    document.dispatchEvent(new CustomEvent(name, { detail: JSON.stringify(detail) }))

  document.addEventListener('bridge:call', (event) => {
    const { id, name, member, args } = JSON.parse((event as CustomEvent).detail)
    // An error must not stay in this listener, where the page's caller wouldn't see it. It is sent
    // as the answer and thrown again there.
    try {
      const value = exposed.get(name)![member](...args)
      // A promise can't be sent as JSON. The page first learns only that there is one, and the
      // result follows under the same id.
      const isPromise = value instanceof Promise
      dispatch('bridge:answer', isPromise ? { isPromise } : { value })
      if (isPromise)
        value.then(
          (result) => dispatch('bridge:settle', { id, value: result }),
          (error) => dispatch('bridge:settle', { id, error: errorText(error) }),
        )
    } catch (error) {
      dispatch('bridge:answer', { error: errorText(error) })
    }
  })
  const electron = {
    contextBridge: {
      exposeInMainWorld(name: string, api: Record<string, unknown>) {
        // The functions themselves stay in this world, and 'bridge:call' looks them up by name.
        exposed.set(name, api)
        const functions = Object.keys(api).filter((member) => typeof api[member] === 'function')
        dispatch('bridge:expose', { name, values: api, functions })
      },
    },
    ipcRenderer: {
      send: (channel: string, ...values: unknown[]) => tell({ send: channel, values }),
      invoke: (channel: string, ...values: unknown[]) =>
        new Promise((resolve, reject) => {
          const id = ++lastInvoke
          invoked.set(id, { resolve, reject })
          tell({ invoke: channel, id, values })
        }),
      on: (channel: string, listen: (event: object, ...values: unknown[]) => void) =>
        listeners.push({ channel, listen }),
    },
  }
  // Called by `tellBridge` in the shell. The kinds of message are told apart by their keys, and
  // one with neither `menu` nor `channel` is the reply to an `invoke`.
  world.hear = (message) => {
    if ('menu' in message) showMenu(message.menu, message.at, (id) => tell({ chosen: id }))
    else if ('channel' in message) {
      for (const { channel, listen } of listeners)
        if (channel === message.channel) listen({}, ...message.values)
    } else {
      const call = invoked.get(message.reply)
      // Removed before settling, so each call is settled at most once.
      invoked.delete(message.reply)
      if (message.error === undefined) call?.resolve(message.value)
      else call?.reject(new Error(message.error))
    }
  }

  // Keys: a synchronous request makes the page wait until the shell has decided.
  addEventListener(
    'keydown',
    (event) => {
      // Ordinary typing doesn't wait for the shell: only keys with Ctrl or Meta and function keys
      // are asked about. The pattern matches the code 'F5' but not 'KeyF', the letter.
      if (!event.isTrusted || !(event.ctrlKey || event.metaKey || /^F\d/.test(event.code))) return
      const request = new XMLHttpRequest()
      request.open('POST', '/.host', false)
      request.send(
        JSON.stringify({
          type: 'keyDown',
          key: event.key,
          code: event.code,
          isAutoRepeat: event.repeat,
          control: event.ctrlKey,
          meta: event.metaKey,
          alt: event.altKey,
          shift: event.shiftKey,
        }),
      )
      if (!JSON.parse(request.responseText).isPrevented) return
      event.preventDefault()
      // Keeps a key that the shell has used from the listeners that would come after this one.
      event.stopImmediatePropagation()
    },
    true,
  )
  // The side buttons of a mouse.
  addEventListener(
    'mouseup',
    (event) => {
      if (event.button !== 3 && event.button !== 4) return
      event.preventDefault()
      tell({ appCommand: event.button === 3 ? 'browser-backward' : 'browser-forward' })
    },
    true,
  )
  // Links such as mailto: and tel: send no request that the shell could intercept, so they are stopped here.
  world.navigation.addEventListener('navigate', (event: any) => {
    const { url } = event.destination
    if (!event.cancelable || /^(https?|file|blob):/.test(url)) return
    event.preventDefault()
    tell({ navigate: url })
  })
  addEventListener('contextmenu', (event) => {
    // A page that handles the right click itself has prevented the event by now, and keeps its own
    // menu.
    if (event.defaultPrevented) return
    event.preventDefault()
    // The path runs from the innermost element outwards, so `find` returns the nearest link or
    // field.
    const path = event.composedPath().filter((node) => node instanceof HTMLElement)
    const link = path.find((node) => node instanceof HTMLAnchorElement)
    const field = path.find((node) => node instanceof HTMLInputElement || node instanceof HTMLTextAreaElement)
    const isEditable = field
      ? !field.readOnly && !field.disabled
      : path.some((node) => node.isContentEditable)
    // `getSelection` doesn't give the text selected inside a field, so it is cut out of the value:
    // 'orchid' with offsets 1 and 3 gives 'rc'. Field types without a text selection have null
    // offsets, which give no text.
    const selectionText = field
      ? field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)
      : String(getSelection())
    const hasSelection = selectionText !== ''
    const editFlags = {
      canUndo: document.queryCommandEnabled('undo'),
      canRedo: document.queryCommandEnabled('redo'),
      canCut: hasSelection,
      canCopy: hasSelection,
      canPaste: isEditable,
      canDelete: hasSelection,
      canSelectAll: true,
    }
    const { clientX: x, clientY: y } = event
    tell({ spot: { x, y, isEditable, selectionText, linkURL: link?.href ?? '', editFlags } })
  })

  const module = { exports: {} }
  const require = (name: string) => {
    if (name !== 'electron') throw new Error(`A sandboxed bridge cannot require ${name}.`)
    return electron
  }
  runBridge(require, process, module, module.exports)
}
