import { onScopeDispose } from 'vue'
import { readSenderNumberPageUrl } from '@/api/integrations'
import { useWrite } from '@/composables/useWrite'
import { openOutsideWindow, type OutsideWindow } from '@/core/outsideWindow'
import { useNotifications } from '@/core/overlay/notifications'
import { webAddress } from '@/utils/links'

const NOT_OPENED = '발신번호 관리 페이지를 열 수 없습니다.'
const [WIDTH, HEIGHT] = [1200, 800]

/**
 * Opens Popbill's page for sender numbers in a new window. `closed` is called when the user is done there.
 */
export function useSenderNumberWindow(center: string, closed: () => void) {
  const notify = useNotifications()
  const { busy: opening, run } = useWrite(NOT_OPENED, {
    uncertain: NOT_OPENED,
    tell: (text) => notify.error(text),
  })
  let shown: OutsideWindow | undefined
  onScopeDispose(() => shown?.leave())
  return { opening, open }

  async function open() {
    if (opening.value) return
    if (shown && !shown.closed) return shown.focus()
    const opened = openOutsideWindow(look())
    if (!opened) return void notify.error('팝업이 차단되었습니다. 브라우저에서 팝업을 허용해 주세요.')
    const isOpened = await run(
      async () => webAddress(await readSenderNumberPageUrl(center)),
      (address) => {
        if (!address) {
          opened.close()
          return void notify.error(NOT_OPENED)
        }
        opened.show(address, closed)
        opened.focus()
        shown = opened
      },
    )
    if (!isOpened) opened.close()
  }
}

function look() {
  const middle = (start: number, outer: number, size: number) =>
    Math.max(0, Math.round(start + (outer - size) / 2))
  const left = middle(window.screenX, window.outerWidth, WIDTH)
  const top = middle(window.screenY, window.outerHeight, HEIGHT)
  return {
    name: 'popbillSenderNumberManagement',
    width: WIDTH,
    height: HEIGHT,
    more: `left=${left},top=${top},resizable=yes,scrollbars=yes`,
  }
}
