import { computed, ref } from 'vue'
import { changeTag, createTag, deleteTag, listTags, type Tag, type TagArea, type TagValues } from '@/api/tags'
import { createRecordEdits } from '@/composables/recordEdits'
import { useCenter } from '@/composables/useCenter'
import { useLoad } from '@/composables/useLoad'
import { useRemoval } from '@/composables/useRemoval'
import { useWrite } from '@/composables/useWrite'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { useNotifications } from '@/core/overlay/notifications'
import { ClientError } from '@/utils/clientError'
import { NO_COLOR } from '@/utils/namedColors'
import { isDuplicateTagName, normalizeTagName, TAG_LIMIT_PER_AREA } from '@/utils/tagRules'

/** The records that have tags, by area. */
const CARRIERS = { member: '회원', staff: '직원', lesson: '수업', consultation: '상담' }

const valuesOf = ({ name, color }: Tag): TagValues => ({
  name: normalizeTagName(name),
  color: color || NO_COLOR,
})

/** The tags of an area and functions to change them, one change at a time. */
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
  const edits = createRecordEdits<TagValues>(
    '태그 목록을 불러오지 못해 수정하지 않았습니다. 다시 시도해 주세요.',
    {
      name: '이름',
      color: '색상',
    },
  )
  /** The tag as it was when its edit began. */
  let edited: Tag | undefined
  const memberText = useMemberTitleText()
  const removal = useRemoval({
    busy,
    along: () =>
      memberText(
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

  /** Returns why a name is refused. The tag `ownId` may keep its name. */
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

  async function update(begun: Tag, values: TagValues, done: () => void) {
    if (busy.value || !isReady.value) return
    const reason = refusal(values.name, begun.id)
    if (reason) return void notify.error(reason)
    if (begun !== edited) edits.clear()
    edited = begun
    const isDone = await renaming.run(() => change(begun, values))
    await finish(isDone && '수정 완료', done)
  }

  /** Merges the edit with a colleague's, because name and colour are sent together. */
  async function change(begun: Tag, values: TagValues) {
    const present = listTags(center, area()).then((latest) => {
      const tag = latest.find(({ id }) => id === begun.id)
      if (!tag) throw new ClientError('다른 곳에서 삭제한 태그입니다.')
      return valuesOf(tag)
    })
    return changeTag(center, area(), begun.id, await edits.mergeWhole(present, values, valuesOf(begun)))
  }

  /** Loads the list again, even after a failure: the change may have been saved. */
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
