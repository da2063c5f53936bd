import { computed, ref, watch, type Ref } from 'vue'
import { BLOCKED, useModalLeaveGuard } from '@/composables/useFormLeaveGuard'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { useDialogResult } from '@/composables/useDialogResult'
import { usePdfWindow } from '../shared/usePdfWindow'
import { useToolAction } from '@/composables/useToolAction'
import { useToolFile } from '../shared/useToolFile'
import { changesRecord } from '../shared/useToolLeaveGuard'
import { certificatesApi as api, FAILED } from './api'
import { toNewIssueData } from './issueData'
import type { CertificateIssueData, Id } from './records'

/** Logic of the dialog for an issued certificate. It is loaded again after each change. */
export function useIssued(options: {
  code: string
  open: Ref<boolean>
  id: Ref<Id | undefined>
  changed: () => unknown
  start: (data: CertificateIssueData, from: { id: Id; correct: boolean }) => unknown
}) {
  const { code, open, id, changed } = options
  const {
    data: record,
    loading,
    error: readError,
    reload,
    refresh,
  } = useLoad({
    key: id,
    open,
    read: (wanted, signal) => api.detail(code, wanted, signal),
    failure: FAILED,
    showsServerReason: true,
  })
  const hasPdf = computed(
    () =>
      !!record.value &&
      record.value.has_pdf !== false &&
      ['issued', 'cancelled', 'corrected'].includes(record.value.status),
  )
  const pdf = useLoad({
    key: () => hasPdf.value && record.value!.id,
    open,
    read: (wanted, signal) => api.issuePdf(code, wanted, 'preview', signal),
    failure: FAILED,
    showsServerReason: true,
  })

  const note = ref('')
  let savedNote: string | undefined
  const isNoteChanged = computed(() => !!record.value && note.value !== (record.value.note ?? ''))
  watch(
    record,
    (now, before) => {
      // Keep a note that the user is writing while the certificate reloads.
      const isOwn = now && now.id === before?.id && ![before.note ?? '', savedNote].includes(note.value)
      if (now && !isOwn) note.value = now.note ?? ''
      savedNote = undefined
    },
    { flush: 'sync' },
  )

  const writing = useToolAction({ failure: FAILED, isIdempotent: false })
  const copying = useWrite(FAILED, { busy: writing.busy, uncertain: false })
  const file = useToolFile(() => id.value)
  const window = usePdfWindow()
  const busy = computed(() => writing.busy.value || file.busy.value)
  const refusal = ref('')
  const { finish, afterLeave } = useDialogResult(open, () => {})
  const { model, canLeave } = useModalLeaveGuard({
    open,
    dirty: isNoteChanged,
    busy,
    guardUpdate: changesRecord,
    onBlocked: () => (refusal.value = BLOCKED),
  })
  watch([open, id, busy], forget)
  const fileName = computed(() => `${record.value?.recipient_name}_${record.value?.title}.pdf`)

  return {
    record,
    loading,
    readError,
    reload,
    hasPdf,
    pdf: pdf.data,
    isPdfLoading: pdf.loading,
    pdfError: pdf.error,
    reloadPdf: pdf.reload,
    note,
    isNoteChanged,
    model,
    afterLeave,
    busy,
    isWriting: writing.busy,
    error: computed(() => writing.error.value || copying.error.value || file.error.value || refusal.value),
    fileName,
    show,
    download: () => save('download'),
    print,
    saveNote,
    retry,
    copy,
    loadAgain,
  }

  function forget() {
    refusal.value = ''
  }

  async function show(other: Id) {
    if (!(await canLeave())) return
    writing.reset()
    file.reset()
    id.value = other
  }

  async function save(action: 'download' | 'print', use?: typeof window.show) {
    const shown = record.value
    if (!shown || busy.value) return false
    writing.reset()
    const isMade = await file.save(() => api.issuePdf(code, shown.id, action), fileName.value, use)
    // The server has added the download or printing to the certificate's log.
    if (isMade) void refresh()
    return isMade
  }

  async function print() {
    if (busy.value) return
    window.open()
    if (!(await save('print', window.show))) window.close()
  }

  async function write(send: () => Promise<unknown>) {
    file.reset()
    const isDone = await writing.act(send, () => {})
    // Reload even after a request without a response: it may have succeeded.
    if (isDone || writing.isOutdated()) await loadAgain()
  }
  async function loadAgain() {
    changed()
    await reload()
  }

  async function saveNote() {
    const text = note.value
    await write(async () => {
      await api.note(code, record.value!.id, text)
      savedNote = text
    })
  }
  function retry() {
    return write(() => api.retry(code, record.value!.batch_id))
  }

  /** Opens the wizard with this certificate's data. With `correct`, the new certificate replaces this one. */
  async function copy(correct: boolean) {
    const shown = record.value
    if (!shown || busy.value || !(await canLeave())) return
    file.reset()
    writing.reset()
    await copying.run(
      () => api.copy(code, shown.id),
      (data) =>
        finish(() => options.start(toNewIssueData(data, shown.id, correct), { id: shown.id, correct })),
    )
  }
}
