import { getCurrentInstance, nextTick, onMounted, watch } from 'vue'

/**
 * Scrolls to a message whenever its text changes: in a long dialog it stands far from the pressed button, and people who don't
 * see it press again.
 */
export function useScrollToAlert(text: () => string) {
  const instance = getCurrentInstance()!
  onMounted(show)
  watch(text, show, { flush: 'post' })

  async function show() {
    await nextTick()
    const element: HTMLElement | null = instance.vnode.el as HTMLElement | null
    if (element?.closest?.('[role=dialog]')) element.scrollIntoView({ block: 'nearest' })
  }
}
