import { computed, ref, type Ref } from 'vue'
import { logFailure } from '@/core/errors'
import { saveExtensionFile } from '../shared/extensionClient'
import { useToolFile } from '../shared/useToolFile'
import { attestationsApi as api } from './api'
import { attestationPdfFile, type AttestationRecord } from './records'

const VOIDED = '이 증명서는 취소되었습니다. 취소 전 원본으로 내려받습니다.'

/**
 * Downloads the original of an issued certificate. If it has been voided since the page was loaded, the
 * record is updated with the reason. `reasons` are the texts shown while that reason is loading or after it
 * couldn't be loaded.
 */
export function useOriginalPdf(
  code: string,
  record: Ref<AttestationRecord | undefined>,
  reasons = { reading: '', failed: '' },
) {
  const { busy, error, reset, save: saveFile } = useToolFile(() => record.value?.id)
  const notice = ref('')
  return {
    busy,
    error: computed(() => error.value || notice.value),
    save,
    reset() {
      reset()
      notice.value = ''
    },
  }

  async function save() {
    const shown = record.value
    if (!shown || busy.value) return
    notice.value = ''
    let name = ''
    await saveFile(
      async () => {
        const { file, status } = await api.pdf(code, shown.id)
        const { voided, filename } = attestationPdfFile(shown, status)
        name = filename
        if (voided && shown.status === 'issued') void tellVoided(shown)
        return file
      },
      '',
      (file) => saveExtensionFile(file, name),
    )
  }

  async function tellVoided(shown: AttestationRecord) {
    const put = (known: AttestationRecord) => record.value?.id === shown.id && (record.value = known)
    if (!put({ ...shown, status: 'voided', void_reason: reasons.reading })) return
    notice.value = VOIDED
    try {
      put(await api.detail(code, shown.id))
    } catch (cause) {
      logFailure('void reason', cause)
      put({ ...shown, status: 'voided', void_reason: reasons.failed })
    }
  }
}
