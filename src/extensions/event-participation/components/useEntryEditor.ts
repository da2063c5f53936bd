import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { useAsk } from '@/core/overlay/ask'
import { copyOf } from '@/utils/copyOf'
import { mergeLines, mergeRecord, type MergeRules } from '@/utils/mergeRecord'
import { withParticle } from '@/utils/particles'
import { sameValue } from '@/utils/sameValue'
import { formatWon } from '@/utils/won'
import { extensionErrorText } from '../../shared/extensionClient'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { createSettledWrite } from '@/composables/settledWrite'
import { useRecordConflict } from '@/composables/useRecordConflict'
import { eventParticipationApi as api } from '../api'
import { asTyped, entryChanges, entryFormOf, type EntryForm } from '../entryForm'
import { feeLineText } from '../events'
import type { EntryValues, EventEntry, EventFeeLine } from '../records'

export type EntryEditorState = ReturnType<typeof useEntryEditor>

/** Whether a person's documents are there, while it is edited. */
interface DocumentCheck {
  form_request_id: number | ''
  checked: boolean
  note: string
}
type FeeLineForm = Pick<EventFeeLine, 'kind' | 'date' | 'note'> & { amount: number | null }
type Checks = Record<number, DocumentCheck>
type Saved = Partial<EntryValues> & { revision: number; correction_reason: string }

const FAILED = '저장하지 못했습니다. 다시 시도해 주세요.'
/** The server may take refunds of active events only. */
export const REOPEN_FIRST = '행사가 끝나서 거절되면 ‘다시 열기’를 먼저 해 주세요.'
const NO_AMOUNT = '처리 금액을 1원 이상 입력해 주세요.'
/** Of documents. "저장" saves neither them nor payments: each has a button of its own. */
const UNCERTAIN_RECORD = '처리 결과를 확인하지 못했습니다. 같은 버튼을 다시 눌러도 한 번만 기록됩니다.'

/**
 * One entry while it is edited: what is saved with it, and what is recorded beside it by itself, the payments and the documents
 * of its people. Whatever the server answers to one of them, the words typed into the others stay.
 */
export function useEntryEditor(options: {
  open: Ref<boolean>
  code: string
  event: () => number
  entry: () => number
  today: () => string
  /** The event is finished or cancelled. */
  isOver: () => boolean
  /** Something was stored. */
  saved: () => unknown
}) {
  const { open, code } = options
  const entry = shallowRef<EventEntry>()
  const form = ref<EntryForm>()
  const begun = shallowRef<EntryForm>()
  const correction = ref('')
  const checks = ref<Checks>({})
  const begunChecks = shallowRef<Checks>({})
  const line = ref<FeeLineForm>(newLine())
  const begunLine = shallowRef(newLine())

  const place = () => `${code} ${options.event()} ${options.entry()}`
  const read = (signal?: AbortSignal) => api.entry(code, options.event(), options.entry(), signal)
  const {
    data,
    loading,
    error: loadError,
    reload,
  } = useLoad({
    open,
    key: () => [code, options.event(), options.entry()],
    read: (_key, signal) => read(signal),
    failure: '참가 내용을 불러오지 못했습니다. 다시 시도해 주세요.',
    tellsReason: true,
  })

  const ask = useAsk()
  const busy = ref(false)
  const saving = useWrite(FAILED, { busy, owner: place, uncertain: UNCERTAIN_BUT_REPEATABLE })
  const recording = useWrite(FAILED, { busy, owner: place, uncertain: UNCERTAIN_RECORD })
  const conflict = useRecordConflict<EventEntry>(saving, {
    isShownFirst: true,
    read,
    take: (latest, keepsEdits) => take(latest, { keepsEdits }),
  })
  const saves = createSavesInOrder({
    send: (body: Saved) => api.saveEntry(code, options.event(), options.entry(), body),
    follow(stored, { revision: _revision, correction_reason: _reason, ...values }) {
      begun.value = { ...begun.value!, ...asTyped(values) }
      take(stored, { keepsEdits: true })
    },
  })
  const payments = createSettledWrite(
    (body: FeeLineForm & { revision: number }, request_id) =>
      api.recordFee(code, options.event(), options.entry(), { ...body, request_id }),
    // What is saved beside it gives the entry a new one, and so does the payment itself: it is the same payment all the same.
    { contentOf: ({ revision: _revision, ...content }) => content },
  )
  watch(data, begin)
  watch([options.today, options.isOver], () => {
    if (sameValue(line.value, begunLine.value)) line.value = begunLine.value = newLine()
  })

  const changes = computed(() =>
    form.value && begun.value ? entryChanges(form.value, begun.value, !!entry.value?.fee) : {},
  )
  const isEdited = computed(() => Object.keys(changes.value).length > 0)
  /** Payments and documents are saved by buttons of their own. */
  const hasRecords = computed(
    () => !sameValue(line.value, begunLine.value) || !sameValue(checks.value, begunChecks.value),
  )
  const hasNothingToSave = computed(() => !isEdited.value && !saves.isUnanswered.value)
  return {
    entry,
    form,
    correction,
    checks,
    line,
    loading,
    loadError,
    reload,
    busy,
    error: computed(() => saving.error.value || recording.error.value),
    fields: saving.fields,
    conflict,
    isEdited,
    hasNothingToSave,
    hasRecords,
    isDirty: computed(() => isEdited.value || hasRecords.value || !!correction.value.trim()),
    isPaymentUnsettled: payments.isUnsettled,
    save,
    recordPayment,
    voidPayment,
    saveCheck,
    /** What the server answered to something else, such as an attachment. */
    takeBeside: (answer: EventEntry) => take(answer, { keepsEdits: true }),
    readAgain,
  }

  /** Another entry, or the same read anew. The earlier one stays in sight until it is there. */
  function begin() {
    const answer = data.value
    if (!answer) return
    saving.reset()
    recording.reset()
    conflict.forget()
    saves.forget()
    payments.forget()
    line.value = newLine()
    begunLine.value = newLine()
    checks.value = begunChecks.value = {}
    take(answer)
  }

  function newLine(): FeeLineForm {
    return { kind: options.isOver() ? 'refund' : 'income', amount: null, date: options.today(), note: '' }
  }

  /** The record as the server has it. The checks of other people stay as they are typed, whatever was saved. */
  function take(answer: EventEntry, { keepsEdits = false, person = 0 } = {}) {
    const latest = entryFormOf(answer)
    const stored = checksOf(answer)
    const mine = { ...checks.value }
    delete mine[person]
    const edited = Object.entries(mine).filter(
      ([id, check]) => id in stored && !sameValue(check, begunChecks.value[Number(id)]),
    )
    const { merged, contested } =
      keepsEdits && form.value && begun.value
        ? mergeRecord(latest, form.value, begun.value, RULES)
        : { merged: copyOf(latest), contested: [] }
    form.value = merged
    begun.value = latest
    checks.value = { ...copyOf(stored), ...copyOf(Object.fromEntries(edited)) }
    begunChecks.value = stored
    entry.value = answer
    if (!keepsEdits) correction.value = ''
    if (contested.length) conflict.tell(contested)
    return contested
  }

  /** Without anything to save nothing is sent. `done` comes with the entry as it is stored. */
  async function save(done: (saved: EventEntry) => unknown) {
    if (busy.value || !entry.value) return
    recording.reset()
    const finish = (saved: EventEntry) => {
      take(saved)
      conflict.forget()
      options.saved()
      return done(saved)
    }
    if (hasNothingToSave.value) return finish(entry.value)
    await saving.run(
      () =>
        saves.save(() => ({
          revision: entry.value!.revision,
          ...changes.value,
          correction_reason: correction.value,
        })),
      finish,
    )
  }

  /** A refusal because of a colleague would come for ever, were the record not read at once. Its sentence stays. */
  async function record(send: () => Promise<EventEntry>, person?: number) {
    saving.reset()
    const isDone = await recording.run(send, (answer) => {
      take(answer, { keepsEdits: true, person })
      options.saved()
    })
    if (!isDone && recording.problem.value === 'conflict') await readAgain()
    return isDone
  }

  async function readAgain() {
    const asked = place()
    busy.value = true
    try {
      const latest = await read()
      if (place() === asked) take(latest, { keepsEdits: true })
    } catch (cause) {
      // What was refused before is told already.
      recording.error.value ||= await extensionErrorText(cause)
    } finally {
      busy.value = false
    }
  }

  async function recordPayment() {
    const isRepetition = !!payments.note.value
    if (!payments.isUnsettled.value) {
      // After a payment the form is empty: without an answer, one more press would lock it for nothing.
      if (!line.value.amount) return void (recording.error.value = NO_AMOUNT)
      if (!(await isRefundMeant())) return
    }
    const known = new Set(entry.value!.fee?.records.map(({ id }) => id))
    const isDone = await record(async () => {
      const answer = await payments.attempt(() => ({
        revision: entry.value!.revision,
        ...copyOf(line.value),
      }))
      // A repetition is answered with what was true at the first time.
      return isRepetition ? read().catch(() => answer) : answer
    })
    if (!isDone) {
      if (options.isOver() && recording.problem.value !== 'uncertain')
        recording.error.value += ` ${REOPEN_FIRST}`
      return tellNewPayments(known)
    }
    line.value = { ...line.value, amount: null, note: '' }
    begunLine.value = copyOf(line.value)
  }

  /** One zero too many, or a second refund of the same money, would stand in the books. */
  async function isRefundMeant() {
    const { kind, amount } = line.value
    const { received, refunded } = entry.value!.fee!
    const held = Math.max(0, received - refunded)
    if (kind !== 'refund' || amount! <= held) return true
    return ask({
      title: '받은 금액보다 많이 환불했나요?',
      message: `돌려줄 수 있는 금액은 ${formatWon(held)}인데, 환불 ${withParticle(formatWon(amount), '을')} 기록하려고 합니다.`,
      confirmText: '그대로 기록',
      cancelText: '금액 고치기',
      type: 'warning',
    })
  }

  /** Where a colleague was quicker with the same money, pressing once more would record it twice. */
  function tellNewPayments(known: Set<number>) {
    const lines = entry.value!.fee?.records.filter(({ id, voided }) => !known.has(id) && !voided) ?? []
    if (!lines.length || !recording.error.value) return
    const names = lines.map(feeLineText).join(', ')
    recording.error.value += ` 그사이 기록된 참가비: ${names}. 같은 건이면 다시 기록하지 마세요.`
  }

  /** For the question that does it. */
  async function voidPayment({ id }: EventFeeLine, reason: string) {
    const body = { revision: entry.value!.revision, void_id: id, reason }
    return api.voidFee(code, options.event(), options.entry(), body)
  }

  function saveCheck(person_id: number) {
    const body = { revision: entry.value!.revision, person_id, ...checks.value[person_id]! }
    return record(() => api.saveDocument(code, options.event(), options.entry(), body), person_id)
  }
}

const RULES: MergeRules<EntryForm> = {
  division_id: '참가 부문',
  registration: '접수 상태',
  registration_number: '접수번호',
  attendance: '실제 참가',
  content: '참가 내용',
  reason: '사유',
  internal_note: '내부 메모',
  result_state: '결과 상태',
  score: '점수',
  rank: '순위',
  awards: mergeLines,
  comment: '결과 의견',
  fee_due: '받을 참가비',
  refund_due: '환불할 금액',
}

const checksOf = ({ people, documents }: EventEntry): Checks =>
  Object.fromEntries(
    people.map(({ id }) => {
      const { request_id, checked, note } = documents?.find(({ person_id }) => person_id === id) ?? {}
      return [id, { form_request_id: request_id || '', checked: !!checked, note: note ?? '' }]
    }),
  )
