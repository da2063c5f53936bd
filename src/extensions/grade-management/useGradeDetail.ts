import { computed, ref, shallowRef, watch } from 'vue'
import { until } from '@vueuse/core'
import { useRouter } from 'vue-router'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { useWrite } from '@/composables/useWrite'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { ClientError } from '@/utils/clientError'
import { writtenTime } from '@/utils/dates'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'
import { correctedResults, hiddenResults, type CorrectedResults } from '../shared/correctedResults'
import { toRevisionRefs } from '../shared/revisions'
import { useMemberInUrl } from '../shared/useMemberInUrl'
import { useToolFile } from '../shared/useToolFile'
import { useToolLeaveGuard } from '../shared/useToolLeaveGuard'
import { gradeManagementApi as api } from './api'
import type { GradeAction, GradeActionProps } from './components/gradeActions'
import { diffGradeEntry } from './entryChanges'
import { regradedText, scoreProblem } from './scoreEntry'
import type { GradeEntry, GradeEntryChanges, GradeExam } from './records'
import { useEntryList } from './useEntryList'
import { useGradeConflict } from './useGradeConflict'
import { useGradeEntries } from './useGradeEntries'
import { useGradeSelection } from './useGradeSelection'
import { useNewBands } from './useNewBands'

export type GradeTab = 'input' | 'results' | 'info'
export type GradeDetailState = ReturnType<typeof useGradeDetail>

const SAVE_FIRST = '입력한 변경 내용을 먼저 저장해 주세요.'
const SAVE_BEFORE_IMPORT = '입력한 변경 내용을 먼저 저장한 뒤 가져와 주세요.'
const LEAVE_OUT_FIRST = '삭제된 과목 입력을 먼저 제외해 주세요.'
const COPIED = '새 시험을 만들었습니다. 대상 회원을 확인하고 점수를 입력해 주세요.'

/** State of the page of one exam: its scores, how they are saved, and the actions on them. */
export function useGradeDetail(code: string, id: string) {
  const router = useRouter()
  const notify = useNotifications()
  const { member: memberInAddress } = useMemberInUrl()

  const tab = ref<GradeTab>('input')
  const status = ref('')
  const problem = ref('')
  const savedAt = ref('')
  const members = useEntryList(code, id, memberInAddress.value, {
    subjects: () => entries.exam.value?.subjects ?? [],
    mayLeave: () => unlessStaying(),
  })
  const { list } = members
  const entries = useGradeEntries(code, id, members)
  const { exam, settings, isDirty } = entries
  const newBands = useNewBands(code, id, entries)
  const write = useWrite('성적을 저장하지 못했습니다. 다시 시도해 주세요.', {
    uncertain: UNCERTAIN_BUT_REPEATABLE,
  })
  const saves = createSavesInOrder({
    send: async (body: Parameters<typeof api.saveEntries>[2] & { entries: GradeEntryChanges[] }) =>
      body.entries.length ? api.saveEntries(code, id, body) : undefined,
    async follow(_answer, body) {
      entries.settle(body.entries)
      newBands.settle(body.entries)
      await entries.load()
      if (entries.error.value) throw new ClientError(entries.error.value)
    },
  })
  /**
   * Whether there is unsaved input. Also true after a request without a response, even if the input was changed back since: the
   * server may have stored it.
   */
  const isUnsaved = computed(() => isDirty.value || saves.isUnanswered.value)
  const file = useToolFile()
  const choice = useGradeSelection(entries, members.choice)
  const isBusy = computed(
    () => write.busy.value || file.busy.value || choice.busy.value || conflict.busy.value,
  )
  const conflict = useGradeConflict(entries, () => isBusy.value)
  const { canLeave } = useToolLeaveGuard(isUnsaved, isBusy)

  /** The action whose dialog is open, with its props. */
  const task = shallowRef<Omit<GradeActionProps, 'code' | 'exam' | 'today'>>()
  const isOpen = computed(() => exam.value?.state === 'open')
  const corrected = shallowRef<CorrectedResults>()

  // If all scores are confirmed, start with the results tab.
  watch(exam, (now, before) => {
    const { confirmed = 0, total = 0 } = now?.counts ?? {}
    if (!before && total > 0 && confirmed === total) tab.value = 'results'
  })
  // Remove the "saved" message at the next edit.
  watch(isDirty, (now) => now && (status.value = ''))
  watch(memberInAddress, (member) => {
    // The navigation guard has already asked about unsaved scores.
    discard()
    list.filters!.change({ member })
  })

  return {
    code,
    id,
    tab,
    status,
    savedAt,
    list,
    entries,
    choice,
    conflict,
    isBusy,
    /** Whether the exam still accepts scores. */
    isOpen,
    canWrite: computed(() => !!settings.value?.permissions.write && isOpen.value),
    /** There are unsaved scores, or grades that change with the exam's new score limits. */
    canSave: computed(
      () => isUnsaved.value || entries.changed.value.length > 0 || newBands.concernOthers.value,
    ),
    newBands,
    /** The scores come from another extension. */
    isTransferred: computed(() => !!exam.value?.source_id),
    alert: computed(
      () =>
        problem.value ||
        file.error.value ||
        write.error.value ||
        choice.error.value ||
        conflict.error.value ||
        entries.error.value,
    ),
    task,
    corrected,
    retry,
    showTab,
    save,
    isUnsaved,
    saveMember: save,
    leaveOut,
    resolve,
    act,
    acted,
    outdated,
    copied,
    deleted,
    mayImport: () => isSettled(SAVE_BEFORE_IMPORT),
    mayAddMembers: () => isSettled(),
    exportChosen,
  }

  function forget() {
    problem.value = status.value = ''
    newBands.others.value = undefined
    file.reset()
    write.reset()
    choice.error.value = ''
  }

  /** Loads the data again. Unsaved scores are kept. */
  async function retry() {
    forget()
    await entries.load()
    if (!entries.error.value) saves.forget()
  }

  function discard() {
    entries.discard()
    saves.forget()
  }

  /** Waits for a running save, asks about unsaved scores, then calls `go`. Returns whether the user agreed. */
  async function unlessStaying(go: () => unknown = () => {}) {
    await until(isBusy).toBe(false)
    if (!(await canLeave())) return false
    if (isUnsaved.value) discard()
    forget()
    await go()
    return true
  }

  async function showTab(next: GradeTab) {
    if (next !== tab.value) await unlessStaying(() => (tab.value = next))
  }
  /** Saves all changed entries, or just the given one, in one request. Returns whether they were saved. */
  async function save(one?: GradeEntry) {
    if (isBusy.value || !exam.value) return false
    forget()
    // New score limits also change grades on other pages of the list. If these can't be loaded, save at least the typed scores.
    const takesAll = !one && newBands.concernOthers.value
    if (takesAll && !(await write.run(newBands.readOthers)) && !isUnsaved.value) return false
    const wanted = () =>
      one
        ? entries.changed.value.filter(({ id: entryId }) => entryId === one.id)
        : [...entries.changed.value, ...newBands.regraded.value]
    const changed = wanted()
    if (!changed.length && !saves.isUnanswered.value) {
      if (takesAll) await refresh('등급이 달라지는 회원이 없습니다.', [])
      return true
    }
    if (entries.leftovers.value.length) {
      // Show a message near the button: on a phone the notice about removed subjects is out of sight.
      problem.value = LEAVE_OUT_FIRST
      return false
    }
    if ((problem.value = wrongScore(changed))) return false
    if (changed.some(({ published_at }) => published_at)) {
      if (!(await settleEarlier())) return false
      begin('save', wanted())
      return false
    }
    const body = () => ({ exam_revision: exam.value!.revision, entries: wanted().map(changesOf) })
    const isSaved = await write.run(
      () => saves.save(body),
      async () => {
        noteTime()
        await refresh('변경 내용을 저장했습니다.', wanted())
      },
    )
    if (write.problem.value === 'conflict') conflict.raise()
    return isSaved
  }
  /** Repeats an unanswered save first. Otherwise the next action would mistake its result for a colleague's change. */
  async function settleEarlier() {
    if (!saves.isUnanswered.value) return true
    return write.run(() => saves.save(() => ({ exam_revision: exam.value!.revision, entries: [] })))
  }
  /** Returns an error that names the first member with an invalid score. */
  function wrongScore(given: GradeEntry[]) {
    for (const entry of given)
      for (const subject of exam.value?.subjects ?? []) {
        const text = scoreProblem(subject, entry.answers[subject.id])
        if (text) return `${entries.distinctName(entry)} ${subject.name}: ${text}`
      }
    return ''
  }
  function noteTime() {
    savedAt.value = writtenTime(new Date()).slice(-'HH:mm'.length)
  }
  /** Returns the entry as stored on the server, including entries on other pages. */
  function storedOf(entry: GradeEntry) {
    const isSame = (one: GradeEntry) => one.id === entry.id
    const elsewhere = newBands.others.value?.find(isSame) ?? choice.rows.value.find(isSame)
    return entries.originals.value[entry.id] ?? elsewhere ?? entry
  }
  function changesOf(entry: GradeEntry) {
    return diffGradeEntry(storedOf(entry), entry)
  }
  /** Opens the dialog that confirms the changes before they are saved. */
  function begin(action: 'save' | 'confirm', selected: GradeEntry[]) {
    const regraded = Object.fromEntries(
      selected.map((entry) => [entry.id, regradedText(exam.value!, storedOf(entry), entry)]),
    )
    task.value = {
      action,
      selected,
      changes: selected.map(changesOf),
      regraded,
      shown: entries.rows.value,
    }
  }
  async function refresh(message: string, done: GradeEntry[]) {
    entries.settle(done.map(changesOf))
    newBands.settle(done)
    choice.clear()
    await entries.load()
    status.value = message
  }

  function leaveOut() {
    entries.leaveOut()
    forget()
  }

  function resolve(keepsMine: boolean) {
    if (!conflict.resolve(keepsMine)) return
    saves.forget()
    forget()
    choice.clear()
    status.value = keepsMine
      ? '최신 정보를 반영하고 내 입력을 유지했습니다. 확인한 뒤 저장해 주세요.'
      : '최신 성적을 불러왔습니다.'
  }

  async function act(action: GradeAction) {
    if (action === 'confirm') {
      if (isBusy.value) return
      forget()
      if (!(await settleEarlier())) return
      const selected = choice.edited()
      if ((problem.value = wrongScore(selected))) return
      begin(action, selected)
    } else if (
      action === 'close' &&
      isSettled() &&
      (entries.changed.value.length || newBands.concernOthers.value)
    ) {
      // Unsaved grades must be saved first: a closed exam doesn't accept them any more.
      problem.value = SAVE_FIRST
    } else if (isSettled()) task.value = { action, selected: choice.rows.value, shown: entries.rows.value }
  }

  function acted(message: string, done?: GradeEntry[]) {
    const { action, selected = [] } = task.value ?? {}
    if (action === 'save') noteTime()
    if (action === 'publish' || action === 'unpublish')
      corrected.value = correctedResults(exam.value!, selected, action === 'unpublish')
    if (action === 'cancel' && exam.value!.counts.published) corrected.value = hiddenResults(exam.value!.date)
    if (action === 'reopen') corrected.value = undefined
    return refresh(message, done ?? selected)
  }
  /**
   * Called after an action was refused as outdated. Unsaved edits must not overwrite a colleague's changes unseen, so both are
   * shown.
   */
  async function outdated() {
    if (isDirty.value) return conflict.raise()
    choice.clear()
    await entries.load()
  }
  async function copied({ id: examId }: Pick<GradeExam, 'id'>) {
    notify.success(applyCurrentMemberTitle(COPIED))
    await router.push({ name: 'GradeDetail', params: { code, examId } })
  }
  function deleted() {
    return router.replace({ name: 'GradeManagement', params: { code } })
  }

  /** Whether an action can start: nothing is running and there are no unsaved scores. Otherwise shows the reason. */
  function isSettled(otherwise = SAVE_FIRST) {
    if (isBusy.value) return false
    forget()
    if (isUnsaved.value) problem.value = otherwise
    return !isUnsaved.value
  }

  async function exportChosen(format: 'pdf' | 'xlsx' | 'csv') {
    if (!isSettled()) return
    const entries = toRevisionRefs(choice.rows.value)
    await file.save(() => api.export(code, id, { format, entries }), `성적표.${format}`)
  }
}
