import { computed, ref } from 'vue'
import { changeTag, createTag, deleteTag, listTags, type Tag, type TagArea, type TagValues } from '@/api/tags'
import { useCenter } from '@/composables/useCenter'
import { useLoad } from '@/composables/useLoad'
import { useRemoval } from '@/composables/useRemoval'
import { useWrite } from '@/composables/useWrite'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { useNotifications } from '@/core/overlay/notifications'
import { isDuplicateTagName, TAG_LIMIT_PER_AREA } from '@/utils/tagRules'

/** Who or what has tags of an area. */
const CARRIERS = { member: '회원', staff: '직원', lesson: '수업', consultation: '상담' }

/** The tags of one area and what may be done to them, one change at a time. */
export function useTagManager(area: () => TagArea, isOpen: () => boolean, refreshed: () => void) {
  const center = useCenter()
  const notify = useNotifications()
  const {
    data: tags,
    loading,
    error: loadError,
    reload: load,
  } = useLoad({
    open: isOpen,
    key: area,
    read: (of, signal) => listTags(center, of, signal),
    failure: '태그 목록을 불러오지 못했습니다.',
  })
  const busy = ref(false)
  const creation = writeOf('태그를 등록하지 못했습니다. 태그 목록에서 생성 여부를 확인해 주세요.')
  const renaming = writeOf('태그를 수정하지 못했습니다. 태그 목록에서 반영 여부를 확인해 주세요.')
  const speak = useMemberTitleText()
  const removal = useRemoval({
    busy,
    along: () =>
      speak(
        `이 태그가 모든 ${CARRIERS[area()]}에서 없어지고, 같은 이름으로 다시 등록해도 돌아오지 않습니다.`,
      ),
    reload: readAgain,
    failure: '태그를 삭제하지 못했습니다. 태그 목록에서 현재 상태를 확인해 주세요.',
  })

  const sorted = computed(() => [...(tags.value ?? [])].sort((a, b) => a.name.localeCompare(b.name, 'ko')))
  const isReady = computed(() => !loading.value && !loadError.value)
  const isFull = computed(() => sorted.value.length >= TAG_LIMIT_PER_AREA)
  return { tags: sorted, loading, loadError, busy, isReady, isFull, load, create, update, remove }

  function writeOf(failure: string) {
    return useWrite(failure, { busy, uncertain: failure, tell: (text) => notify.error(text) })
  }

  async function readAgain() {
    await load()
    refreshed()
  }

  /** The reason why a name is refused; its own tag may keep it. */
  function refusal(name: string, ownId?: Tag['id']) {
    if (ownId === undefined && isFull.value) return `태그 한도 · ${TAG_LIMIT_PER_AREA}개`
    if (!name) return '태그 이름을 입력해 주세요.'
    return isDuplicateTagName(name, sorted.value, ownId) ? '중복 태그' : ''
  }

  async function create(values: TagValues, done: () => void) {
    if (busy.value || !isReady.value) return
    const reason = refusal(values.name)
    if (reason) return void notify.error(reason)
    const isDone = await creation.run(() => createTag(center, area(), values))
    await finish(isDone && '등록 완료', done)
  }

  async function update(id: Tag['id'], values: TagValues, done: () => void) {
    if (busy.value || !isReady.value) return
    const reason = refusal(values.name, id)
    if (reason) return void notify.error(reason)
    const isDone = await renaming.run(() => changeTag(center, area(), id, values))
    await finish(isDone && '수정 완료', done)
  }

  /** After a failure, too: it may have been carried out, and the list is where people look for it. */
  async function finish(success: string | false, done: () => void) {
    await readAgain()
    if (!success) return
    notify.success(success)
    done()
  }

  function remove(id: Tag['id'], done: () => void) {
    return removal.remove(
      tags.value?.find((tag) => tag.id === id)?.name,
      () => deleteTag(center, area(), id),
      done,
    )
  }
}
