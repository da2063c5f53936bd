import { onScopeDispose } from 'vue'
import { readSenderNumberPageUrl } from '@/api/integrations'
import { useWrite } from '@/composables/useWrite'
import { useNotifications } from '@/core/overlay/notifications'
import { webAddress } from '@/utils/links'

const NOT_OPENED = '발신번호 관리 페이지를 열 수 없습니다.'
const [WIDTH, HEIGHT] = [1200, 800]

/** Popbill's own page for sender numbers in a window beside this one; `closed` is told when the user is done there. */
export function useSenderNumberWindow(center: string, closed: () => void) {
  const notify = useNotifications()
  const { busy: opening, run } = useWrite(NOT_OPENED, {
    uncertain: NOT_OPENED,
    tell: (text) => notify.error(text),
  })
  let watching: ReturnType<typeof setInterval> | undefined
  let shown: Window | undefined
  onScopeDispose(() => clearInterval(watching))
  return { opening, open }

  async function open() {
    if (opening.value) return
    // Without a way back to this page the window cannot be had again by its name.
    if (shown && !shown.closed) return shown.focus()
    // At once: a browser blocks windows that open later than the click.
    const opened = window.open('', 'popbillSenderNumberManagement', features())
    if (!opened) return void notify.error('팝업이 차단되었습니다. 브라우저에서 팝업을 허용해 주세요.')
    const isOpened = await run(
      async () => webAddress(await readSenderNumberPageUrl(center)),
      (address) => {
        if (!address) {
          opened.close()
          return void notify.error(NOT_OPENED)
        }
        // Watched from here, but without a way back to this page.
        opened.opener = null
        opened.location.href = address
        opened.focus()
        watch(opened)
      },
    )
    if (!isOpened) opened.close()
  }

  function watch(opened: Window) {
    clearInterval(watching)
    shown = opened
    watching = setInterval(() => {
      if (!opened.closed) return
      clearInterval(watching)
      closed()
    }, 500)
  }
}

function features() {
  const middle = (start: number, outer: number, size: number) =>
    Math.max(0, Math.round(start + (outer - size) / 2))
  const left = middle(window.screenX, window.outerWidth, WIDTH)
  const top = middle(window.screenY, window.outerHeight, HEIGHT)
  return `popup,width=${WIDTH},height=${HEIGHT},left=${left},top=${top},resizable=yes,scrollbars=yes`
}
