import { computed, ref, watch } from 'vue'
import { useWrite } from '@/composables/useWrite'
import { failureKind, UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { formatFileSize } from '@/utils/profilePhoto'
import { withParticle } from '@/utils/particles'
import { extensionErrorText } from '../shared/extensionClient'
import { validateExtensionImageFile, type PreparedImage } from '../shared/extensionImage'
import { usePictureUploads, type UploadCall } from '../shared/usePictureUploads'
import { usePrivateFiles } from '../shared/usePrivateFiles'
import { rankExamsApi as api, readEntry } from './api'
import type { RankExamEntry } from './records'

const STOPPED = '사진 처리를 중지했습니다. 다시 시도할 수 있습니다.'
const OVERTAKEN = '다른 작업에서 채점 정보가 변경되었습니다. 최신 내용을 확인해 주세요.'

/** A candidate's photo: loaded on demand, uploaded, replaced or removed. Each change raises the entry's revision. */
export function usePhoto(options: {
  code: string
  exam: number
  entry: () => RankExamEntry
  changed: (entry: RankExamEntry) => unknown
  /** Called if a request got no response: the photo and the revision may have changed. */
  unclear: () => unknown
}) {
  const { code, exam, entry, changed, unclear } = options
  const success = ref('')
  let prepared: PreparedImage | undefined
  let isUnclear = false

  const uploads = usePictureUploads<RankExamEntry>({
    owner: () => entry().id,
    check: validateExtensionImageFile,
    waits: true,
    send: (file, call) => attempt(() => save(file, call)),
    done(answer, file) {
      if (!take(answer)) return
      const isSmaller = prepared && prepared.file.size < file.size
      const [before, now] = [file.size, prepared?.file.size ?? 0].map(formatFileSize)
      success.value = isSmaller
        ? `${before} → ${withParticle(now, '로')} 줄여 저장했습니다.`
        : '사진을 저장했습니다.'
    },
    stopped: STOPPED,
    describe: (cause) =>
      failureKind(cause) === 'uncertain' ? UNCERTAIN_BUT_REPEATABLE : extensionErrorText(cause),
  })

  let removing: AbortController | undefined
  const removal = useWrite('사진을 제거하지 못했습니다. 다시 시도해 주세요.', {
    owner: () => entry().id,
    tell: (text) => (uploads.error.value = text),
  })

  /** Key of the displayed photo; reset when the photo changes. */
  const shownAs = ref('')
  const keyOf = ({ id, has_photo, photo_name }: RankExamEntry) => (has_photo ? `${id}:${photo_name}` : '')
  watch(
    () => keyOf(entry()),
    () => (shownAs.value = ''),
  )
  const files = usePrivateFiles({
    scope: () => entry().id,
    ids: () => (shownAs.value ? [shownAs.value] : []),
    read: (_key, signal) => api.photo(code, exam, entry().id, signal),
  })

  return {
    uploads,
    success,
    isRemoving: removal.busy,
    isBusy: computed(() => !!uploads.phase.value || removal.busy.value),
    choose(file: File) {
      success.value = ''
      uploads.choose(file)
    },
    remove,
    stop: () => removing?.abort(),
    show: () => (shownAs.value = keyOf(entry())),
    address: computed(() => shownAs.value && files.addressOf(shownAs.value)),
    hasFailed: computed(() => !!shownAs.value && files.hasFailed(shownAs.value)),
    showAgain: () => files.retry(shownAs.value),
  }

  async function attempt(write: () => Promise<RankExamEntry>) {
    success.value = ''
    try {
      const answer = await write()
      isUnclear = false
      return answer
    } catch (cause) {
      if (failureKind(cause) === 'uncertain') {
        isUnclear = true
        unclear()
      }
      throw cause
    }
  }

  /**
   * Returns the latest entry. After a request without a response it is loaded again, since the photo and the revision may have
   * changed.
   */
  async function latest() {
    return isUnclear ? readEntry(code, exam, entry().id) : entry()
  }

  async function save(file: File, call: UploadCall) {
    const now = await latest()
    const { id, revision } = now
    const hasArrived = now.has_photo && now.photo_name === prepared?.file.name
    if (revision > entry().revision && hasArrived) return now
    const onPrepared = (image: PreparedImage) => (prepared = image)
    return api.uploadPhoto(code, { exam, entry: id, revision, file }, { ...call, onPrepared })
  }

  async function remove() {
    const { signal } = (removing = new AbortController())
    uploads.error.value = ''
    const isDone = await removal.run(
      () =>
        attempt(async () => {
          const now = await latest()
          return now.has_photo ? api.deletePhoto(code, exam, now.id, now.revision, signal) : now
        }),
      take,
    )
    if (!isDone && signal.aborted) uploads.error.value = STOPPED
  }

  /** Shows the entry that a request has returned. Returns `false` if a newer version is already on screen. */
  function take(answer: RankExamEntry) {
    shownAs.value = ''
    if (entry().revision > answer.revision) {
      uploads.error.value = OVERTAKEN
      return false
    }
    changed(answer)
    return true
  }
}
