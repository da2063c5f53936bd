import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { memberReportsApi as api } from '../api'
import type { MemberReport, MemberReportEntry, ReportEntryContent, ReportKind } from '../records'

export type EntryEditorState = ReturnType<typeof useEntryEditor>
type Form = Omit<ReportEntryContent, 'revision' | 'state' | 'refresh'>

const KEPT = '내 입력을 유지했습니다. 최신 기록과 담당자를 확인하고 저장해 주세요.'
const UNREAD = ' 최신 내용을 불러오지 못했습니다. 다시 시도해 주세요.'

/** State of the editor for one member's report, including conflicts with a colleague's version. */
export function useEntryEditor(options: {
  open: Ref<boolean>
  code: string
  id: string
  cancelled: boolean
}) {
  const { open, code, id } = options
  const entry = shallowRef<MemberReportEntry>()
  const form = ref<Form>({ summary: '', included: [], evaluator_id: null, reason: '' })
  const baseline = ref('')
  /** The server's version after a conflict; undefined without one. */
  const latest = shallowRef<MemberReportEntry>()
  const hint = ref('')
  const saves = createSavesInOrder({
    send: (content: ReportEntryContent) => api.save(code, id, content),
    // Keep the new revision for later attempts, in case the server refuses the next save.
    follow: ({ revision }) => (entry.value = { ...entry.value!, revision }),
  })

  const {
    data,
    loading,
    error: loadError,
    reload,
  } = useLoad({
    open,
    key: id,
    read: (entryId, signal) => api.entry(code, entryId, signal),
    failure: '리포트를 불러오지 못했습니다. 다시 시도해 주세요.',
    showsServerReason: true,
  })
  watch(data, (answer) => answer && apply(answer), { flush: 'sync' })

  const write = useWrite('리포트를 저장하지 못했습니다. 다시 시도해 주세요.', {
    uncertain: UNCERTAIN_BUT_REPEATABLE,
  })
  const { busy, fields } = write
  const canEdit = computed(() => !!entry.value?.can_edit && !options.cancelled)
  return {
    entry,
    form,
    latest,
    loading,
    loadError,
    reload,
    busy,
    fields,
    error: computed(() => hint.value || write.error.value),
    canEdit,
    isDirty: computed(() => canEdit.value && JSON.stringify(form.value) !== baseline.value),
    preview: computed(() => entry.value && previewOf(entry.value, form.value)),
    save: (state: MemberReportEntry['state'], done: (saved: MemberReportEntry) => unknown) =>
      send({ state }, done),
    refresh: (done: (saved: MemberReportEntry) => unknown) => send({ refresh: true }, done),
    takeLatest,
    keepInput,
  }

  function apply(answer: MemberReportEntry, reason = '') {
    const { summary, included, evaluator_id } = answer
    entry.value = answer
    form.value = { summary, included: [...included], evaluator_id, reason }
    baseline.value = JSON.stringify(form.value)
    latest.value = undefined
    saves.forget()
  }

  async function send(
    change: { state: MemberReportEntry['state'] } | { refresh: true },
    done: (saved: MemberReportEntry) => unknown,
  ) {
    if (!canEdit.value || latest.value || busy.value) return
    hint.value = ''
    const isSaved = await write.run(
      () => saves.save(() => ({ ...form.value, ...change, revision: entry.value!.revision })),
      (saved) => {
        // Updated records still have to be checked and saved, so the reason for the correction is kept.
        apply(saved, 'refresh' in change ? form.value.reason : '')
        return done(saved)
      },
    )
    if (!isSaved && write.problem.value === 'conflict') await readLatest()
  }

  async function readLatest() {
    try {
      latest.value = await api.entry(code, id)
    } catch {
      hint.value = write.error.value + UNREAD
    }
  }

  /** Discards the edits and continues with the server's version. */
  function takeLatest() {
    if (latest.value) apply(latest.value)
    hint.value = ''
    write.reset()
  }

  /** Keeps the edits, and bases the next save on the server's version. */
  function keepInput() {
    const found = latest.value
    if (!found) return
    const { summary, evaluator_id, reason, included } = form.value
    const isAvailable = (kind: ReportKind) => found.sources.sections[kind]?.available
    apply(found)
    form.value = { summary, included: included.filter(isAvailable), evaluator_id, reason }
    write.reset()
    hint.value = KEPT
  }
}

/** Returns the report as it would look after saving: the included sections that the user may see. */
export function previewOf(
  entry: MemberReportEntry,
  { summary, included }: Pick<Form, 'summary' | 'included'>,
) {
  const shown = Object.entries(entry.sources.sections).filter(
    ([kind, { available }]) => available && included.includes(kind as ReportKind),
  )
  return { ...entry.result, summary, sections: Object.fromEntries(shown) } satisfies MemberReport
}
