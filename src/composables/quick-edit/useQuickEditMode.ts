import { computed, nextTick, reactive, shallowRef, toValue, watch } from 'vue'
import { importOnPress } from '@/core/navigation/openAnew'
import { useNotifications } from '@/core/overlay/notifications'
import type { TableMenuAction } from '@/core/tableTypes'
import { currentAccount } from '@/core/session/authSession'
import { useUserStore } from '@/core/session/userStore'
import type { Table } from '../table/useTable'
import { useListQuickEdit, type ListQuickEditOptions } from './useListQuickEdit'

export type QuickEditMode = ReturnType<typeof useQuickEditMode>

/** Adds quick edit to a list: the entry of its "more" menu, and the list's reload and focus afterwards. */
export function useQuickEditMode(
  list: Pick<Table, 'rows' | 'isBlocked' | 'reload'>,
  options: Omit<ListQuickEditOptions, 'scope' | 'onClose' | 'onSaved'> & {
    /** Returns the note below a name that tells people of the same name apart, from the row's edited values. */
    noteOf?: (values: Record<string, any>) => string
  },
) {
  const user = useUserStore()
  const notifications = useNotifications()
  const parts = shallowRef<typeof import('@/components/common/quick-edit/parts')>()
  let opener: HTMLElement | undefined

  const editor = useListQuickEdit({
    ...options,
    scope: () =>
      JSON.stringify([
        toValue(options.centerCode),
        currentAccount(),
        user.role,
        user.activeRole,
        user.loggingOut,
      ]),
    onSaved() {
      notifications.success('변경사항을 저장했습니다.')
      void returnToList(true)
    },
    onClose: returnToList,
  })
  const menuActions = computed<TableMenuAction[]>(() => {
    if (editor.enabled || !toValue(options.canManage)) return []
    const disabled = list.isBlocked.value || !list.rows.value.length
    return [{ label: '빠른 편집', actionIcon: 'i-lucide-pencil', disabled, onSelect: start }]
  })
  watch(list.rows, editor.closeCells)

  return reactive({ editor, parts, menuActions, noteOf: options.noteOf })

  async function start() {
    const buttons = document.querySelectorAll<HTMLElement>('button[aria-label="더보기"]')
    opener = [...buttons].find((button) => button.getClientRects().length)
    try {
      parts.value = await importOnPress(() => import('@/components/common/quick-edit/parts'))
    } catch {
      return notifications.error('빠른 편집을 불러오지 못했습니다. 연결 상태를 확인하고 다시 시도해 주세요.')
    }
    editor.start()
  }

  async function returnToList(saved: boolean) {
    if (saved) void list.reload()
    // The list can take the focus only after it has been drawn again.
    await nextTick()
    opener?.focus({ preventScroll: true })
  }
}
