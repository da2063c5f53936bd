import { reactive } from 'vue'
import { useNotifications } from '@/core/overlay/notifications'
import type { BulkAction } from '@/core/tableTypes'

/** The dialog that changes or deletes the selected rows of a list: the menu entries that open it, and its outcome. */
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

  /** Without a count the dialog has told the outcome itself. */
  function finish(count?: number) {
    if (count !== undefined)
      notifications.success(`${count}${unit} ${state.action === 'delete' ? '삭제' : '변경'} 완료`)
    done()
  }
}
