import { onScopeDispose, ref } from 'vue'
import { changeMemo, createMemo, listMemos, type Memo, type MemoTarget } from '@/api/memos'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { useCreateOnce } from '@/composables/useCreateOnce'
import { createMemoDirectUpload } from '@/composables/useDirectUpload'
import { apiClient } from '@/core/apiClient'
import { useWrite } from '@/composables/useWrite'
import { isExpired } from '@/core/errors'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { fileMark } from '@/utils/fileMark'
import { isSavedAs } from '@/utils/isSavedAs'

type MemoSavePhase = 'idle' | 'preparing' | 'upload' | 'processing'
interface MemoInput {
  text: string
  /** A new file, which replaces the present one. */
  file: File | null
  isFileRemoved: boolean
}
const FAILURE = '메모를 저장하지 못했습니다. 메모 목록에서 반영 여부를 확인해 주세요.'

/**
 * Saves a memo, its file first. An interrupted upload resumes with the next attempt while the editor is open. `show`
 * closes the editor if an earlier attempt has already created the memo.
 */
export function useMemoSave(
  target: MemoTarget,
  memo: Memo | undefined,
  { repeat, show }: { repeat: () => void; show: (isComplete: boolean) => void },
) {
  const notify = useNotifications()
  const uploads = createMemoDirectUpload(apiClient)
  const ask = useAsk()
  const {
    busy: saving,
    run,
    problem,
  } = useWrite(FAILURE, {
    uncertain: FAILURE,
    tell: (text, kind) => (memo && kind === 'conflict') || notify.error(text),
  })
  const phase = ref<MemoSavePhase>('idle')
  const progress = ref(0)
  let running = new AbortController()
  let isGone = false
  let input: MemoInput = { text: '', file: null, isFileRemoved: false }
  let revision = memo?.revision
  /** Identifies the file that an earlier request has attached, so that it isn't uploaded again. */
  let attached = ''
  const { create } = useCreateOnce({
    find: () => listMemos(target, running.signal),
    valuesOf: (found, { mark }: ReturnType<typeof sentOf>) => ({ ...storedOf(found), mark }),
    show: (_memo, isComplete) => show(isComplete),
    repeat,
  })
  const changes = createSavesInOrder<ReturnType<typeof sentOf> & { revision?: number }, Memo>({
    async send({ content, mark, revision: expected_revision }) {
      const attachment = mark && mark === attached ? {} : await attachmentOf(input)
      const values = { content, expected_revision, ...attachment }
      return changeMemo(target, memo!.id, values, running.signal)
    },
    read: readStored,
    isHeld: (stored, { content, file }) => isSavedAs(storedOf(stored), { content, file }),
    follow(stored, { mark }) {
      revision = stored.revision
      attached = mark
    },
  })
  onScopeDispose(() => {
    isGone = true
    running.abort()
  })
  return { saving, phase, progress, save, stop: () => running.abort() }

  /** Returns whether the memo was saved. `saved` receives the stored memo after a change, nothing after a creation. */
  async function save(given: MemoInput, saved: (stored?: Memo) => void): Promise<boolean> {
    if (saving.value) return false
    input = { ...given }
    running = new AbortController()
    progress.value = 0
    const isSaved = await run(
      () => (memo ? changes.save(() => ({ ...sentOf(input, memo), revision })) : add()).catch(takeFailure),
      (stored) => {
        notify.success(memo ? '수정 완료' : '등록 완료')
        saved(memo && (stored as Memo))
      },
    )
    phase.value = 'idle'
    const isOutdated = memo && problem.value === 'conflict'
    return isSaved || (!!isOutdated && (await mayReplace()) && save(given, saved))
  }

  async function readStored() {
    return (await listMemos(target, running.signal)).find(({ id }) => id === memo!.id)
  }

  /** Shows a colleague's newer text and asks whether to replace it. */
  async function mayReplace() {
    const stored = await readStored().catch(() => undefined)
    if (isGone) return false
    if (!stored) return (void notify.error(FAILURE), false)
    revision = stored.revision
    return ask({
      title: '그사이 메모가 변경되었습니다.',
      message: `${stored.content}\n\n내가 쓴 내용으로 바꿀까요?`,
      confirmText: '내 내용으로 바꾸기',
      cancelText: '더 고치기',
      type: 'warning',
    })
  }

  function add() {
    const sent = sentOf(input)
    return create(
      sent,
      (attachment) => createMemo(target, { content: sent.content, ...attachment }, running.signal),
      () => attachmentOf(input),
    )
  }

  function takeFailure(cause: unknown): never {
    if (running.signal.aborted && !isGone)
      notify.info('업로드를 중지했습니다. 저장을 누르면 이어서 올립니다.')
    if (isExpired(cause)) uploads.clear()
    throw cause
  }

  async function attachmentOf({ file, isFileRemoved }: MemoInput): Promise<object> {
    if (!file) return isFileRemoved ? { remove_file: true } : {}
    const { type, id, center } = target
    const file_upload_id = await uploads.upload({
      file,
      centerCode: center,
      kind: type,
      targetId: id,
      memoId: memo?.id ?? null,
      revision,
      signal: running.signal,
      onProgress: (percent) => (progress.value = percent),
      onPhase: (next) => (phase.value = next),
    })
    phase.value = 'processing'
    return { file_upload_id }
  }
}

/** The values to save. `mark` distinguishes files with the same name. */
const sentOf = ({ text, file, isFileRemoved }: MemoInput, before?: Memo) => ({
  content: text.trim(),
  file: file || isFileRemoved ? nameOf(file?.name) : nameOf(before?.file_name),
  mark: fileMark(file),
})
const storedOf = ({ content, file_name }: Memo) => ({ content, file: nameOf(file_name) })
const nameOf = (name = '') => name.normalize()
