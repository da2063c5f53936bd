import { nextTick, onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import type { TableMenuAction } from '@/core/tableTypes'

export interface ToolbarEntry extends TableMenuAction {
  ariaLabel?: string
  /** What is set now, shown at the entry's end. */
  value?: string
  /** The entry is a switch that is on. */
  pressed?: boolean
}
export interface ToolbarEntryGroup {
  label?: string
  entries: ToolbarEntry[]
}

/** The chosen entry runs after its menu has gone, with the focus on the menu's button: a dialog that it opens finds a free screen. */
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
