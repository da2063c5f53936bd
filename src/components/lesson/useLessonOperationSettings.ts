import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { lessonErrorMessage } from '@/api/lessonApplications'
import {
  readLessonOperations,
  type LessonKey,
  type LessonOperationChanges,
  type LessonOperationSettings,
} from '@/api/lessons'
import { isCancelled, isConflict } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { editedFields, mergeEdits } from '@/utils/edits'
import { createLatestReads } from '@/utils/latestReads'
import type { LessonOperationDraft } from './lessonOperations'

const LOAD_FAILED = '수업 운영 설정을 불러오지 못했습니다. 다시 시도해 주세요.'
const SAVE_FAILED = '수업 운영 설정을 저장하지 못했습니다. 다시 시도해 주세요.'
const OUTDATED = '최신 수업 운영 설정과 수정 권한을 확인해 주세요.'
const WRONG_HOURS = '변경·취소 마감은 0~8760시간 사이의 정수로 입력해 주세요.'
const MOST_HOURS = 8760
const USUAL_HOURS = 24

/**
 * Loads and edits a lesson's settings for reservations and make-up classes. The parent shows `draft` and sends the changes
 * that `buildPayload` returns. Without a lesson, loads the defaults for a new one.
 */
export function useLessonOperationSettings(center: () => string, lessonId: () => LessonKey | undefined) {
  const state = shallowRef<LessonOperationSettings | null>(null)
  const draft = reactive<LessonOperationDraft>(savedDraft(null))
  const loading = ref(false)
  const error = ref('')
  const conflict = ref(false)
  /** Fields of a save without a response that haven't been loaded since: their stored values are unknown. */
  const unsure = ref<(keyof LessonOperationDraft)[]>([])
  const dirty = computed(() => !!state.value && (isMakeupChanged() || isReservationChanged()))

  const reads = createLatestReads()
  /** Signal of the newest load. Results of older loads are ignored. */
  let current = reads.start()
  watch([center, lessonId], invalidate, { flush: 'sync' })
  onScopeDispose(reads.dispose)

  return {
    state,
    draft,
    loading,
    error,
    conflict,
    dirty,
    load,
    refresh,
    settle,
    reset,
    invalidate,
    buildPayload,
    markConflict,
  }

  async function load() {
    const signal = (current = reads.start())
    loading.value = true
    error.value = ''
    try {
      const answer = await readLessonOperations(center(), lessonId(), signal)
      if (signal.aborted) return null
      // Keep the user's changes and take all other fields from the server.
      const edits = { ...draft }
      const edited = [...unsure.value, ...editedFields(edits, savedDraft(state.value))]
      state.value = answer
      reset()
      Object.assign(draft, mergeEdits({ ...draft }, edits, edited))
      return answer
    } catch (cause) {
      const text = await lessonErrorMessage(cause, LOAD_FAILED)
      if (!signal.aborted && !isCancelled(cause)) {
        error.value = text
        conflict.value = !!state.value
      }
      return null
    } finally {
      if (!signal.aborted) loading.value = false
    }
  }

  /**
   * Loads the settings again after a save without a response, so that the next save sends only the remaining differences. If
   * loading fails, the next save sends these fields again, even if they were changed back.
   */
  async function refresh() {
    const sent = [...unsure.value, ...editedFields({ ...draft }, savedDraft(state.value))]
    if (await load()) return
    unsure.value = sent
    error.value = ''
    conflict.value = false
  }

  /** Call before a save: loads the settings again if the result of the last save is unknown. */
  async function settle() {
    if (unsure.value.length) await refresh()
  }

  function reset() {
    unsure.value = []
    Object.assign(draft, savedDraft(state.value))
    error.value = ''
    conflict.value = false
  }

  function invalidate() {
    current = reads.start()
    state.value = null
    loading.value = false
    reset()
  }

  /** Returns the changed settings only. Shows and throws an error if they can't be sent. */
  function buildPayload(): LessonOperationChanges {
    const saved = state.value
    if (!saved || !dirty.value) return {}
    if (!saved.can_manage || conflict.value) refuse(OUTDATED)
    const payload: LessonOperationChanges = {}
    if (isMakeupChanged()) payload.makeup = { enabled: draft.makeupEnabled, previous: saved.makeup.enabled }
    if (isReservationChanged()) {
      const text = String(draft.cancelHours ?? '').trim()
      const hours = Number(text)
      if (!text || !Number.isInteger(hours) || hours < 0 || hours > MOST_HOURS) refuse(WRONG_HOURS)
      const { revision } = saved.reservation
      payload.reservation = { enabled: draft.reservationEnabled, cancel_hours: hours, revision }
    }
    return payload
  }

  function markConflict(cause: unknown) {
    return tell(cause, current)
  }

  async function tell(cause: unknown, signal: AbortSignal) {
    const text = await lessonErrorMessage(cause, SAVE_FAILED)
    if (signal.aborted) return
    error.value = text
    conflict.value = isConflict(cause)
  }

  /** Shows a message and throws it, in the format of the server's errors. */
  function refuse(text: string): never {
    error.value = text
    throw Object.assign(new ClientError(text), { response: { status: 400, data: { detail: text } } })
  }

  function isMakeupChanged() {
    return (
      unsure.value.includes('makeupEnabled') || draft.makeupEnabled !== savedDraft(state.value).makeupEnabled
    )
  }
  function isReservationChanged() {
    const saved = savedDraft(state.value)
    return (
      unsure.value.some((field) => field !== 'makeupEnabled') ||
      draft.reservationEnabled !== saved.reservationEnabled ||
      String(draft.cancelHours ?? '') !== String(saved.cancelHours)
    )
  }
}

const savedDraft = (settings: LessonOperationSettings | null): LessonOperationDraft => ({
  makeupEnabled: settings?.makeup.enabled ?? false,
  reservationEnabled: settings?.reservation.enabled ?? false,
  cancelHours: settings?.reservation.cancel_hours ?? USUAL_HOURS,
})
