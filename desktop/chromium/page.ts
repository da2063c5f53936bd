/*
 * Offers the interface of Electron's page object by driving one browser target with DevTools
 * protocol commands. Construction starts opening the window, and the promise of its target id
 * resolves when session, listeners, request interception and bridge are ready, so `loadURL` waits
 * for it. Protocol events and bridge messages come in through `#listen` and `#hear` and go on as
 * Electron-style events or IPC calls. Commands whose result nobody waits for drop their errors.
 */
import type * as Electron from 'electron'
import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import { headless, on, openWindow, send } from './browser'
import { Decision } from './decision'
import { chooseMenuItem } from './menu'
import { showMenu } from './menuScript'
import { ipcMain } from './messages'
import { bridgeWorld, pageWorld, type HostMessage } from './pageScripts'
import { answerRequest, fulfill, type PausedRequest } from './requests'
import { fromBrowser, HOST, toBrowser } from './scheme'

let pages = 0

/** Electron's `webContents` for a Chromium page. */
export class Page extends EventEmitter {
  readonly id = ++pages
  /**
   * Resolves only when `#open` has finished its whole setup, not as soon as the window exists.
   */
  readonly targetId: Promise<string>
  /** The position at which the last context menu was requested. */
  pointer = { x: 0, y: 0 }
  #options: Electron.BrowserWindowConstructorOptions
  /**
   * Set by `#open` after attaching. `call` and `#listen` read it, so both may only be used after
   * that.
   */
  #session = ''
  #mainFrame = ''
  #bridge: number | undefined
  #url = ''
  #zoomLevel = 0
  /**
   * A copy of the browser's history, kept so that `canGoBack` and `canGoForward` can answer
   * without waiting. It is replaced after navigations and can lag behind the browser for a moment.
   */
  #history = { currentIndex: 0, entries: [] as { id: number }[] }
  /** The shell itself is navigating: `will-navigate` must not be emitted. */
  #isShellNavigating = false
  #isFirstLoad = true
  #isDestroyed = false
  #openWindow: (details: { url: string }) => unknown = () => {}

  constructor(options: Electron.BrowserWindowConstructorOptions) {
    super()
    this.#options = options
    this.targetId = this.#open()
    // `loadURL` reports this error.
    this.targetId.catch(() => {})
  }

  async loadURL(url: string) {
    await this.targetId
    if (headless && url.endsWith('.pdf')) return this.#loadUnseenPdf(url)
    // Subscribed before the command is sent, because the load event could otherwise pass before
    // anyone listens.
    const loaded = new Promise((resolve) => this.once('did-finish-load', resolve))
    // The document's request is paused while `Page.navigate` is still pending. The flag tells
    // `#answer` that the shell itself asked for it.
    this.#isShellNavigating = true
    const { errorText } = await this.call('Page.navigate', { url: toBrowser(url) })
    this.#isShellNavigating = false
    // The browser reports a failed navigation in its reply instead of rejecting the command.
    if (errorText) throw new Error(`${errorText} loading '${url}'`)
    await loaded
    // After the first load, going back must not lead to what the window showed before it.
    if (this.#isFirstLoad) await this.call('Page.resetNavigationHistory')
    this.#isFirstLoad = false
    await this.#readHistory()
  }
  reload() {
    this.#ignore(this.call('Page.reload'))
  }
  reloadIgnoringCache() {
    this.#ignore(this.call('Page.reload', { ignoreCache: true }))
  }

  navigationHistory = {
    canGoBack: () => this.#history.currentIndex > 0,
    // With 3 entries, index 1 allows going forward (1 < 2) and index 2 doesn't. An empty history
    // gives 0 < -1, which is false too.
    canGoForward: () => this.#history.currentIndex < this.#history.entries.length - 1,
    goBack: () => this.#step(-1),
    goForward: () => this.#step(1),
  }

  getZoomLevel = () => this.#zoomLevel
  setZoomLevel(level: number) {
    this.#zoomLevel = level
    // 0 keeps the window's size, also after it changes.
    const size = { width: 0, height: 0, deviceScaleFactor: 0, mobile: false }
    // Each level is a factor of 1.2: level 1 gives 1.2, level 0 gives 1 and level -1 about 0.83.
    this.#ignore(this.call('Emulation.setDeviceMetricsOverride', { ...size, scale: 1.2 ** level }))
  }

  async printToPDF(options: Electron.PrintToPDFOptions) {
    const { top, bottom, left, right } = options.margins!
    // The options are spread first, so the fixed paper size and the flattened margins replace any
    // values of the same name. `margins` must be given.
    const { data } = await this.call('Page.printToPDF', {
      ...options,
      paperWidth: 8.27,
      paperHeight: 11.7,
      marginTop: top,
      marginBottom: bottom,
      marginLeft: left,
      marginRight: right,
    })
    return Buffer.from(data, 'base64')
  }

  setWindowOpenHandler(handler: (details: { url: string }) => unknown) {
    this.#openWindow = handler
  }
  send(channel: string, ...values: unknown[]) {
    this.tellBridge({ channel, values })
  }
  /** Carries out an editing command, such as "copy", in the focused element. */
  edit(command: string) {
    this.#ignore(this.call('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] }))
  }
  async copy(text: string) {
    await send('Browser.setPermission', { permission: { name: 'clipboard-write' }, setting: 'granted' })
    // `JSON.stringify` makes a string literal of the text, so quotes and line breaks in it don't
    // end the expression.
    const expression = `navigator.clipboard.writeText(${JSON.stringify(text)})`
    await this.call('Runtime.evaluate', { expression, userGesture: true, awaitPromise: true })
  }
  isDestroyed = () => this.#isDestroyed
  destroyed() {
    this.#isDestroyed = true
  }

  call = (method: string, params?: object) => send(method, params, this.#session)
  /**
   * Calls the `hear` that `bridgeWorld` defines in its own context. A message to a page that has
   * closed is lost without an error.
   */
  tellBridge(message: HostMessage) {
    this.#ignore(
      this.call('Runtime.evaluate', {
        expression: `hear(${JSON.stringify(message)})`,
        contextId: this.#bridge,
        userGesture: true,
      }),
    )
  }

  async #open() {
    const { width = 800, height = 600, backgroundColor = '#fff', webPreferences } = this.#options
    const targetId = await openWindow(width, height, backgroundColor)
    this.#session = (await send('Target.attachToTarget', { targetId, flatten: true })).sessionId
    // Needs the session id, and must come before the `enable` commands, which start the events.
    this.#listen()
    await this.call('Page.enable')
    await this.call('Runtime.enable')
    this.#mainFrame = (await this.call('Page.getFrameTree')).frameTree.frame.id
    // Holds three kinds of requests: those to the client's own host, the bridge's questions about
    // keys, which go to `/.host` on whatever origin the page has, and documents over http or
    // https. The rest never reach `#answer`.
    await this.call('Fetch.enable', {
      patterns: [
        { urlPattern: `${HOST}/*` },
        { urlPattern: '*/.host' },
        { urlPattern: 'http*', resourceType: 'Document' },
      ],
    })
    if (webPreferences?.preload) await this.#installBridge(webPreferences)
    return targetId
  }

  #listen() {
    const listen = (event: string, listener: (params: any) => void) => on(event, listener, this.#session)
    listen('Runtime.executionContextCreated', ({ context }) => {
      // Every new document brings a new context, so the id is replaced each time. Contexts of
      // frames inside the page are passed over.
      if (context.name === 'bridge' && context.auxData.frameId === this.#mainFrame) this.#bridge = context.id
    })
    listen('Runtime.bindingCalled', ({ payload }) => this.#hear(JSON.parse(payload)))
    listen('Fetch.requestPaused', (request) => this.#ignore(this.#answer(request)))
    listen('Page.windowOpen', ({ url }) => this.#openWindow({ url: fromBrowser(url) }))
    listen('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return
      this.#url = fromBrowser(frame.url)
      this.#ignore(this.#readHistory())
    })
    // Moves such as `pushState` add history entries without loading a document, so
    // `Page.frameNavigated` doesn't report them.
    listen('Page.navigatedWithinDocument', () => this.#ignore(this.#readHistory()))
    listen('Page.loadEventFired', () => this.emit('did-finish-load'))
  }

  async #installBridge({ preload, additionalArguments = [] }: Electron.WebPreferences) {
    const script = readFileSync(preload!, 'utf8')
    // An argument may contain an address of the client, which has to name the host that the
    // browser really loads from.
    const host = JSON.stringify({ platform: process.platform, argv: additionalArguments.map(toBrowser) })
    await this.call('Runtime.addBinding', { name: 'tellHost', executionContextName: 'bridge' })
    await this.call('Page.addScriptToEvaluateOnNewDocument', { source: `(${pageWorld})()` })
    // The preload file's text becomes the body of a function whose parameters are the names a
    // CommonJS module expects. The line break after it keeps a comment on its last line from
    // swallowing the closing brace.
    await this.call('Page.addScriptToEvaluateOnNewDocument', {
      worldName: 'bridge',
      source: `(${bridgeWorld})(${host}, ${showMenu}, (require, process, module, exports) => {${script}\n})`,
    })
  }

  #answer(paused: PausedRequest) {
    const { requestId, request, resourceType, frameId } = paused
    // The key listener of the bridge is blocked until this response arrives. `emit` runs its
    // listeners before it returns, so the decision is final when it is read.
    if (new URL(request.url).pathname === '/.host') {
      const decision = new Decision()
      this.emit('before-input-event', decision, JSON.parse(request.postData!))
      return fulfill(this, requestId, Response.json({ isPrevented: decision.defaultPrevented }))
    }
    // Frames inside the page load as 'Document' too, so the frame's id has to be compared as well.
    const isMainDocument = resourceType === 'Document' && frameId === this.#mainFrame
    if (isMainDocument && !this.#isShellNavigating && !this.#mayNavigate(fromBrowser(request.url)))
      return this.call('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    return answerRequest(this, paused, isMainDocument)
  }

  /**
   * Listeners must decide synchronously, because the result is read right after `emit`.
   */
  #mayNavigate(url: string) {
    const decision = new Decision({ url })
    this.emit('will-navigate', decision)
    return !decision.defaultPrevented
  }

  /** Handles a message from the bridge script. */
  #hear(message: any) {
    // `bridgeWorld` does nothing in inner frames, so a message comes from the top frame and
    // `parent` is null.
    const event = { sender: this, senderFrame: { url: this.#url, parent: null } }
    // The bridge has already stopped this navigation. The event only informs the listeners, so
    // their decision isn't needed.
    if (message.navigate) this.#mayNavigate(message.navigate)
    else if (message.appCommand) this.emit('app-command', message.appCommand)
    else if (message.spot) {
      this.pointer = message.spot
      this.emit('context-menu', new Decision(), message.spot)
    } else if (message.chosen !== undefined) chooseMenuItem(this, message.chosen)
    else if (message.send) ipcMain.emit(message.send, event, ...message.values)
    else
      ipcMain.answer(message.invoke, event, message.values).then(
        (value) => this.tellBridge({ reply: message.id, value }),
        (error) =>
          this.tellBridge({
            reply: message.id,
            error: `Error invoking remote method '${message.invoke}': ${error}`,
          }),
      )
  }

  #step(by: number) {
    // A step beyond either end finds no entry: at index 0, going back looks up -1 and nothing
    // happens.
    const entry = this.#history.entries[this.#history.currentIndex + by]
    if (!entry) return
    this.#isShellNavigating = true
    this.#ignore(
      this.call('Page.navigateToHistoryEntry', { entryId: entry.id }).finally(() => {
        // Also runs when the command fails, or later navigations by the page would skip
        // `will-navigate`.
        this.#isShellNavigating = false
      }),
    )
  }
  async #readHistory() {
    this.#history = await this.call('Page.getNavigationHistory')
  }

  /** Only checks that the file exists: a headless browser has no PDF viewer. */
  async #loadUnseenPdf(url: string) {
    // Takes only a file: address. A missing file throws, which rejects `loadURL` as a failed
    // navigation does.
    readFileSync(new URL(url))
    this.#url = url
    this.emit('did-finish-load')
  }

  /** Ignores an error: the page may be closed during the call. */
  #ignore(call: Promise<unknown>) {
    call.catch(() => {})
  }
}
