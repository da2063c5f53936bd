import { computed, ref } from 'vue'
import type { RouteLocationNamedRaw } from 'vue-router'
import { useLoad } from '@/composables/useLoad'
import { isHiddenOrGone } from '@/core/errors'
import { useNavigateAfterDialog } from './useNavigateAfterDialog'

/**
 * Loads one record for its page. A record that was deleted elsewhere or can no longer be accessed is removed
 * from the screen. After deleting the record, `leave` opens the list.
 */
export function useRecordPage<Shown>(options: {
  id: string
  read: (id: string, signal: AbortSignal) => Promise<Shown>
  failure: string
  /** The list that the record belonged to. */
  list: (deleted: Shown) => RouteLocationNamedRaw
}) {
  const { id, read, failure, list } = options
  const { data, loading, error, reload } = useLoad({
    key: id,
    read: (key, signal) => read(key, signal).catch(drop),
    failure,
    showsServerReason: true,
  })
  const isDeleted = ref(false)
  const way = useNavigateAfterDialog()

  return {
    record: data,
    loading,
    error,
    reload,
    isDeleted,
    leave,
    /** Properties of the page's `RetryAlert`. */
    problem: computed(() => {
      if (way.isRefused.value)
        return {
          title: '삭제는 완료했습니다. 목록으로 다시 이동해 주세요.',
          label: '목록으로 이동',
          onRetry: way.retry,
        }
      return error.value && { title: error.value, label: '최신 내용 다시 확인', onRetry: reload }
    }),
  }

  function drop(cause: unknown): never {
    if (isHiddenOrGone(cause)) data.value = undefined
    throw cause
  }

  /** Opens the list after a deletion, replacing the record's page in the browser history. */
  function leave() {
    isDeleted.value = true
    way.plan({ ...list(data.value!), replace: true })
    void way.go()
  }
}
