/*
 * Runs the dialog of one stock action, from the first field values to the request. The task fixes
 * the action, while item and assignment are refs that a newer version replaces after a conflict.
 * `body` joins them with the form and the recipients; `save` sends the result, and `givenBefore`
 * uses it to recognize a repeated request. Saving has to pass the conflict state, the assignment's
 * state, the recipients and the field checks, in that order.
 */
import { computed, proxyRefs, reactive, ref, shallowRef, watch, type Ref } from 'vue'
import { todayInSeoul } from '@/utils/dates'
import { useRecordConflict } from '@/composables/useRecordConflict'
import { useIdempotentWrite } from '../shared/useIdempotentWrite'
import { inventoryApi as api, type StockActionBody } from './api'
import { actionFingerprint, isClosed, MOST_GOODS, type InventoryRecipient } from './records'
import { STOCK_ACTIONS } from './stockActions'
import { FAILED } from '../shared/texts'
import type { StockTask } from './useItemDialogs'

/** Maximum number of pages searched for goods that colleagues have issued since the dialog was opened. */
const MOST_PAGES = 10
/**
 * `readGiven` takes a page with fewer rows as the last one. Together with the page limit, it looks
 * through at most 1,000 assignments.
 */
const PAGE_SIZE = 100

export type StockActionForm = ReturnType<typeof useStockAction>

/** State of an action's dialog: its fields, their errors and the request. */
export function useStockAction(
  open: Ref<boolean>,
  code: string,
  task: StockTask,
  options: { today: () => string; done: () => unknown; outdated: () => unknown },
) {
  const { action, operation } = task
  const texts = STOCK_ACTIONS[action]
  const item = shallowRef(task.item)
  const assignment = shallowRef(task.assignment)
  // An empty date from the caller falls back to the one in Seoul.
  const today = () => options.today() || todayInSeoul()

  const { balances } = task.item
  // Prefers the first place with something available: with 0 at the first and 4 at the second, the
  // second is chosen. If all are empty, the first one is used.
  const usualPlace = balances.find(({ available }) => available > 0) ?? balances[0]
  // A remaining quantity of 3 starts as '3'; without an assignment, or with 0 remaining, it starts
  // as '1'. The numbers are kept as texts until `body` converts them.
  const form = reactive({
    quantity: String(task.assignment?.remaining || 1),
    location: task.assignment?.location ?? usualPlace?.location ?? '',
    destination: '',
    damaged: '0',
    unavailable: '0',
    stock_state: 'available' as 'available' | 'unavailable',
    date: today(),
    due_date: '',
    note: '',
  })
  const balanceAt = (place: string) => item.value.balances.find(({ location }) => location === place)
  // `immediate` calls `fillCounted` right here, so `form` and `balanceAt` must be defined above.
  // Only the location is watched, not the item.
  if (action === 'adjust') watch(() => form.location, fillCounted, { immediate: true, flush: 'sync' })

  const recipients = shallowRef<InventoryRecipient[]>([])
  /** The user has agreed to issue the item again to people who already have it. */
  const isAcknowledged = ref(false)
  // Agreement holds only for the list it was given for. The ref is shallow, so a list must be
  // replaced, not changed in place, for this to run; that includes the list marked after a
  // conflict.
  watch(recipients, () => (isAcknowledged.value = false), { flush: 'sync' })
  /** Names of chosen people who already have the item. Empty for a repeated request, which may itself have issued it. */
  const givenBefore = computed(() =>
    action === 'issue' && !write.isRepetition(body())
      ? recipients.value.filter(({ issued }) => issued).map(({ name }) => name)
      : [],
  )

  const available = computed(() => balanceAt(form.location)?.available ?? 0)
  // The quantity is per person: 2 for each of 3 people makes 6.
  const total = computed(() => Number(form.quantity) * recipients.value.length)
  const isAssignmentClosed = computed(() => !!assignment.value && isClosed(assignment.value))
  const most = computed(() => assignment.value?.remaining ?? MOST_GOODS)
  // Read once from the assignment the dialog was opened with. An empty text sets no lower limit,
  // since no date sorts before ''.
  const earliest = assignment.value?.date ?? operation?.date ?? ''

  const isChecked = ref(false)
  // A cancellation takes no quantity, an adjustment may count 0, and other actions need at least
  // 1. Damaged goods are part of the quantity: with 5 entered, 6 damaged are refused. If the
  // quantity isn't a number, the limit for damaged falls to 0.
  const problems = computed(() => ({
    quantity: action === 'cancel' ? '' : countProblem(form.quantity, action === 'adjust' ? 0 : 1, most.value),
    damaged: countProblem(form.damaged, 0, Number(form.quantity) || 0),
    unavailable: countProblem(form.unavailable, 0, MOST_GOODS),
    date: dateProblem(form.date, earliest, today()),
    due_date: form.due_date && form.due_date < form.date ? '처리일보다 빠를 수 없습니다.' : '',
    note: texts.needsReason && !form.note.trim() ? '변경 사유를 입력해 주세요.' : '',
  }))

  const write = useIdempotentWrite({
    open,
    send: (body: StockActionBody) => api.action(code, item.value.id, body),
    failure: FAILED,
    // The revision is left out of the content, so the same input still counts as the same after a
    // newer version of the item has been loaded.
    contentOf: ({ revision: _revision, ...content }) => content,
    tellOutdated: options.outdated,
  })
  const conflict = useRecordConflict(write, {
    // The order of the three results must match the destructuring in `take`. Without an
    // assignment, the second one stays `undefined`.
    read: () =>
      Promise.all([
        api.item(code, item.value.id),
        assignment.value && api.assignment(code, assignment.value.id),
        readGiven(),
      ]),
    take([latest, latestAssignment, given]) {
      // The next `body` takes its revision from this item. The form isn't touched, so the user's
      // input survives.
      item.value = latest
      assignment.value = latestAssignment
      // A colleague may have issued the item to the same people meanwhile. Mark them, so that the user is asked.
      if (recipients.value.some((one) => !one.issued && given.has(recipientKey(one))))
        recipients.value = recipients.value.map((one) => ({
          ...one,
          issued: one.issued || given.has(recipientKey(one)),
        }))
      options.outdated()
    },
  })
  // Applies only to actions with recipients. With 5 available, 2 each for 3 people need 6 and
  // block saving, as does a missing agreement to issue again.
  const isIncomplete = computed(
    () =>
      !!texts.hasRecipients &&
      (!recipients.value.length ||
        total.value > available.value ||
        (givenBefore.value.length > 0 && !isAcknowledged.value)),
  )

  // In `problems`, the errors from `write` are spread last, so they replace a local text for the
  // same field.
  return proxyRefs({
    action,
    texts,
    operation,
    item,
    assignment,
    form,
    recipients,
    isAcknowledged,
    givenBefore,
    available,
    total,
    most,
    earliest,
    today: computed(today),
    isAssignmentClosed,
    problems: computed<Record<string, string>>(() => ({
      ...(isChecked.value && problems.value),
      ...write.fields.value,
    })),
    fingerprint: computed(() => actionFingerprint(form, recipients.value, isAcknowledged.value)),
    conflict,
    busy: write.busy,
    error: write.error,
    isUnsettled: write.isUnsettled,
    isLocked: computed(() => write.isLocked.value || isAssignmentClosed.value),
    cannotSave: computed(() => conflict.state === 'open' || isAssignmentClosed.value || isIncomplete.value),
    labelOf: write.labelOf,
    afterLeave: write.afterLeave,
    save,
  })

  /** Returns the chosen people who have been issued the item meanwhile. The list is sorted by newest first. */
  async function readGiven() {
    // People already marked need no search. Actions other than issuing want nobody, so the loop
    // below makes no request for them.
    const wanted =
      action === 'issue' ? recipients.value.filter(({ issued }) => !issued).map(recipientKey) : []
    const given = new Set<string>()
    // Ends as soon as everyone wanted is found. Otherwise 230 assignments take three pages, and
    // the third, with 30 rows, ends the search.
    for (let page = 1; page <= MOST_PAGES && wanted.some((key) => !given.has(key)); page++) {
      const query = { item: item.value.id, kind: 'issue', page, page_size: PAGE_SIZE }
      const { results } = await api.list(code, 'assignments', query)
      // A cancelled assignment doesn't count as having the item.
      for (const { recipient_kind: kind, recipient_number: number, cancelled } of results)
        if (!cancelled) given.add(recipientKey({ kind, number }))
      if (results.length < PAGE_SIZE) break
    }
    return given
  }

  /** Fills in the stored quantities when the user chooses a location. A colleague's later change doesn't overwrite the input. */
  function fillCounted() {
    // A place without a balance counts as 0 for both quantities.
    const counted = balanceAt(form.location)
    form.quantity = String(counted?.available ?? 0)
    form.unavailable = String(counted?.unavailable ?? 0)
  }

  async function save() {
    isChecked.value = true
    // These are the conditions of `cannotSave`, checked again so that a call that didn't go
    // through a disabled button stops too.
    if (conflict.state === 'open' || isAssignmentClosed.value || isIncomplete.value) return
    if (Object.values(problems.value).some(Boolean)) return
    conflict.forget()
    await write.save(body(), options.done)
  }

  // Recipients are reduced to kind and id; the name and the `issued` mark serve only the dialog.
  function body(): StockActionBody {
    return {
      ...form,
      quantity: Number(form.quantity),
      damaged: Number(form.damaged),
      unavailable: Number(form.unavailable),
      action,
      revision: item.value.revision,
      recipients: recipients.value.map(({ kind, id }) => ({ kind, id })),
      assignment_id: assignment.value?.id,
      operation_id: operation?.id,
    }
  }
}

/**
 * Uses the number, not the id, because the rows of the assignment list are matched by number. The
 * kind keeps number 12 of one kind apart from 12 of another.
 */
const recipientKey = ({ kind, number }: Pick<InventoryRecipient, 'kind' | 'number'>) => `${kind}:${number}`

/**
 * Returns '' for a valid count, limits included: between 1 and 3, '3' passes and '4' doesn't.
 * Blank text is refused first, since `Number` would read it as 0.
 */
function countProblem(text: string, least: number, most: number) {
  const count = Number(text)
  if (text.trim() && Number.isInteger(count) && count >= least && count <= most) return ''
  return `${least}~${most.toLocaleString('ko-KR')} 사이의 정수로 입력해 주세요.`
}

/**
 * Compares dates as texts, which needs year, month and day in this order with leading zeros. Both
 * limits are themselves allowed.
 */
function dateProblem(date: string, earliest: string, latest: string) {
  if (!date) return '처리일을 선택해 주세요.'
  if (date > latest) return '오늘까지 선택할 수 있습니다.'
  return date < earliest ? `${earliest} 이후로 선택해 주세요.` : ''
}
