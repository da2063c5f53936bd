import { onScopeDispose, ref } from 'vue'
import { changeMemo, createMemo, listMemos, type Memo, type MemoTarget } from '@/api/memos'
import { useCreation } from '@/composables/useCreation'
import { createMemoDirectUpload } from '@/composables/useDirectUpload'
import { apiClient } from '@/core/apiClient'
import { useWrite } from '@/composables/useWrite'
import { statusOf } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'

export type MemoSavePhase = 'idle' | 'preparing' | 'upload' | 'processing'
interface MemoInput {
  text: string
  /** A file to attach in place of the present one. */
  file: File | null
  isFileRemoved: boolean
}
const FAILURE = '메모를 저장하지 못했습니다. 메모 목록에서 반영 여부를 확인해 주세요.'

/**
 * Saves one memo, its file first. A file that was stopped or failed on its way continues with the next attempt, for as
 * long as the editor is open. `show` ends the editing of a memo that an earlier attempt has already recorded.
 */
export function useMemoSave(
  target: MemoTarget,
  memo: Memo | undefined,
  { repeat, show }: { repeat: () => void; show: (isComplete: boolean) => void },
) {
  const notify = useNotifications()
  const uploads = createMemoDirectUpload(apiClient)
  const { busy: saving, run } = useWrite(FAILURE, { uncertain: FAILURE, tell: (text) => notify.error(text) })
  const phase = ref<MemoSavePhase>('idle')
  const progress = ref(0)
  let running = new AbortController()
  let isGone = false
  const { create } = useCreation({
    find: () => listMemos(target, running.signal),
    valuesOf: sentValues,
    show: (_memo, isComplete) => show(isComplete),
    repeat,
  })
  onScopeDispose(() => {
    isGone = true
    running.abort()
  })
  return { saving, phase, progress, save, stop: () => running.abort() }

  async function save(input: MemoInput, saved: () => void) {
    if (saving.value) return false
    const { signal } = (running = new AbortController())
    progress.value = 0
    const content = input.text.trim()
    const expected_revision = memo?.revision ?? undefined
    const prepare = () => attachmentOf(input, signal)
    const send = (attachment: object) => {
      const values = { content, expected_revision, ...attachment }
      return memo ? changeMemo(target, memo.id, values, signal) : createMemo(target, values, signal)
    }
    const isSaved = await run(
      () =>
        (memo ? prepare().then(send) : create({ content, hasFile: !!input.file }, send, prepare)).catch(
          takeFailure,
        ),
      () => {
        notify.success(memo ? '수정 완료' : '등록 완료')
        saved()
      },
    )
    phase.value = 'idle'
    return isSaved
  }

  function takeFailure(cause: unknown): never {
    if (running.signal.aborted && !isGone)
      notify.info('업로드를 중지했습니다. 저장을 누르면 이어서 올립니다.')
    if (statusOf(cause) === 410) uploads.clear()
    throw cause
  }

  async function attachmentOf({ file, isFileRemoved }: MemoInput, signal: AbortSignal): Promise<object> {
    if (!file) return isFileRemoved ? { remove_file: true } : {}
    const { type, id, center } = target
    const file_upload_id = await uploads.upload({
      file,
      centerCode: center,
      kind: type,
      targetId: id,
      memoId: memo?.id ?? null,
      revision: memo?.revision,
      signal,
      onProgress: (percent) => (progress.value = percent),
      onPhase: (next) => (phase.value = next),
    })
    phase.value = 'processing'
    return { file_upload_id }
  }
}

const sentValues = ({ content, file_id }: Memo) => ({ content, hasFile: !!file_id })
