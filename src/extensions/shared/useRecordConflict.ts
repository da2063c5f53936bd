import { proxyRefs, ref, watch } from 'vue'
import { useWrite } from '@/composables/useWrite'

const FAILED = '최신 정보를 불러오지 못했습니다. 다시 시도해 주세요.'

export type RecordConflict = ReturnType<typeof useRecordConflict<unknown>>

/**
 * For a form whose save was refused because the record has changed elsewhere: reads it anew, and lets the form lay its edits
 * over it (`mergeRecord`). Until then every save would be refused. Show it with `RecordConflictAlert`.
 */
export function useRecordConflict<Latest>(
  { busy, problem, error, reset }: Pick<ReturnType<typeof useWrite>, 'busy' | 'problem' | 'error' | 'reset'>,
  options: {
    read: () => Promise<Latest>
    /** Makes the latest record the form's own; the edits stay edits. */
    take: (latest: Latest) => unknown
  },
) {
  /** "merged": the latest record is in the form, and waits to be looked through. */
  const state = ref<'none' | 'open' | 'merged'>('none')
  watch(problem, (kind) => kind === 'conflict' && (state.value = 'open'), { flush: 'sync' })
  const reading = useWrite(FAILED, { busy, uncertain: FAILED, tell: (text) => (error.value = text) })
  return proxyRefs({ state, busy, resolve })

  async function resolve() {
    await reading.run(options.read, async (latest) => {
      await options.take(latest)
      reset()
      state.value = 'merged'
    })
  }
}
