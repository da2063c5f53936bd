import { getCurrentInstance, nextTick, onMounted, watch } from 'vue'

/**
 * For a component that tells what went wrong: in a long dialog the pressed button stands far from it, and a message that nobody
 * sees makes people press again. Every new text comes into sight.
 */
export function useAlertInSight(text: () => string) {
  const instance = getCurrentInstance()!
  onMounted(show)
  watch(text, show, { flush: 'post' })

  async function show() {
    await nextTick()
    const element: HTMLElement | null = instance.vnode.el as HTMLElement | null
    if (element?.closest?.('[role=dialog]')) element.scrollIntoView({ block: 'nearest' })
  }
}
