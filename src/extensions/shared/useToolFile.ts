import type { Ref } from 'vue'
import { useWrite } from '@/composables/useWrite'
import { logFailure } from '@/core/errors'
import { saveExtensionFile } from './extensionClient'

const FAILED = '파일을 만들지 못했습니다. 다시 시도해 주세요.'

type FileUse = (file: Blob, name: string) => unknown

/**
 * Downloads files that the server creates, one at a time. `owner` identifies the record they belong to: a
 * file that arrives after it changes is dropped. `gate` is the busy flag of a form in which nothing else may
 * run meanwhile.
 */
export function useToolFile(owner?: () => unknown, failure = FAILED, gate?: Ref<boolean>) {
  const { busy, error, problem, run, reset } = useWrite(failure, { uncertain: false, owner, busy: gate })
  return {
    busy,
    error,
    problem,
    reset,
    /** Creates the file and saves it. Pass `use` to do something else with it, such as showing it. */
    save: (make: () => Promise<Blob>, name: string, use: FileUse = saveExtensionFile) =>
      run(make, (file) => keep(use, file, name)),
  }

  /** Saving may fail on a phone without free space or permission. */
  async function keep(use: FileUse, file: Blob, name: string) {
    try {
      await use(file, name)
    } catch (cause) {
      logFailure(failure, cause)
      error.value = failure
    }
  }
}
