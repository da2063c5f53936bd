import { onScopeDispose, ref } from 'vue'
import { listMemos, saveMemo, type Memo, type MemoTarget } from '@/api/memos'
import { createMemoDirectUpload } from '@/composables/useDirectUpload'
import { apiClient } from '@/core/apiClient'
import { failureKind, statusOf } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { useNotifications } from '@/core/overlay/notifications'
import { answerFields, fieldMessage } from '@/utils/answerFields'
import { isSavedAs } from '@/utils/isSavedAs'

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
 * long as the editor is open. `earlier` are the memos that stood in the list before a new one.
 */
export function useMemoSave(target: MemoTarget, memo: Memo | undefined, earlier: Memo[] | undefined) {
  const notify = useNotifications()
  const uploads = createMemoDirectUpload(apiClient)
  const saving = ref(false)
  const phase = ref<MemoSavePhase>('idle')
  const progress = ref(0)
  let running = new AbortController()
  let isGone = false
  /** A new memo whose answer never came: it may have been recorded. */
  let unanswered: { content: string; file: File | null; id?: Memo['id'] } | undefined
  onScopeDispose(() => {
    isGone = true
    running.abort()
  })
  return { saving, phase, progress, save, stop: () => running.abort() }

  async function save(input: MemoInput, saved: () => void) {
    if (saving.value) return
    const { signal } = (running = new AbortController())
    saving.value = true
    progress.value = 0
    const content = input.text.trim()
    try {
      // Nothing is recorded twice: a memo found by now is completed instead.
      const record = memo ?? (await findRecorded(signal))
      const recordedFile = record && unanswered?.file
      const attachment = input.file
        ? input.file !== recordedFile && (await send(input.file, record, signal))
        : (input.isFileRemoved || recordedFile) && REMOVED
      if (signal.aborted) return
      const revision = record?.revision != null && { expected_revision: record.revision }
      await saveMemo(target, record?.id, { content, ...revision, ...attachment }, signal).catch((cause) => {
        if (!record && failureKind(cause) === 'uncertain') unanswered = { content, file: input.file }
        throw cause
      })
      if (isGone) return
      notify.success(memo ? '수정 완료' : '등록 완료')
      saved()
    } catch (error) {
      if (isGone) return
      if (signal.aborted) return void notify.info('업로드를 중지했습니다. 저장을 누르면 이어서 올립니다.')
      if (statusOf(error) === 410) uploads.clear()
      notify.error(reasonOf(error))
    } finally {
      saving.value = false
      phase.value = 'idle'
    }
  }

  async function findRecorded(signal: AbortSignal) {
    const sent = unanswered
    if (!sent || !earlier) return undefined
    const isNew = ({ id }: Memo) => !earlier.some((one) => one.id === id)
    const found = (await listMemos(target, signal)).find(
      (one) => one.id === sent.id || (isNew(one) && isSavedAs(one, sent, ['content'])),
    )
    sent.id = found?.id
    return found
  }

  async function send(file: File, record: Memo | undefined, signal: AbortSignal) {
    const { type, id, center } = target
    const file_upload_id = await uploads.upload({
      file,
      centerCode: center,
      kind: type,
      targetId: id,
      memoId: record?.id ?? null,
      revision: record?.revision,
      signal,
      onProgress: (percent) => (progress.value = percent),
      onPhase: (next) => (phase.value = next),
    })
    phase.value = 'processing'
    return { file_upload_id }
  }
}

const REMOVED = { remove_file: true } as const

/** What the server says about the memo itself, else what the upload says; uploads speak of handing in, a memo is saved. */
function reasonOf(error: unknown) {
  if (error instanceof ClientError) return error.message.replaceAll('제출', '저장')
  const { file_upload_id, file, content, detail } = answerFields(error)
  return [file_upload_id, file, content, detail].map(fieldMessage).find(Boolean) ?? FAILURE
}
