import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { usePreviewedWrite } from '@/composables/usePreviewedWrite'
import { readRefusal } from '@/core/refusal'
import { todayInSeoul } from '@/utils/dates'
import { createLatestReads } from '@/utils/latestReads'
import { listOf } from '@/utils/listOf'
import type { PersonSearchResult } from '@/utils/personSearch'
import { createIdempotentWrite, UNSETTLED } from '@/composables/idempotentWrite'
import { useToolFile } from '../shared/useToolFile'
import { attestationsApi as api } from './api'
import {
  normalizeAttestationRequest,
  validateAttestationRequest,
  type AttestationProblems,
} from './attestationRequest'
import {
  ATTESTATION_KINDS,
  attestationKindLabel,
  canIssueAttestationKind,
  sameAttestationScope,
  type AttestationKind,
  type AttestationPermissions,
  type AttestationRecord,
} from './records'
import { useOriginalPdf } from './useOriginalPdf'

const FAILED = '요청을 처리하지 못했습니다. 다시 시도해 주세요.'
const NOT_FOUND = '연결된 대상을 찾을 수 없습니다. 이름으로 다시 검색해 주세요.'
const NOT_ALLOWED = '이 증명서를 발급할 권한이 없습니다. 다른 종류와 대상을 선택해 주세요.'

export interface AttestationIssueContext {
  code: string
  permissions: AttestationPermissions
  /** Latest date that can be chosen. */
  serverToday: string
  /** Kind and person preselected by the link that opened the form. */
  launch: { kind: string; person: string }
}

/**
 * Logic of the issue form, from choosing a person to the issued certificate. The server issues exactly what
 * the preview showed, and only once.
 */
export function useAttestationIssue(context: AttestationIssueContext) {
  const { code } = context
  const person = shallowRef<PersonSearchResult>()
  const form = reactive({
    kind: '' as AttestationKind | '',
    person_id: computed(() => String(person.value?.id ?? '')),
    purpose: '',
    reference_date: context.serverToday,
    period_start: `${context.serverToday.slice(0, 4)}-01-01`,
    period_end: context.serverToday,
    selected_detail_ids: [] as string[],
  })
  const kinds = computed(() =>
    ATTESTATION_KINDS.filter(({ value }) => canIssueAttestationKind(context.permissions, value)),
  )
  const problems = ref<AttestationProblems>({})
  const requestText = computed(() => JSON.stringify(normalizeAttestationRequest(form)))

  const isLookingUp = ref(false)
  const launchError = ref('')
  const lookups = createLatestReads()
  onScopeDispose(lookups.dispose)
  const baseline = ref('')
  const launches = ref(0)

  /** Person and period of the loaded payments. */
  const asked = shallowRef<{ person_id: string; period_start: string; period_end: string }>()
  const lines = useLoad({
    key: () => asked.value && Object.values(asked.value),
    read: (_key, signal) => api.payments(code, asked.value!, signal),
    failure: FAILED,
    showsServerReason: true,
  })
  watch(
    [() => form.kind, () => form.person_id, () => form.period_start, () => form.period_end],
    () => (asked.value = undefined),
    { flush: 'sync' },
  )
  watch(
    lines.data,
    (answer) => (form.selected_detail_ids = (answer?.rows ?? []).map(({ id }) => String(id))),
    { flush: 'sync' },
  )

  const isOpen = ref(false)
  const isConfirmed = ref(false)
  const issued = shallowRef<AttestationRecord>()
  const warnings = ref<string[]>([])
  /**
   * After a request without a response the form stays locked until the result is known: changing the request
   * could issue a second certificate.
   */
  const issuing = createIdempotentWrite(
    (body: Omit<Parameters<typeof api.issue>[1], 'request_id'>, request_id) =>
      api.issue(code, { ...body, request_id }),
  )
  const write = usePreviewedWrite({
    payload: () => ({ request: normalizeAttestationRequest(form), of: launches.value }),
    async ask({ request }) {
      const shown = await api.preview(code, request)
      warnings.value = shown.warnings ?? []
      return { ...shown, token: shown.preview_token }
    },
    confirm: ({ request }, preview_token) =>
      issuing.attempt(() => ({
        preview_token,
        ...(request.kind === 'tuition' && { tuition_confirmed: true as const }),
      })),
    failure: FAILED,
  })
  const { preview } = write
  /** Why the previewed certificate can't be issued any more. */
  const outdatedBecause = ref('')
  const previewFile = useToolFile(() => preview.value?.token)
  /** The server refused to print the preview because its data has changed, or too much time has passed. */
  const isStale = computed(() => ['conflict', 'expired'].includes(previewFile.problem.value ?? ''))
  const original = useOriginalPdf(code, issued)
  watch([requestText, launches], discard, { flush: 'sync' })

  const isWorking = computed(() => write.busy.value || previewFile.busy.value || original.busy.value)
  watch([() => context.launch.kind, () => context.launch.person], launch)
  watch(
    () => context.permissions,
    (permissions) => canIssueAttestationKind(permissions, form.kind) || void launch(),
  )
  void launch()

  return {
    form,
    kinds,
    person,
    problems,
    launchError,
    isLookingUp,
    lines,
    preview,
    warnings,
    issued,
    isOpen,
    isConfirmed,
    isStale,
    isWorking,
    isWriting: write.busy,
    isUnsettled: issuing.isUnsettled,
    isSaving: computed(() => previewFile.busy.value || original.busy.value),
    isDirty: computed(() => !issued.value && requestText.value !== baseline.value),
    formError: computed(() => {
      if (issuing.isUnsettled.value) return isOpen.value ? '' : UNSETTLED
      return outdatedBecause.value || lines.error.value || (isOpen.value ? '' : write.error.value)
    }),
    dialogError: computed(() => write.error.value || previewFile.error.value || original.error.value),
    chooseKind,
    choosePerson,
    loadLines,
    check,
    checkAnew,
    issue,
    savePreview,
    saveOriginal: original.save,
  }

  async function launch() {
    const { kind, person: id } = context.launch
    launches.value++
    launchError.value = ''
    const isAllowed = kinds.value.some(({ value }) => value === kind)
    chooseKind((isAllowed ? kind : (kinds.value[0]?.value ?? '')) as AttestationKind | '')
    choosePerson()
    baseline.value = requestText.value
    if (!id) return
    if (kind && !isAllowed) return void (launchError.value = NOT_ALLOWED)
    const signal = lookups.start()
    isLookingUp.value = true
    try {
      const found = listOf<PersonSearchResult>(await api.people(code, { kind: form.kind, id }, signal))
      if (signal.aborted) return
      const row = found.find((one) => String(one.id) === id)
      if (!row) return void (launchError.value = NOT_FOUND)
      person.value = row
      baseline.value = requestText.value
    } catch (cause) {
      const { text } = await readRefusal(cause, NOT_FOUND)
      if (!signal.aborted) launchError.value = text
    } finally {
      if (!signal.aborted) isLookingUp.value = false
    }
  }

  /** Keeps the chosen person if the new kind is for the same group, members or employees. */
  function chooseKind(kind: AttestationKind | '') {
    if (sameAttestationScope(form.kind, kind)) endLookup()
    else choosePerson()
    form.kind = kind
    problems.value = {}
    outdatedBecause.value = ''
  }

  function choosePerson(row?: PersonSearchResult | null) {
    endLookup()
    person.value = row ?? undefined
  }

  function endLookup() {
    lookups.cancelAll()
    isLookingUp.value = false
  }

  async function loadLines() {
    if (form.kind !== 'tuition' || !canIssueAttestationKind(context.permissions, form.kind)) return
    const { person_id, period } = validateAttestationRequest(form, false)
    problems.value = { ...(person_id && { person_id }), ...(period && { period }) }
    if (person_id || period) return
    outdatedBecause.value = ''
    const { period_start, period_end } = form
    const before = asked.value
    asked.value = { person_id: form.person_id, period_start, period_end }
    if (before) await lines.reload()
  }

  /** Loads the preview and opens the dialog. Invalid input shows errors instead. */
  async function check() {
    if (write.busy.value || isLookingUp.value || !canIssueAttestationKind(context.permissions, form.kind))
      return
    // Use today's date, since the page may have been open since yesterday.
    if (form.kind !== 'tuition' && !issuing.isUnsettled.value) form.reference_date = todayInSeoul()
    if (issued.value || preview.value) return void (isOpen.value = true)
    problems.value = validateAttestationRequest(form)
    if (Object.keys(problems.value).length) return
    outdatedBecause.value = ''
    isOpen.value = await write.ask()
  }

  function checkAnew() {
    if (isWorking.value) return
    discard()
    return check()
  }

  function discard() {
    isOpen.value = isConfirmed.value = false
    preview.value = issued.value = undefined
    issuing.forget()
    original.reset()
    previewFile.reset()
  }

  async function issue() {
    const isReady = isOpen.value && !isStale.value && !issued.value && !!preview.value
    if (!isReady || (form.kind === 'tuition' && !isConfirmed.value)) return
    const isDone = await write.confirm((record) => void (issued.value = record))
    if (isDone || preview.value) return
    const reason = write.error.value
    discard()
    outdatedBecause.value = `${reason} 내용을 다시 확인해 주세요.`
  }

  async function savePreview() {
    if (!preview.value || isStale.value) return
    const { token } = preview.value
    await previewFile.save(
      () => api.previewPdf(code, token),
      `${attestationKindLabel(form.kind)}_미리보기.pdf`,
    )
  }
}
