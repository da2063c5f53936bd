import { reactive } from 'vue'
import { useNotifications } from '@/core/overlay/notifications'
import type { BulkAction } from '@/core/tableTypes'

/** State of the dialog that changes or deletes selected rows, with the menu entries that open it. */
export function useBulkEdit<Change extends string>({
  unit,
  done,
  opening,
}: {
  unit: string
  done: () => unknown
  opening?: () => unknown
}) {
  const notifications = useNotifications()
  const state = reactive({ isOpen: false, action: 'delete' as Change | 'delete', entry, finish })
  return state

  function entry(label: string, action: Change | 'delete', icon: string): BulkAction {
    const onSelect = () => {
      opening?.()
      Object.assign(state, { isOpen: true, action })
    }
    return { label, icon, onSelect, ...(action === 'delete' && { color: 'error' }) }
  }

  /**
   * Call this after the action. `count` is the number of changed rows; leave it out if the dialog has
   * already reported the result.
   */
  function finish(count?: number) {
    if (count !== undefined)
      notifications.success(`${count}${unit} ${state.action === 'delete' ? '삭제' : '변경'} 완료`)
    done()
  }
}
