import { computed, onScopeDispose, reactive, ref, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { request } from '@/api/request'
import { failureKind, isInvalid, isAccessLost } from '@/core/errors'
import { readRefusal } from '@/core/refusal'
import { digitsOnly } from '@/utils/digits'
import { withParticle } from '@/utils/particles'
import {
  hasQuickEditConflict,
  normalizeQuickEditValues,
  QUICK_EDIT_RESOURCES,
  quickEditChanges,
  quickEditUpdate,
  validateQuickEdit,
  type QuickEditResource,
  type QuickEditResourceName,
  type QuickEditValues,
} from './listQuickEdit'
import { useFormLeaveGuard } from '../useFormLeaveGuard'

export type QuickEditRow = Record<string, any>
export interface QuickEditOption {
  value: string | number
  label: string
}
/** One edited row. */
export interface QuickEditEntry {
  id: string | number
  /** The row as the list has loaded it. */
  record: QuickEditRow
  /** Shown beside the name to identify the row: a member's or employee's number, or a room's location. */
  number: string
  original: QuickEditValues
  draft: QuickEditValues
  /** Error messages by field. */
  errors: Record<string, string>
  /** Why the whole row was not saved. */
  error: string
  /** Values sent without a response: the server may have saved them. */
  unsure?: QuickEditValues
}
interface QuickEditRequestOptions {
  headers: { 'X-Center-Code': string }
  signal: AbortSignal
}
export interface ListQuickEditOptions {
  resource?: MaybeRefOrGetter<QuickEditResourceName>
  /** Identifies the list, account and centre. When it changes, editing ends and all drafts are discarded. */
  scope: MaybeRefOrGetter<unknown>
  canManage: MaybeRefOrGetter<boolean>
  centerCode: MaybeRefOrGetter<string>
  /** Fields whose options couldn't be loaded. */
  disabledFields?: MaybeRefOrGetter<string[]>
  selectOptions?: MaybeRefOrGetter<Record<string, QuickEditOption[]>>
  /** Replaces the default request that saves a row. */
  write?: (
    entry: QuickEditEntry,
    record: QuickEditRow,
    changes: QuickEditValues,
    options: QuickEditRequestOptions,
  ) => Promise<unknown>
  /** Called when the user cancels. `saved`: something may have been saved before. */
  onClose?: (saved: boolean) => void
  /** Called when all changes are saved. */
  onSaved?: () => void
}
export type ListQuickEditor = ReturnType<typeof useListQuickEdit>

const CONFLICT = '다른 곳에서 정보가 변경되었습니다. 입력한 수정값은 유지됩니다. 최신 내용을 확인해 주세요.'
const UNCERTAIN = '저장 결과를 확인하지 못했습니다. 다시 저장하면 현재 정보를 먼저 확인합니다.'
const hasErrorsIn = ({ error, errors }: QuickEditEntry) =>
  Boolean(error) || Object.values(errors).some(Boolean)

/**
 * Edits a few fields of many rows in place. Each record is loaded again just before it is saved, so that a colleague's changes
 * are never overwritten and a write that has succeeded without a response isn't repeated.
 */
export function useListQuickEdit(options: ListQuickEditOptions) {
  const resource = computed<QuickEditResource>(
    () => QUICK_EDIT_RESOURCES[toValue(options.resource) ?? 'member'],
  )
  const canManage = () => Boolean(toValue(options.canManage))
  const enabled = ref(false)
  const saving = ref(false)
  const message = ref('')
  const reviewOpen = ref(false)
  const editingCells = ref<Record<string, unknown>>({})
  // Objects list integer keys first, in ascending order. Rows are reviewed and saved in this order.
  const entries = ref<Record<string, QuickEditEntry>>({})
  const changed = computed(() =>
    Object.values(entries.value).filter((entry) => entry.unsure || changesOf(entry).length > 0),
  )
  const hasErrors = computed(() => changed.value.some(hasErrorsIn))

  /** Incremented by each reset; requests of an earlier generation are ignored. */
  let generation = 0
  let saveStarted = false
  let running: AbortController | undefined
  const guard = useFormLeaveGuard({
    dirty: () => changed.value.length > 0,
    busy: saving,
    active: enabled,
  })

  watch([() => toValue(options.scope), canManage], reset, { flush: 'sync' })
  onScopeDispose(reset)

  return reactive({
    label: computed(() => resource.value.label),
    unit: computed(() => resource.value.unit),
    nameKey: computed(() => resource.value.nameKey),
    fields: computed(() => resource.value.fields),
    selectOptions: computed(() => toValue(options.selectOptions) ?? {}),
    disabledFields: computed(() => toValue(options.disabledFields) ?? []),
    enabled,
    saving,
    message,
    reviewOpen,
    editingCells,
    entries,
    changed,
    hasErrors,
    start,
    cancel,
    save,
    entryFor,
    openCell,
    closeCell,
    closeCells,
    setReviewOpen,
    setField,
    canLeave: guard.canLeave,
  })

  function start() {
    if (enabled.value || !canManage()) return
    reset()
    enabled.value = true
  }

  async function cancel() {
    const asked = generation
    if (!(await guard.canLeave()) || asked !== generation) return
    const saved = saveStarted
    reset()
    options.onClose?.(saved)
  }

  function entryFor(row: QuickEditRow): QuickEditEntry {
    const id = String(row.id)
    if (!entries.value[id]) {
      const original = normalizeQuickEditValues(row)
      const record = { ...row }
      const draft = { ...original }
      entries.value[id] = {
        id: row.id,
        record,
        number: numberOf(row),
        original,
        draft,
        errors: {},
        error: '',
      }
    }
    return entries.value[id]!
  }

  function numberOf(row: QuickEditRow) {
    if (resource.value === QUICK_EDIT_RESOURCES.facility) return ''
    if (resource.value === QUICK_EDIT_RESOURCES.space) return String(row.location ?? '')
    return String(row.member_id ?? row.staff_id ?? row.id)
  }

  function openCell(key: string, cell: unknown) {
    if (enabled.value && !saving.value) editingCells.value[key] = cell
  }
  function closeCell(key: string, cell: unknown) {
    if (editingCells.value[key] === cell) delete editingCells.value[key]
  }
  function closeCells() {
    editingCells.value = {}
  }
  function setReviewOpen(open: boolean) {
    reviewOpen.value = open
  }

  function setField(row: QuickEditRow, key: string, value: unknown) {
    if (!enabled.value || saving.value || !resource.value.keys.includes(key)) return
    const text = String(value ?? '')
    const entry = entryFor(row)
    // Keep a stored number such as +82… as it is when the user restores it.
    const isPhone = (key === 'tel' || key === 'sub_tel') && text !== entry.original[key]
    entry.draft[key] = isPhone ? digitsOnly(text) : text
    delete entry.errors[key]
    entry.error = message.value = ''
  }

  function changesOf({ original, draft }: QuickEditEntry) {
    return Object.keys(quickEditChanges(resource.value, original, draft))
  }

  async function save() {
    if (saving.value || !canManage() || !changed.value.length) return
    closeCells()
    const rows = changed.value
    for (const entry of rows) {
      entry.error = ''
      entry.errors = validateQuickEdit(
        resource.value,
        entry.original,
        entry.draft,
        toValue(options.disabledFields),
      )
    }
    if (rows.some(hasErrorsIn)) {
      message.value = '입력값을 확인해 주세요.'
      reviewOpen.value = true
      return
    }

    saving.value = saveStarted = true
    message.value = ''
    running = new AbortController()
    const started = generation
    const center = toValue(options.centerCode)
    const run = {
      center,
      options: { headers: { 'X-Center-Code': center }, signal: running.signal },
      isCurrent: () => started === generation,
      mayGoOn: () => started === generation && canManage() && toValue(options.centerCode) === center,
    }
    let saved = 0
    for (const entry of rows) {
      const outcome = run.mayGoOn() ? await saveRow(entry, run) : 'stop'
      if (!run.isCurrent()) return
      if (outcome === 'saved') saved++
      if (outcome === 'stop') break
    }
    saving.value = false
    if (changed.value.length) return tellRemaining(saved)
    options.onSaved?.()
    if (run.isCurrent()) reset()
  }

  interface Run {
    center: string
    options: QuickEditRequestOptions
    isCurrent: () => boolean
    mayGoOn: () => boolean
  }

  async function saveRow(entry: QuickEditEntry, run: Run): Promise<'saved' | 'kept' | 'stop'> {
    const { method, endpoint, updateSuffix } = resource.value
    const address = `${endpoint}/${encodeURIComponent(entry.id)}/`
    let sent: QuickEditValues | undefined
    try {
      const { signal } = run.options
      const record = await request.get<QuickEditRow>(run.center, address, { signal })
      if (!run.mayGoOn()) return 'stop'
      const server = normalizeQuickEditValues(record)
      settleUnsure(entry, server)
      if (hasQuickEditConflict(resource.value, { ...entry, server })) {
        entry.error = CONFLICT
        return 'kept'
      }
      const wanted = quickEditChanges(resource.value, entry.original, entry.draft)
      const changes = Object.fromEntries(
        Object.entries(wanted).filter(([key, value]) => server[key] !== value),
      )
      if (Object.keys(changes).length) sent = changes
      if (sent && options.write) await options.write(entry, record, changes, run.options)
      else if (sent)
        await request[method](run.center, address + updateSuffix, quickEditUpdate(changes, server), {
          signal,
        })
      if (run.isCurrent()) entry.original = normalizeQuickEditValues(entry.draft)
      return 'saved'
    } catch (cause) {
      if (sent && failureKind(cause) === 'uncertain') entry.unsure = sent
      return run.isCurrent() ? noteFailure(entry, cause, run) : 'stop'
    }
  }

  /** If the server has saved an earlier request without a response, its values become the new starting point. */
  function settleUnsure(entry: QuickEditEntry, server: QuickEditValues) {
    for (const [key, value] of Object.entries(entry.unsure ?? {}))
      if (server[key] === value) entry.original[key] = value
    delete entry.unsure
  }

  async function noteFailure(entry: QuickEditEntry, cause: unknown, run: Run) {
    const { text, fields } = await readRefusal(cause, UNCERTAIN)
    if (!run.isCurrent()) return 'stop'
    if (isInvalid(cause)) entry.errors = fields
    entry.error = text
    return isAccessLost(cause) ? 'stop' : 'kept'
  }

  function tellRemaining(saved: number) {
    const { unit } = resource.value
    const left = withParticle(`${changed.value.length}${unit}`, '을')
    message.value = `${saved}${unit} 저장 완료 · 남은 ${left} 확인해 주세요.`
    reviewOpen.value = true
  }

  function reset() {
    generation++
    running?.abort()
    enabled.value = saving.value = saveStarted = reviewOpen.value = false
    closeCells()
    entries.value = {}
    message.value = ''
  }
}
