import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { readMemoAttachmentOptions, type MemoAttachmentOptions, type MemoTarget } from '@/api/memos'

const UNKNOWN: MemoAttachmentOptions = {
  enabled: false,
  reason: '',
  allowed_extensions: [],
  max_bytes: 52_428_800,
}

/** Whether and which files the centre lets people attach to memos. */
export function useMemoAttachments(target: MemoTarget) {
  const options = shallowRef(UNKNOWN)
  const loading = ref(false)
  const hasFailed = ref(false)
  const controller = new AbortController()
  onScopeDispose(() => controller.abort())

  const canAttach = computed(() => options.value.enabled && !loading.value)
  /** What the file field says while it is empty. */
  const placeholder = computed(() => {
    if (loading.value) return '연동 상태 확인 중'
    if (hasFailed.value) return '연동 상태 확인 필요'
    if (options.value.enabled) return '파일 선택'
    return options.value.is_drive_linked ? '저장 폴더 확인 필요' : '구글 드라이브 연동 후 사용 가능'
  })
  const note = computed(() => {
    const { enabled, reason, image_upload_enabled } = options.value
    if (!loading.value && reason) return reason
    if (image_upload_enabled)
      return '사진은 최대 10MB까지 첨부할 수 있습니다. 다른 파일은 구글 드라이브 연동이 필요합니다.'
    return enabled ? '기관에 연동된 구글 드라이브에 저장됩니다.' : ''
  })
  void load()
  return { options, loading, hasFailed, canAttach, placeholder, note, load }

  async function load() {
    if (loading.value) return
    loading.value = true
    hasFailed.value = false
    options.value = { ...options.value, enabled: false }
    try {
      options.value = { ...UNKNOWN, ...(await readMemoAttachmentOptions(target, controller.signal)) }
    } catch {
      if (controller.signal.aborted) return
      hasFailed.value = true
      const reason = '첨부 설정을 확인하지 못했습니다. 텍스트 메모는 저장할 수 있습니다.'
      options.value = { ...options.value, reason }
    } finally {
      loading.value = false
    }
  }
}
