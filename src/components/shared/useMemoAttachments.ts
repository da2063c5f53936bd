import { computed } from 'vue'
import { readMemoAttachmentOptions, type MemoAttachmentOptions, type MemoTarget } from '@/api/memos'
import { useLoad } from '@/composables/useLoad'

const UNKNOWN: MemoAttachmentOptions = {
  enabled: false,
  reason: '',
  allowed_extensions: [],
  max_bytes: 52_428_800,
}
const FAILURE = '첨부 설정을 확인하지 못했습니다. 텍스트 메모는 저장할 수 있습니다.'

/** Loads whether files can be attached to memos, and which types. */
export function useMemoAttachments(target: MemoTarget) {
  const { data, loading, error, reload } = useLoad({
    key: target.type,
    read: (_type, signal) => readMemoAttachmentOptions(target, signal),
    failure: FAILURE,
  })
  const options = computed(() => ({ ...UNKNOWN, ...data.value }))
  const canAttach = computed(() => options.value.enabled && !loading.value && !error.value)
  /** Text of the empty file field. */
  const placeholder = computed(() => {
    if (loading.value) return '연동 상태 확인 중'
    if (error.value) return '연동 상태 확인 필요'
    if (options.value.enabled) return '파일 선택'
    return options.value.is_drive_linked ? '저장 폴더 확인 필요' : '구글 드라이브 연동 후 사용 가능'
  })
  const note = computed(() => {
    const { enabled, reason, image_upload_enabled } = options.value
    if (error.value || (!loading.value && reason)) return error.value || reason
    if (image_upload_enabled)
      return '사진은 최대 10MB까지 첨부할 수 있습니다. 다른 파일은 구글 드라이브 연동이 필요합니다.'
    return enabled ? '기관에 연동된 구글 드라이브에 저장됩니다.' : ''
  })
  return { options, loading, error, canAttach, placeholder, note, reload }
}
