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
import { createIdempotentWrite } from '@/composables/idempotentWrite'
import { useRecordConflict } from '@/composables/useRecordConflict'
import { eventParticipationApi as api } from '../api'
import { asTyped, entryChanges, entryFormOf, type EntryForm } from '../entryForm'
import { feeLineText, isWithdrawn } from '../events'
import type { EntryValues, EventEntry, EventFeeLine } from '../records'

export type EntryEditorState = ReturnType<typeof useEntryEditor>

/** Form values for one person's documents. */
interface DocumentCheck {
  form_request_id: number | ''
  checked: boolean
  note: string
}
type FeeLineForm = Pick<EventFeeLine, 'kind' | 'date' | 'note'> & { amount: number | null }
type Checks = Record<number, DocumentCheck>
type Saved = Partial<EntryValues> & { revision: number; correction_reason: string }

const FAILED = '저장하지 못했습니다. 다시 시도해 주세요.'
/** The server may refuse refunds after an event has ended. */
export const REOPEN_FIRST = '행사가 끝나서 거절되면 ‘다시 열기’를 먼저 해 주세요.'
const NO_AMOUNT = '처리 금액을 1원 이상 입력해 주세요.'
/** Message if saving a payment or documents got no response. "저장" doesn't save these: they have their own buttons. */
const UNCERTAIN_RECORD = '처리 결과를 확인하지 못했습니다. 같은 버튼을 다시 눌러도 한 번만 기록됩니다.'

/**
 * Logic of the editor for one entry. Its values, the payments and each person's documents are saved
 * separately. Saving one keeps the input of the others.
 */
export function useEntryEditor(options: {
  open: Ref<boolean>
  code: string
  event: () => number
  entry: () => number
  today: () => string
  /** Whether the event is finished or cancelled. */
  isOver: () => boolean
  /** Called after anything was saved. */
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
    showsServerReason: true,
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
  const payments = createIdempotentWrite(
    (body: FeeLineForm & { revision: number }, request_id) =>
      api.recordFee(code, options.event(), options.entry(), { ...body, request_id }),
    // The revision changes whenever the entry is saved, even by the payment itself, so it must not make a
    // repeated request look like a new payment.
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
  /** Whether there is input for a payment or documents, which have their own buttons. */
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
    /** Shows the entry that another request has returned, such as one for an attachment. Unsaved edits are kept. */
    takeBeside: (answer: EventEntry) => take(answer, { keepsEdits: true }),
    readAgain,
  }

  /**
   * Starts with another entry, or with the same one after a reload. The previous entry stays on screen until
   * then.
   */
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

  /**
   * Shows the server's version of the entry. Unsaved checks of documents are kept, except those of `person`, which have just
   * been saved.
   */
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

  /** Saves the entry, without a request if nothing has changed. `done` gets the saved entry. */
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

  /**
   * Saves a payment or documents. After a conflict it reloads the entry, because the old revision would be
   * refused again. The error message stays.
   */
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
      // Keep the message of the earlier error.
      recording.error.value ||= await extensionErrorText(cause)
    } finally {
      busy.value = false
    }
  }

  async function recordPayment() {
    const isRepetition = !!payments.note.value
    if (!payments.isUnsettled.value) {
      // The form is empty after a payment. Pressing the button again must not send an empty one.
      if (!line.value.amount) return void (recording.error.value = NO_AMOUNT)
      if (!(await isMeant())) return
    }
    const known = new Set(entry.value!.fee?.records.map(({ id }) => id))
    const isDone = await record(async () => {
      const answer = await payments.attempt(() => ({
        revision: entry.value!.revision,
        ...copyOf(line.value),
      }))
      // A repeated request returns the entry as it was the first time: load the current one.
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

  /**
   * Asks if a refund is higher than the amount received, which may be a typing error or a second refund. Also asks if a payment is
   * recorded while money should be given back: it may be the refund.
   */
  async function isMeant() {
    const { kind, amount } = line.value
    const { received, refunded, refund_remaining } = entry.value!.fee!
    const held = Math.max(0, received - refunded)
    const isRefund = kind === 'refund'
    const isRefundDue = refund_remaining > 0 || isWithdrawn(entry.value!)
    const isDoubtful = isRefund ? amount! > held : isRefundDue && amount! <= held
    if (!isDoubtful) return true
    return ask({
      title: isRefund ? '받은 금액보다 많이 환불했나요?' : '환불이 아니라 입금인가요?',
      message: `돌려줄 수 있는 금액은 ${formatWon(held)}인데, ${isRefund ? '환불' : '입금'} ${withParticle(formatWon(amount), '을')} 기록하려고 합니다.`,
      confirmText: '그대로 기록',
      cancelText: isRefund ? '금액 고치기' : '처리 종류 고치기',
      type: 'warning',
    })
  }

  /** Names payments that a colleague has just recorded, so that the same money isn't recorded twice. */
  function tellNewPayments(known: Set<number>) {
    const lines = entry.value!.fee?.records.filter(({ id, voided }) => !known.has(id) && !voided) ?? []
    if (!lines.length || !recording.error.value) return
    const names = lines.map(feeLineText).join(', ')
    recording.error.value += ` 그사이 기록된 참가비: ${names}. 같은 건이면 다시 기록하지 마세요.`
  }

  /** Cancels a payment. Called by the dialog that asks for the reason. */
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
