import { computed, ref, type Plugin } from 'vue'
import { useToast } from '@nuxt/ui/composables'
import { toastMaxInjectionKey } from '@nuxt/ui/composables/useToast'
import type { Router } from 'vue-router'
import { isForGuests } from '../navigation/routeRules'

type NoticeKind = 'success' | 'error' | 'info' | 'warning'

interface ToastOptions {
  /** Milliseconds; false keeps the toast until it is closed. */
  timeout?: number | false
}

type Show = (message: string, options?: ToastOptions) => string | number

interface ToastService extends Record<NoticeKind, Show> {
  dismiss: (id: string | number) => void
  /** Removes notices with these messages because they no longer apply. */
  withdraw: (messages: string[]) => void
  /**
   * Hides the current notices until `release`, while guests use the device, as at a kiosk. New notices
   * still show.
   */
  hold: () => void
  release: () => void
  clear: () => void
}

export const TOAST_DEFAULTS = {
  position: 'top-center',
  duration: 3000,
  max: 3,
  class:
    'z-[15000] top-[calc(1rem+var(--safe-top))] max-h-[calc(100dvh-var(--safe-top)-var(--safe-bottom)-2rem)] overscroll-contain [@media(max-height:28rem)]:overflow-y-auto',
} as const

const ICONS: Record<NoticeKind, string> = {
  success: 'i-lucide-circle-check',
  error: 'i-lucide-circle-alert',
  info: 'i-lucide-info',
  warning: 'i-lucide-triangle-alert',
}

let service: ToastService | undefined

/** Short notices at the top of the window; works in components and outside of them. */
export function useNotifications(): ToastService {
  if (!service) throw new Error('알림 플러그인이 초기화되지 않았습니다.')
  return service
}

/** Removes notices with these messages. Works without the plugin, too. */
export const withdrawNotices = (messages: string[]) => service?.withdraw(messages)
/** Removes all notices when the account changes: they may name children. */
export const forgetNotices = () => service?.clear()
window.addEventListener('orvena:session-ended', forgetNotices)

/** Hides notices while a page for guests is open, such as a kiosk, and shows them again after it. */
export function keepNoticesFromGuests(router: Router) {
  router.afterEach((to, from, failure) => {
    if (!failure && isForGuests(to) !== isForGuests(from)) service?.[isForGuests(to) ? 'hold' : 'release']()
  })
}

/** Whether there is anything for the toaster to show. */
export function useNoticesShown() {
  const { toasts } = useToast()
  return computed(() => toasts.value.length > 0)
}

export const notificationPlugin: Plugin<[ToastOptions?]> = {
  install(app, defaults = {}) {
    app.provide(toastMaxInjectionKey, ref(TOAST_DEFAULTS.max))
    service = app.runWithContext(() => createToastService(defaults))
  },
}

function createToastService(defaults: ToastOptions): ToastService {
  const queue = useToast()
  /**
   * Notices hidden by `hold` that `release` shows again. Only those without a timeout: the others would be
   * outdated.
   */
  let held: typeof queue.toasts.value = []
  const show =
    (kind: NoticeKind): Show =>
    (message, options = {}) => {
      const timeout = options.timeout ?? defaults.timeout ?? TOAST_DEFAULTS.duration
      const focused = document.activeElement
      const listeners = {
        onFocusin: showWhole,
        onKeydown: (event: KeyboardEvent) => leaveOnEscape(event, focused),
      }
      const { id } = queue.add({
        description: message,
        color: kind,
        icon: ICONS[kind],
        duration: timeout === false ? 0 : timeout,
        onClick: () => queue.remove(id),
        ...listeners,
      })
      return id
    }
  return {
    success: show('success'),
    error: show('error'),
    info: show('info'),
    warning: show('warning'),
    dismiss: (id) => queue.remove(id),
    withdraw(messages) {
      held = held.filter(({ description }) => !messages.includes(description as string))
      for (const { id, description } of queue.toasts.value)
        if (messages.includes(description as string)) queue.remove(id)
    },
    hold() {
      held.push(...queue.toasts.value.filter(({ duration }) => duration === 0))
      queue.clear()
    },
    release: () => held.splice(0).forEach((notice) => queue.add(notice)),
    clear() {
      held = []
      queue.clear()
    },
  }
}

/** Scrolls to the focused notice: a low window may not have room for all. */
function showWhole({ target }: FocusEvent) {
  ;(target as Element).scrollIntoView({ block: 'nearest' })
}

/** Returns the focus to the field that had it when the notice appeared. */
function leaveOnEscape({ key }: KeyboardEvent, focused: Element | null) {
  if (key !== 'Escape' || !(focused instanceof HTMLElement)) return
  // Wait until the kit has moved the focus for the closing toast.
  setTimeout(() => focused.isConnected && focused.focus({ preventScroll: true }))
}
