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
  /** Uploads the file, and remembers the finished parts. */
  uploads: ReturnType<typeof createPortfolioDirectUpload>
  uploadId?: string
}
type WorkPhase = 'preparing' | 'upload' | 'copy' | 'saving' | 'reload'

/** Files that are uploaded one after another when the work is saved. Finished uploads aren't repeated. */
export function useWorkFiles() {
  const files = ref<WorkFile[]>([])
  const phase = ref<WorkPhase>()
  const progress = ref(0)
  /** Name of the file in progress. */
  const name = ref('')
  /** Reasons why chosen files were refused, each with the file's name. */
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

  /** Whether the file has changed on the disk and was chosen again. Only the newer one can still be uploaded. */
  async function isReplaced(file: File) {
    const last = files.value.findLast((one) => one.file.name === file.name)
    if (last?.file === file) return false
    return checkChosenFile(file).then(
      () => false,
      () => true,
    )
  }

  /** Forgets finished uploads that the server has deleted. */
  function forgetUploads() {
    for (const one of files.value) {
      one.uploads.clear()
      one.uploadId = undefined
    }
  }
}
