import { computed, onScopeDispose, reactive, toRefs, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { request } from '@/api/request'
import { failureKind, isInvalid, isAccessLost } from '@/core/errors'
import { readRefusal } from '@/core/refusal'
import { digitsOnly } from '@/utils/digits'
import { withParticle } from '@/utils/particles'
import {
  hasQuickEditConflict,
  isPhoneField,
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
/** The editor's state while quick edit is off. */
const closedState = () => ({
  enabled: false,
  saving: false,
  /** Something may have been saved since editing began. */
  saveStarted: false,
  message: '',
  reviewOpen: false,
  editingCells: {} as Record<string, unknown>,
  // Objects list integer keys first, in ascending order. Rows are reviewed and saved in this order.
  entries: {} as Record<string, QuickEditEntry>,
})

/**
 * Edits a few fields of many rows in place. Each record is loaded again just before it is saved, so that a colleague's changes
 * are never overwritten and a write that has succeeded without a response isn't repeated.
 */
export function useListQuickEdit(options: ListQuickEditOptions) {
  const resource = computed<QuickEditResource>(
    () => QUICK_EDIT_RESOURCES[toValue(options.resource) ?? 'member'],
  )
  const canManage = () => Boolean(toValue(options.canManage))
  const state = reactive(closedState())
  const changed = computed(() =>
    Object.values(state.entries).filter((entry) => entry.unsure || changesOf(entry).length > 0),
  )
  const hasErrors = computed(() =>
    changed.value.some(({ error, errors }) => Boolean(error) || Object.values(errors).some(Boolean)),
  )
  /** Aborted when editing ends. This cancels the requests of a save, and later responses are ignored. */
  let editing = new AbortController()
  const guard = useFormLeaveGuard({
    dirty: () => changed.value.length > 0,
    busy: () => state.saving,
    active: () => state.enabled,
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
    ...toRefs(state),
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
    if (canManage()) state.enabled = true
  }

  async function cancel() {
    const { signal } = editing
    if (!(await guard.canLeave()) || signal.aborted) return
    const { saveStarted } = state
    reset()
    options.onClose?.(saveStarted)
  }

  function entryFor(row: QuickEditRow): QuickEditEntry {
    const id = String(row.id)
    if (!state.entries[id]) {
      const original = normalizeQuickEditValues(row)
      const record = { ...row }
      const draft = { ...original }
      state.entries[id] = {
        id: row.id,
        record,
        number: numberOf(row),
        original,
        draft,
        errors: {},
        error: '',
      }
    }
    return state.entries[id]!
  }

  function numberOf(row: QuickEditRow) {
    if (resource.value === QUICK_EDIT_RESOURCES.facility) return ''
    if (resource.value === QUICK_EDIT_RESOURCES.space) return String(row.location ?? '')
    return String(row.member_id ?? row.staff_id ?? row.id)
  }

  function openCell(key: string, cell: unknown) {
    if (state.enabled && !state.saving) state.editingCells[key] = cell
  }
  function closeCell(key: string, cell: unknown) {
    if (state.editingCells[key] === cell) delete state.editingCells[key]
  }
  function closeCells() {
    state.editingCells = {}
  }
  function setReviewOpen(open: boolean) {
    state.reviewOpen = open
  }

  function setField(row: QuickEditRow, key: string, value: unknown) {
    if (!state.enabled || state.saving || !resource.value.keys.includes(key)) return
    const text = String(value ?? '')
    const entry = entryFor(row)
    // Keep a stored number such as +82… as it is when the user restores it.
    const isPhone = isPhoneField(key) && text !== entry.original[key]
    entry.draft[key] = isPhone ? digitsOnly(text) : text
    delete entry.errors[key]
    entry.error = state.message = ''
  }

  function changesOf({ original, draft }: QuickEditEntry) {
    return Object.keys(quickEditChanges(resource.value, original, draft))
  }

  async function save() {
    if (state.saving || !canManage() || !changed.value.length) return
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
    if (hasErrors.value) return showReview('입력값을 확인해 주세요.')

    state.saving = state.saveStarted = true
    state.message = ''
    const { signal } = editing
    const center = toValue(options.centerCode)
    for (const entry of rows) {
      const mayGoOn = await saveRow(entry, center, signal)
      if (signal.aborted) return
      if (!mayGoOn) break
    }
    state.saving = false
    const left = changed.value.length
    if (left) {
      const { unit } = resource.value
      const remaining = withParticle(`${left}${unit}`, '을')
      return showReview(`${rows.length - left}${unit} 저장 완료 · 남은 ${remaining} 확인해 주세요.`)
    }
    options.onSaved?.()
    reset()
  }

  function showReview(message: string) {
    state.message = message
    state.reviewOpen = true
  }

  /** Saves a row, or notes on it why that failed. Returns whether the next row may follow. */
  async function saveRow(entry: QuickEditEntry, center: string, signal: AbortSignal) {
    const { method, endpoint, updateSuffix } = resource.value
    const address = `${endpoint}/${encodeURIComponent(entry.id)}/`
    let sent: QuickEditValues | undefined
    try {
      const record = await request.get<QuickEditRow>(center, address, { signal })
      if (signal.aborted) return false
      const server = normalizeQuickEditValues(record)
      settleUnsure(entry, server)
      if (hasQuickEditConflict(resource.value, { ...entry, server })) {
        entry.error = CONFLICT
        return true
      }
      const wanted = quickEditChanges(resource.value, entry.original, entry.draft)
      const changes = Object.fromEntries(
        Object.entries(wanted).filter(([key, value]) => server[key] !== value),
      )
      if (Object.keys(changes).length) {
        sent = changes
        await (options.write
          ? options.write(entry, record, changes, { headers: { 'X-Center-Code': center }, signal })
          : request[method](center, address + updateSuffix, quickEditUpdate(changes, server), { signal }))
      }
      entry.original = normalizeQuickEditValues(entry.draft)
      return true
    } catch (cause) {
      if (sent && failureKind(cause) === 'uncertain') entry.unsure = sent
      const { text, fields } = await readRefusal(cause, UNCERTAIN)
      if (isInvalid(cause)) entry.errors = fields
      entry.error = text
      return !isAccessLost(cause)
    }
  }

  /** If the server has saved an earlier request without a response, its values become the new starting point. */
  function settleUnsure(entry: QuickEditEntry, server: QuickEditValues) {
    for (const [key, value] of Object.entries(entry.unsure ?? {}))
      if (server[key] === value) entry.original[key] = value
    delete entry.unsure
  }

  /** Ends editing and discards all drafts. */
  function reset() {
    editing.abort()
    editing = new AbortController()
    Object.assign(state, closedState())
  }
}
