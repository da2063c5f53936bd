import { nextTick, onMounted, onScopeDispose } from 'vue'
import { useRoute } from 'vue-router'
import { authSession } from '@/core/session/authSession'
import { followContent } from '@/utils/followContent'
import { scrollerOf } from '@/utils/scrollerOf'

interface Place {
  address: string
  session: number
  offset: number
}
let left: Place | undefined
export type InboxPlace = ReturnType<typeof useInboxPlace>

/**
 * Restores the scroll position of the inbox. The layout remembers it as well, but is replaced when the user enters
 * another centre. The list loads page by page, so the position is kept until enough rows are there.
 */
export function useInboxPlace(page: () => HTMLElement | null) {
  const route = useRoute()
  let stop = () => {}
  onScopeDispose(() => stop())
  onMounted(() => {
    const { address, session, offset } = left ?? {}
    left = undefined
    if (address === route.fullPath && session === authSession.version && offset) hold(offset)
  })
  return { remember, keep: () => hold(offsetNow()), isBelowTop: () => offsetNow() > 0, keepInSight }

  /** Keeps the first visible row in place while rows above it change. */
  async function keepInSight(change: () => unknown) {
    const scroller = scrollerOf(page())
    const top = scroller?.getBoundingClientRect().top ?? 0
    const rows = offsetNow() ? [...page()!.querySelectorAll('li')] : []
    const row = rows.find((one) => one.getBoundingClientRect().bottom > top)
    const before = row?.getBoundingClientRect().top ?? 0
    change()
    await nextTick()
    if (row?.isConnected) scroller!.scrollTop += row.getBoundingClientRect().top - before
  }

  function remember() {
    left = { address: route.fullPath, session: authSession.version, offset: offsetNow() }
  }
  function offsetNow() {
    return scrollerOf(page())?.scrollTop ?? 0
  }
  function hold(offset: number) {
    stop()
    const scroller = scrollerOf(page())
    if (offset && scroller)
      stop = followContent(scroller, () => scroller.scrollTo({ top: offset, behavior: 'instant' }))
  }
}
