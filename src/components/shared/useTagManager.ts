import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { createTag, deleteTag, listTags, updateTag, type Tag, type TagArea, type TagValues } from '@/api/tags'
import { useCenter } from '@/composables/useCenter'
import { useDeleteConfirm } from '@/core/overlay/deleteConfirm'
import { logFailure } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { isDuplicateTagName, TAG_LIMIT_PER_AREA } from '@/utils/tagRules'

interface Change {
  write: () => Promise<unknown>
  area: string
  success: string
  failure: string
  /** Once the list is fresh again. */
  done?: () => void
}

/** The tags of one area and what may be done to them, one change at a time. */
export function useTagManager(area: () => TagArea, isOpen: () => boolean, refreshed: () => void) {
  const center = useCenter()
  const notify = useNotifications()
  const { open: confirmDelete } = useDeleteConfirm()
  const tags = shallowRef<Tag[]>([])
  const loading = ref(false)
  const loadError = ref('')
  const busy = ref(false)
  let running = new AbortController()

  const sorted = computed(() => [...tags.value].sort((a, b) => a.name.localeCompare(b.name, 'ko')))
  const isReady = computed(() => !loading.value && !loadError.value)
  const isFull = computed(() => tags.value.length >= TAG_LIMIT_PER_AREA)

  watch([isOpen, area], ([open]) => (open ? void load() : cancel()), { immediate: true })
  onScopeDispose(cancel)
  return { tags: sorted, loading, loadError, busy, isReady, isFull, load, create, update, remove }

  function cancel() {
    running.abort()
    loading.value = false
  }

  async function load() {
    cancel()
    const { signal } = (running = new AbortController())
    loading.value = true
    loadError.value = ''
    try {
      const found = await listTags(center, area(), signal)
      if (!signal.aborted) tags.value = found
    } catch (error) {
      if (signal.aborted) return
      logFailure('태그 불러오기 실패', error)
      loadError.value = '태그 목록을 불러오지 못했습니다.'
    } finally {
      if (!signal.aborted) loading.value = false
    }
  }

  /** The reason why a name is refused; its own tag may keep it. */
  function refusal(name: string, ownId?: Tag['id']) {
    if (ownId === undefined && isFull.value) return `태그 한도 · ${TAG_LIMIT_PER_AREA}개`
    if (!name) return '태그 이름을 입력해 주세요.'
    return isDuplicateTagName(name, tags.value, ownId) ? '중복 태그' : ''
  }

  async function create(values: TagValues, done: () => void) {
    if (busy.value || !isReady.value) return
    const reason = refusal(values.name)
    if (reason) return void notify.error(reason)
    await change({
      write: () => createTag(center, area(), values),
      area: '태그 등록 실패',
      success: '등록 완료',
      failure: '태그를 등록하지 못했습니다. 태그 목록에서 생성 여부를 확인해 주세요.',
      done,
    })
  }

  async function update(id: Tag['id'], values: TagValues, done: () => void) {
    if (busy.value) return
    const reason = refusal(values.name, id)
    if (reason) return void notify.error(reason)
    await change({
      write: () => updateTag(center, area(), id, values),
      area: '태그 수정 실패',
      success: '수정 완료',
      failure: '태그를 수정하지 못했습니다. 태그 목록에서 반영 여부를 확인해 주세요.',
      done,
    })
  }

  async function remove(id: Tag['id'], done: () => void) {
    if (busy.value || !(await confirmDelete())) return
    await change({
      write: () => deleteTag(center, area(), id),
      area: '태그 삭제 실패',
      success: '삭제 완료',
      failure: '태그를 삭제하지 못했습니다. 태그 목록에서 현재 상태를 확인해 주세요.',
      done,
    })
  }

  async function change({ write, area: task, success, failure, done }: Change) {
    if (busy.value) return
    busy.value = true
    const isDone = await write().then(
      () => true,
      (error) => {
        logFailure(task, error)
        notify.error(failure)
        return false
      },
    )
    // After a failure, too: it may have been carried out, and the list is where people look for it.
    await load()
    refreshed()
    busy.value = false
    if (!isDone) return
    notify.success(success)
    done?.()
  }
}
