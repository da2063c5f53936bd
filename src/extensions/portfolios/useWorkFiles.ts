import { onScopeDispose, reactive, ref } from 'vue'
import { createPortfolioDirectUpload } from '@/composables/useDirectUpload'
import { apiClient } from '@/core/apiClient'
import { checkChosenFile } from '@/utils/chosenFile'
import { fileMark } from '@/utils/fileMark'
import { createRequestId } from '@/utils/requestIdentity'
import { MOST_ASSETS, photoProblem, validatePortfolioFile, type PortfolioOptions } from './records'

export interface WorkFile {
  id: string
  file: File
  /** Keeps what has arrived of it. */
  uploads: ReturnType<typeof createPortfolioDirectUpload>
  uploadId?: string
}
type WorkPhase = 'preparing' | 'upload' | 'copy' | 'saving' | 'reload'

/** Files that go up when the work is saved, one after another. What has arrived isn't sent again. */
export function useWorkFiles() {
  const files = ref<WorkFile[]>([])
  const phase = ref<WorkPhase>()
  const progress = ref(0)
  /** Of the file being handled. */
  const name = ref('')
  /** Why some of the chosen ones weren't taken: each by its name. */
  const refusals = ref<string[]>([])
  let running: AbortController | undefined
  onScopeDispose(() => running?.abort())

  return {
    files,
    phase,
    progress,
    name,
    refusals,
    choose,
    upload,
    forgetUploads,
    begin,
    end,
    stop: () => running?.abort(),
    isStopped: () => !!running?.signal.aborted,
  }

  function choose(chosen: File[], options: PortfolioOptions, room: () => number) {
    refusals.value = []
    for (const file of chosen) {
      const problem =
        (options.image_upload_enabled && photoProblem(file)) ||
        (room() > 0 ? validatePortfolioFile(file, options) : '')
      if (problem) refusals.value.push(`${file.name}: ${problem}`)
      else if (room() <= 0) {
        refusals.value.push(`자료는 최대 ${MOST_ASSETS}개까지 추가할 수 있습니다.`)
        return
      } else if (!files.value.some((known) => fileMark(known.file) === fileMark(file)))
        files.value.push(
          reactive({
            id: createRequestId(),
            file,
            uploads: createPortfolioDirectUpload(apiClient),
          }) as WorkFile,
        )
    }
  }

  function begin(at: WorkPhase, handled = '') {
    phase.value = at
    name.value = handled
    progress.value = 0
    return (running = new AbortController()).signal
  }
  function end() {
    phase.value = undefined
    running = undefined
  }

  async function upload(target: { centerCode: string; memberId: number | string; workId: string }) {
    const signal = begin('preparing')
    for (const one of files.value) {
      if (one.uploadId) continue
      if (await isReplaced(one.file)) {
        files.value = files.value.filter((kept) => kept !== one)
        continue
      }
      name.value = one.file.name
      progress.value = 0
      one.uploadId = await one.uploads.upload({
        ...target,
        file: one.file,
        signal,
        onPhase: (next) => (phase.value = next),
        onProgress: (percent) => (progress.value = percent),
      })
    }
    phase.value = 'saving'
    name.value = ''
  }

  /** Changed on the disk, and chosen once more since: only the later one can still be sent. */
  async function isReplaced(file: File) {
    const last = files.value.findLast((one) => one.file.name === file.name)
    if (last?.file === file) return false
    return checkChosenFile(file).then(
      () => false,
      () => true,
    )
  }

  /** The server has them no longer. */
  function forgetUploads() {
    for (const one of files.value) {
      one.uploads.clear()
      one.uploadId = undefined
    }
  }
}
