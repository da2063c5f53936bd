import { nextTick, onScopeDispose, ref } from 'vue'
import { completeUpload, prepareSubmission, submitText, type SubmissionTarget } from '@/api/assignments'
import { uploadStopped } from '@/api/driveUpload'
import { createAssignmentDirectUpload } from '@/composables/useDirectUpload'
import { apiClient } from '@/core/apiClient'
import { failureKind, isCancelled, statusOf } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { readRefusal } from '@/core/refusal'
import { useNotifications } from '@/core/overlay/notifications'
import { MOST_MEGABYTES } from './submissionFile'

/** Where the file stands; "idle" without one. */
type SubmissionPhase = 'idle' | 'preparing' | 'upload' | 'processing' | 'done'

const WORK: Partial<Record<SubmissionPhase, string>> = { preparing: '제출 준비', upload: '업로드' }
const UNCERTAIN = '이미 제출되었을 수 있으니 목록에서 확인해 주세요.'
const UNCERTAIN_TIMEOUT = 10_000

/** Hands in a text, a file or both. What a failed attempt has uploaded is kept for the next one. */
export function useAssignmentSubmit() {
  const notify = useNotifications()
  const uploads = createAssignmentDirectUpload(apiClient)
  const running = ref(false)
  const succeeded = ref(false)
  const phase = ref<SubmissionPhase>('idle')
  const progress = ref(0)
  let attempt = new AbortController()
  onScopeDispose(abandon)
  return { running, succeeded, phase, progress, submit, stop: () => attempt.abort(), abandon, reset }

  async function submit(target: SubmissionTarget, comment: string | null, file: File | null) {
    const current = (attempt = new AbortController())
    running.value = true
    try {
      if (file) await sendFile(target, comment, file, current.signal)
      else await submitText(target, comment)
      if (attempt !== current) return
      succeeded.value = true
      if (file) await showDone()
    } catch (error) {
      if (attempt === current) await tell(current.signal.aborted ? uploadStopped() : error)
    }
    if (attempt !== current) return
    running.value = false
    phase.value = 'idle'
  }

  async function sendFile(target: SubmissionTarget, comment: string | null, file: File, signal: AbortSignal) {
    phase.value = 'preparing'
    progress.value = 0
    const uploadId = await uploads.upload({
      file,
      centerCode: target.centerCode,
      submissionId: await prepareSubmission(target, signal),
      signal,
      onProgress: (percent) => (progress.value = percent),
      onPhase: (next) => (phase.value = next),
    })
    phase.value = 'processing'
    await completeUpload(target.centerCode, uploadId, comment, signal)
  }

  function showDone() {
    phase.value = 'done'
    return nextTick()
  }

  async function tell(error: unknown) {
    if (statusOf(error) === 410) uploads.clear()
    const isUncertain = !WORK[phase.value] && failureKind(error) === 'uncertain'
    const reason = await reasonOf(error, WORK[phase.value] ?? '제출')
    if (isUncertain) notify.error(`${reason} ${UNCERTAIN}`, { timeout: UNCERTAIN_TIMEOUT })
    else if (isCancelled(error)) notify.info(reason)
    else notify.error(reason)
  }

  /** What is under way no longer concerns this dialog. */
  function abandon() {
    attempt.abort()
    attempt = new AbortController()
  }

  function reset() {
    abandon()
    uploads.clear()
    running.value = succeeded.value = false
    phase.value = 'idle'
  }
}

async function reasonOf(error: unknown, work: string) {
  if (error instanceof ClientError) return error.message
  const status = statusOf(error)
  if (status === 413) return `파일 용량이 커서 업로드할 수 없습니다. ${MOST_MEGABYTES}MB 이하로 올려 주세요.`
  const { text: said } = await readRefusal(error, '')
  if (said) return said
  if (!status) return `${work} 중 네트워크 오류가 발생했습니다. 인터넷 상태를 확인해 주세요.`
  return status < 500
    ? `${work} 작업을 완료하지 못했습니다. 입력 내용을 확인해 주세요.`
    : `${work} 중 서버 오류가 발생했습니다. 잠시 후 다시 시도해 주세요.`
}
