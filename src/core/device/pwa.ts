import { reactive } from 'vue'
import { ClientError } from '@/utils/clientError'
import { isBrowserApp } from './platform'

/** The browser's offer to install the page, held back until the user asks for it. */
interface InstallPrompt extends Event {
  prompt(): Promise<unknown>
  userChoice: Promise<unknown>
}

interface WorkerMessage {
  type: 'ORVENA_PUSH_ENABLED' | 'ORVENA_OPEN_INBOX'
  enabled?: boolean
}

/** Only a page in a browser can be installed; the desktop shell and the phone app already are. */
export const pwaEnabled = isBrowserApp()

function createPwa(view: Window, enabled: boolean) {
  const { navigator } = view
  const state = reactive({
    installed: runsInstalled(view),
    installable: false,
    /** The service worker runs. */
    ready: false,
    /** A newer version is installed; it takes over once every window of the app is closed. */
    updateReady: false,
    error: '',
  })
  let started = false
  let held: InstallPrompt | undefined
  let registering: Promise<unknown> | undefined
  return { state, init, promptInstall, getActiveRegistration, setWorkerPushEnabled }

  function init(openInbox: () => void) {
    if (started || !enabled) return
    started = true
    view.document.head.append(
      Object.assign(view.document.createElement('link'), { rel: 'manifest', href: '/manifest.webmanifest' }),
    )
    view.addEventListener('beforeinstallprompt', holdPrompt)
    view.addEventListener('appinstalled', () => {
      held = undefined
      Object.assign(state, { installed: true, installable: false })
    })
    if (!view.isSecureContext || !navigator.serviceWorker) return
    navigator.serviceWorker.addEventListener('message', ({ data }: MessageEvent<WorkerMessage | null>) => {
      if (data?.type === 'ORVENA_OPEN_INBOX') openInbox()
    })
    const registration = navigator.serviceWorker.register('/service-worker.js', {
      scope: '/',
      updateViaCache: 'none',
    })
    registering = registration
    registration.then(follow, () => {
      state.error = '설치 기능을 준비하지 못했습니다. 인터넷 연결 후 다시 열어 주세요.'
    })
  }

  function holdPrompt(event: Event) {
    const offer = event as InstallPrompt
    if (typeof offer.prompt !== 'function' || !offer.userChoice) return
    event.preventDefault()
    held = offer
    state.installable = true
  }

  function follow(registration: ServiceWorkerRegistration) {
    const update = () => {
      state.ready = !!registration.active
      state.updateReady = !!registration.active && !!registration.waiting
    }
    const watchNewest = () => {
      update()
      registration.installing?.addEventListener('statechange', update)
    }
    registration.addEventListener('updatefound', watchNewest)
    watchNewest()
  }

  /** Shows the browser's offer to install the app. Each offer can be used only once. */
  async function promptInstall() {
    const offer = held
    if (!offer) return
    held = undefined
    state.installable = false
    try {
      await offer.prompt()
      await offer.userChoice
    } catch {
      state.error = '브라우저 메뉴에서 홈 화면에 추가를 선택해 주세요.'
    }
  }

  async function getActiveRegistration(): Promise<ServiceWorkerRegistration> {
    if (!registering) throw new ClientError('웹 앱을 다시 열어 설치 기능을 준비해 주세요.')
    const current = async () => {
      const registration = await navigator.serviceWorker.getRegistration('/')
      return registration?.active ? registration : undefined
    }
    const early = await current()
    if (early) return early
    await registering
    if (state.error) throw new ClientError(state.error)
    const late = await current()
    if (!late) throw new ClientError('설치 기능을 준비 중입니다. 잠시 후 다시 시도해 주세요.')
    return late
  }

  /**
   * Tells the service worker whether this browser's notifications are for the signed-in account, and waits
   * for its confirmation.
   */
  async function setWorkerPushEnabled(on: boolean) {
    const { active } = await getActiveRegistration()
    const { port1, port2 } = new MessageChannel()
    try {
      await new Promise<void>((confirmed, refused) => {
        port1.onmessage = () => confirmed()
        setTimeout(
          () => refused(new ClientError('알림 설정을 저장하지 못했습니다. 다시 시도해 주세요.')),
          5_000,
        )
        const message: WorkerMessage = { type: 'ORVENA_PUSH_ENABLED', enabled: on }
        active!.postMessage(message, [port2])
      })
    } finally {
      port1.close()
    }
  }
}

const runsInstalled = (view: Window) =>
  view.matchMedia('(display-mode: standalone)').matches ||
  (view.navigator as { standalone?: boolean }).standalone === true

export const pwa = createPwa(window, pwaEnabled)
export const pwaState = pwa.state
export const { init: initPwa, promptInstall, getActiveRegistration, setWorkerPushEnabled } = pwa
