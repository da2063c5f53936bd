import { computed, ref, shallowRef, watch } from 'vue'
import { readInboxNotice, type InboxItem } from '@/api/inbox'
import { useLoad } from '@/composables/useLoad'
import { parseNoticeId } from '@/utils/platformNotice'
import { isNotice } from './inboxItem'
import type { InboxAddress } from './useInboxQuery'
import { useReadMarks } from './useReadMarks'

/**
 * The notification that is open above the list. Notices are loaded from the server; other rows are already complete.
 */
export function useInboxItem(
  address: InboxAddress,
  markListed: (id: InboxItem['id'], readAt: string) => void,
) {
  const isOpen = ref(false)
  /** Data of the notification from the list or a link. */
  const known = shallowRef<InboxItem>()
  const noticeId = computed(() => known.value && isNotice(known.value) && idOf(known.value))
  const notice = useLoad({
    key: noticeId,
    open: isOpen,
    read: readInboxNotice,
    failure: '소식을 불러오지 못했습니다.',
    showsServerReason: true,
  })
  const item = computed(() =>
    noticeId.value ? { ...known.value, ...notice.data.value, ...identityOf(noticeId.value) } : known.value,
  )

  const { stateOf, mark } = useReadMarks((id, readAt) => {
    if (known.value?.id === id) known.value = { ...known.value, read_at: readAt }
    if (notice.data.value && item.value?.id === id)
      notice.data.value = { ...notice.data.value, read_at: readAt }
    markListed(id, readAt)
  })
  watch(notice.data, (answer) => answer && void mark(item.value!))
  watch(
    address.notice,
    (name) => {
      const id = parseNoticeId(name)
      if (id) open({ title: '오르베나 소식', ...identityOf(id) })
      else if (noticeId.value) isOpen.value = false
    },
    { immediate: true },
  )
  watch(isOpen, (open) => {
    if (!open && address.notice.value) void address.write({ notice: '' })
  })

  return {
    isOpen,
    item,
    loading: notice.loading,
    error: notice.error,
    reload: notice.reload,
    markState: computed(() => stateOf(item.value?.id)),
    markRead: () => item.value && mark(item.value),
    open,
  }

  function open(chosen: InboxItem) {
    if (isNotice(chosen) && !idOf(chosen)) return
    known.value = chosen
    isOpen.value = true
    if (!isNotice(chosen)) void mark(chosen)
  }
}

const idOf = ({ notice_id, id }: InboxItem) => parseNoticeId(notice_id) || parseNoticeId(id)
const identityOf = (id: string) => ({ id: `platform-${id}`, kind: 'platform' })
