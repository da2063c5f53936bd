import { computed, watch, type Ref } from 'vue'
import { useRoute } from 'vue-router'
import { useCenter } from '@/composables/useCenter'
import { useStaffAccess } from '@/core/center/staffAccess'
import type { MessageTarget, TableRowKey } from '@/core/tableTypes'
import { useUserStore } from '@/core/session/userStore'
import { tableRowKey } from '@/utils/tableRows'

interface TableMessagesOptions {
  items?: any[]
  rowKey?: string
  selectionRows?: any[] | null
  notificationRecipient?: ((row: any) => MessageTarget | MessageTarget[]) | null
  notificationCenterCode?: string
  notificationScope?: string
}

/** Hands the people of the selected rows over to the message composer, for those who may send. */
export function useTableMessages(props: Readonly<TableMessagesOptions>, selected: Ref<TableRowKey[]>) {
  const route = useRoute()
  const user = useUserStore()
  const access = useStaffAccess(props.notificationCenterCode || useCenter())
  const active = computed(() => Boolean(props.notificationRecipient) && access.can('notifications', 'manage'))
  const recipients = computed(() => {
    if (!active.value || !selected.value.length) return []
    const keys = new Set(selected.value.map(String))
    const rows = (props.selectionRows ?? props.items ?? []).filter((row) =>
      keys.has(String(tableRowKey(row, props.rowKey))),
    )
    return rows.flatMap((row) => props.notificationRecipient!(row))
  })

  // Whoever was ticked belonged to other people's list.
  watch(
    [
      () => route.path,
      () => props.notificationCenterCode,
      () => props.notificationScope,
      () => active.value,
      () => user.userInfo?.id,
    ],
    () => {
      if (props.notificationRecipient && selected.value.length) selected.value = []
    },
  )
  return { active, recipients }
}
