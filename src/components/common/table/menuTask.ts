import { nextTick, onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import type { TableMenuAction } from '@/core/tableTypes'

export interface ToolbarEntry extends TableMenuAction {
  ariaLabel?: string
  /** Current setting, shown at the entry's end. */
  value?: string
  /** Whether the entry is a switch that is on. */
  pressed?: boolean
}
export interface ToolbarEntryGroup {
  label?: string
  entries: ToolbarEntry[]
}

/**
 * Runs the chosen entry after its menu has closed and the menu's button has the focus. If the entry opens a dialog, the focus
 * returns to that button afterwards.
 */
export function useMenuTask(menuButton: () => HTMLElement | undefined) {
  const router = useRouter()
  let chosen: (() => void) | undefined
  onScopeDispose(drop)
  return { choose, drop, runAfterClosing }

  function choose(entry: ToolbarEntry, event: Event) {
    if (chosen || entry.disabled) return
    chosen = () => {
      entry.onSelect?.(event)
      if (entry.to) void router.push(entry.to)
    }
  }
  function runAfterClosing(focusBack: Event) {
    if (!chosen) return
    focusBack.preventDefault()
    const run = chosen
    drop()
    menuButton()?.focus()
    void nextTick(run)
  }
  function drop() {
    chosen = undefined
  }
}
