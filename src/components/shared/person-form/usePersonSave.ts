import { computed, onScopeDispose, reactive, ref } from 'vue'
import { isCardNumber } from '@/api/cardNumber'
import { createPhotoDirectUpload } from '@/composables/useDirectUpload'
import { useCreateOnce } from '@/composables/useCreateOnce'
import { useWrite } from '@/composables/useWrite'
import { apiClient } from '@/core/apiClient'
import {
  failureKind,
  isCancelled,
  isExpired,
  isTimeout,
  cancelUnless,
  UNCERTAIN_IN_LIST,
} from '@/core/errors'
import { readRefusal } from '@/core/refusal'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'
import { withParticle } from '@/utils/particles'
import { fileMark } from '@/utils/fileMark'
import type { PersonForm } from './usePersonForm'

export const SAVE_FAILED = '저장 중 문제가 발생했습니다.'
const TOO_SLOW = '사진 업로드 처리 시간이 길어져 요청이 종료되었습니다. 다시 시도해 주세요.'

/**
 * Returns an error for a new member or employee number that kiosks and attendance cards don't accept. It can't be changed later.
 */
export function checkNewNumber(field: string, label: string, number: string): Record<string, string> {
  return !number || isCardNumber(number)
    ? {}
    : { [field]: `${withParticle(label, '는')} 숫자 4~5자리로 입력해 주세요.` }
}

/** Photo fields of the request that saves the record. */
export interface SentPhoto {
  photo_upload_id?: string
  delete_photo?: '1'
}
type Key = string | number

interface PersonSaveOptions<Sent extends object, Found extends { id: Key }> {
  center: string
  kind: 'member' | 'staff'
  /** The edited record's key. */
  id?: string
  /** Screen labels of the server's fields. */
  labels: Record<string, string>
  /** Message for a registration that may have succeeded. */
  uncertain: () => string
  /** Returns the errors found before sending, by field. */
  check?: () => Record<string, string>
  send: (photo: SentPhoto, signal: AbortSignal) => Promise<Key | undefined>
  /** Values of the person being registered, compared with `storedValues`. */
  sentValues: () => Sent
  /** Returns a stored record's values, for comparison with `sentValues`. */
  storedValues: (found: Found) => Sent
  findNamesakes: (sent: Sent, signal: AbortSignal) => Promise<Found[] | undefined>
  /**
   * Asks before a save, for example if the person may be registered already. `told` contains the ids of people whom the user has
   * ruled out.
   */
  isMeant?: (sent: Sent, told: Set<Key>) => Promise<boolean>
  /** Leaves the form. Called again by the next click if that fails. */
  saved: (key: Key | undefined) => unknown
  /** Opens the record that an earlier request without a response has created. */
  show: (found: Found, isComplete: boolean) => void
  /** Returns `true` if the form shows the refusal itself. */
  takeRefusal?: (cause: unknown) => Promise<boolean>
}

export type PersonSave = ReturnType<typeof usePersonSave>

/** Saves the form of a member or an employee: the photo first, then the record. */
export function usePersonSave<Sent extends object, Found extends { id: Key }>(
  person: PersonForm,
  options: PersonSaveOptions<Sent, Found>,
) {
  const { center, kind, id, labels, saved } = options
  const upload = createPhotoDirectUpload(apiClient)
  const { busy, run } = useWrite(SAVE_FAILED)
  const error = ref('')
  const phase = ref<'idle' | 'preparing' | 'upload' | 'processing'>('idle')
  const percent = ref(0)
  const isOverlayOpen = ref(false)
  /** Stays `true` until the upload overlay has closed: the result is shown after that. */
  const isBusy = computed(() => busy.value || isOverlayOpen.value || phase.value !== 'idle')
  /** Never reset: further clicks only leave the form. */
  const isSaved = ref(false)
  let key: Key | undefined
  /** The record was sent, but the result is unknown. */
  let isUnclear = false
  const told = new Set<Key>()
  let found: Found[] | undefined
  const leaving = new AbortController()
  onScopeDispose(() => leaving.abort())
  const { create } = useCreateOnce<Sent & { photo: string }, Found>({
    find: async (sent) => (found = await options.findNamesakes(sent, leaving.signal)),
    // Take the photo from the request: it can't be compared with stored photos.
    valuesOf: (found, { photo }) => ({ ...options.storedValues(found), photo }),
    show: options.show,
    repeat() {
      for (const one of found ?? []) told.add(one.id)
      return submit()
    },
  })

  return reactive({
    busy,
    error,
    phase,
    percent,
    isOverlayOpen,
    isBusy,
    isSaved,
    submit,
    finish,
  })

  async function submit() {
    if (busy.value) return
    if (isSaved.value) return lead()
    error.value = ''
    person.errors = options.check?.() ?? {}
    person.hasTriedToSave = true
    if (person.nameError || person.isBirthIncomplete || Object.keys(person.errors).length) return
    person.dropDeletedTags()
    await run(save, () => {
      const hasOverlay = isOverlayOpen.value
      isOverlayOpen.value = false
      return isSaved.value && !hasOverlay && saved(key)
    })
  }

  async function lead() {
    await run(
      async () => key,
      () => saved(key),
    )
  }

  /** Call when the upload overlay has closed. */
  function finish() {
    phase.value = 'idle'
    if (isSaved.value) void lead()
  }

  async function save() {
    isUnclear = false
    try {
      key = id
        ? await send(await prepare())
        : await create({ ...options.sentValues(), photo: fileMark(person.photo) }, send, prepare)
      isSaved.value = true
    } catch (cause) {
      if (!isCancelled(cause)) error.value = await explain(cause)
    }
  }

  async function prepare() {
    cancelUnless((await options.isMeant?.(options.sentValues(), told)) !== false)
    return sendPhoto()
  }

  async function sendPhoto(): Promise<SentPhoto> {
    if (!person.photo) return person.isPhotoRemoved ? { delete_photo: '1' } : {}
    percent.value = 0
    isOverlayOpen.value = true
    const photo_upload_id = await upload.upload({
      file: person.photo,
      centerCode: center,
      kind,
      targetId: id ?? '',
      signal: leaving.signal,
      onProgress: (sent) => (percent.value = sent),
      onPhase: (current) => (phase.value = current),
    })
    phase.value = 'processing'
    return { photo_upload_id }
  }

  async function send(photo: SentPhoto) {
    try {
      return await options.send(photo, leaving.signal)
    } catch (cause) {
      if (isExpired(cause)) upload.clear()
      isUnclear = failureKind(cause) === 'uncertain'
      throw cause
    }
  }

  /** Shows a refusal at its fields and returns its text. */
  async function explain(cause: unknown) {
    person.restorePhoto()
    if (await options.takeRefusal?.(cause)) return ''
    const { text, fields } = await readRefusal(cause, SAVE_FAILED, labelsNow())
    person.errors = fields
    if (isUnclear && !(id && isTimeout(cause))) return id ? UNCERTAIN_IN_LIST : options.uncertain()
    if (isTimeout(cause)) return TOO_SLOW
    // Return no text if the name field shows the error.
    return Object.keys(fields).join() === 'name' ? '' : text
  }

  function labelsNow() {
    const entries = Object.entries(labels).map(([field, label]) => [field, applyCurrentMemberTitle(label)])
    return Object.fromEntries(entries)
  }
}
