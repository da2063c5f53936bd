/*
 * Sends an assignment submission and turns failures into messages for the user. Each attempt first
 * reads what is stored now and asks before unknown content is replaced; then a text goes out in
 * one request, while a file is prepared, uploaded and completed. The attempts share the prepared
 * id, the unfinished uploads and the list of sent contents, so a retry can continue where the last
 * one stopped. `reset` drops all of that, `abandon` only cancels the running attempt.
 */
import { nextTick, onScopeDispose, ref } from 'vue'
import { completeUpload, prepareSubmission, submitText, type SubmissionTarget } from '@/api/assignments'
import { uploadStopped } from '@/api/driveUpload'
import { createAssignmentDirectUpload } from '@/composables/useDirectUpload'
import { useWrite } from '@/composables/useWrite'
import { apiClient } from '@/core/apiClient'
import { failureKind, isCancelled, isExpired, statusOf, cancelUnless } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { readIfPossible } from '@/core/readIfPossible'
import { readRefusal } from '@/core/refusal'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { isKnown, readHandedIn, type HandedIn } from './handedIn'
import { MOST_MEGABYTES } from './submissionFile'

/** The state of the file; "idle" without one. */
type SubmissionPhase = 'idle' | 'preparing' | 'upload' | 'processing' | 'done'

/**
 * Names the work in error messages. Phases without an entry are reported as "제출", and only in
 * those can a failure leave it open whether the submission arrived.
 */
const WORK: Partial<Record<SubmissionPhase, string>> = { preparing: '제출 준비', upload: '업로드' }
const UNCERTAIN = '이미 제출되었을 수 있으니 목록에서 확인해 주세요.'
const UNCHECKED = {
  title: '그래도 제출할까요?',
  message: '앞서 제출한 내용이 있는지 확인하지 못했습니다. 있다면 새 내용으로 바뀝니다. 그래도 진행할까요?',
  confirmText: '그래도 제출',
  type: 'warning',
} as const
const LONGEST_TEXT = 300
const UNCERTAIN_TIMEOUT = 10_000

/** Submits a text, a file or both. Files uploaded by a failed attempt are kept for the next one. */
export function useAssignmentSubmit() {
  const notify = useNotifications()
  const ask = useAsk()
  const uploads = createAssignmentDirectUpload(apiClient)
  const succeeded = ref(false)
  const phase = ref<SubmissionPhase>('idle')
  const progress = ref(0)
  // Belongs to the newest attempt. `stop` aborts it in place, while `abandon` also replaces it;
  // later code compares the two to tell a stopped attempt from one that nobody waits for.
  let attempt = new AbortController()
  /** The id of a new submission, kept for retries: under another id an uploaded file would be sent again. */
  let prepared: { target: string; id: string | number } | undefined
  /** The submissions sent by this dialog, including requests without a response. */
  let sent: HandedIn[] = []
  /**
   * Id of the last failure's notice. It is removed before the next attempt, whose success it would
   * contradict.
   */
  let told: string | number = ''
  const { busy: running, run } = useWrite('', {
    owner: () => attempt,
    tell: (text) => {
      told = notify.error(text, text.endsWith(UNCERTAIN) ? { timeout: UNCERTAIN_TIMEOUT } : {})
    },
  })
  onScopeDispose(abandon)
  return { running, succeeded, phase, progress, submit, stop: () => attempt.abort(), abandon, reset }

  /** `known` is the earlier submission on screen, which this one replaces. */
  async function submit(
    target: SubmissionTarget,
    comment: string | null,
    file: File | null,
    { known, isStaffView }: { known: HandedIn; isStaffView: boolean },
  ) {
    const current = (attempt = new AbortController())
    notify.dismiss(told)
    async function send() {
      // `undefined` means that the check failed and `null` that nothing is stored. Only the first
      // needs the general question; found content leads to a question if it is neither on screen
      // nor sent from here.
      const present = await readIfPossible((signal) => readHandedIn(target, isStaffView, signal))
      current.signal.throwIfAborted()
      if (present === undefined) cancelUnless(await ask(UNCHECKED))
      if (present && !isKnown(present, [known, ...sent])) cancelUnless(await mayReplace(present))
      // Recorded before the request, because a request without a response may still have been
      // stored. The retry then recognizes its own content and doesn't ask. Without a new file, the
      // earlier file name is expected to remain.
      sent.push({ text: comment ?? '', file: file?.name ?? known.file })
      return file ? sendFile(target, comment, file, current.signal) : submitText(target, comment)
    }
    // `explain` always throws, so the second function runs only after a success.
    await run(
      () => send().catch((cause) => explain(cause, current)),
      async () => {
        succeeded.value = true
        if (file) await showDone()
      },
    )
    // An attempt that was replaced in the meantime must not clear the phase of its successor.
    if (attempt === current) phase.value = 'idle'
  }

  /** Asks before a submission made meanwhile is replaced, for example by the child's guardian. */
  function mayReplace({ text, file, time }: HandedIn) {
    // A text of 320 characters is cut to its first 300 and an ellipsis, so that the question stays
    // readable.
    const shown = text.length > LONGEST_TEXT ? `${text.slice(0, LONGEST_TEXT)}…` : text
    const content = [shown, file && `파일: ${file}`].filter(Boolean).join('\n')
    return ask({
      title: '이미 제출한 내용이 있습니다.',
      message: `${time ? `${time}에 ` : ''}제출한 내용입니다. 지금 제출하면 새 내용으로 바뀝니다.\n\n${content}`,
      confirmText: '바꿔서 제출',
      type: 'warning',
    })
  }

  // The comment travels with the completion request, so text and file take effect together after
  // the upload.
  async function sendFile(target: SubmissionTarget, comment: string | null, file: File, signal: AbortSignal) {
    phase.value = 'preparing'
    progress.value = 0
    const uploadId = await uploads.upload({
      file,
      centerCode: target.centerCode,
      submissionId: await prepareOnce(target, signal),
      signal,
      onProgress: (percent) => (progress.value = percent),
      onPhase: (next) => (phase.value = next),
    })
    phase.value = 'processing'
    await completeUpload(target.centerCode, uploadId, comment, signal)
  }

  async function prepareOnce(to: SubmissionTarget, signal: AbortSignal) {
    const target = JSON.stringify(to)
    // Targets are compared by content, since callers may pass a new object each time. Another
    // member or assignment gets a new id; a failed request stores nothing, so the next attempt
    // asks again.
    if (prepared?.target !== target) prepared = { target, id: await prepareSubmission(to, signal) }
    return prepared.id
  }

  function showDone() {
    phase.value = 'done'
    // Lets the page show the finished state before the phase returns to "idle".
    return nextTick()
  }

  async function explain(cause: unknown, current: AbortController): Promise<never> {
    // Cancelled without an abort means that the user declined a question, which is passed on
    // unchanged and needs no explanation.
    if (isCancelled(cause) && !current.signal.aborted) throw cause
    // An expired upload can't be continued, so the next attempt starts with a new submission id
    // and a new upload.
    if (isExpired(cause)) forgetUpload()
    if (current.signal.aborted) {
      // Only the stop button leaves the attempt current. After `abandon` the dialog is no longer
      // interested, so no notice appears.
      if (attempt === current) notify.info(uploadStopped().message)
      throw uploadStopped()
    }
    const isUncertain = !WORK[phase.value] && failureKind(cause) === 'uncertain'
    const reason = await reasonOf(cause, WORK[phase.value] ?? '제출')
    throw new ClientError(isUncertain ? `${reason} ${UNCERTAIN}` : reason)
  }

  /** Cancels the running submission when the dialog no longer needs it. */
  function abandon() {
    attempt.abort()
    attempt = new AbortController()
  }

  function forgetUpload() {
    uploads.clear()
    prepared = undefined
  }

  function reset() {
    abandon()
    forgetUpload()
    sent = []
    succeeded.value = false
    phase.value = 'idle'
  }
}

/**
 * The order matters: a message already written for the user comes first, then the size limit, then
 * the server's own text. Only without these does the status decide, and a missing status counts as
 * a network failure.
 */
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
