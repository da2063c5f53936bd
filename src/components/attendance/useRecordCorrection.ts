import { proxyRefs, ref, shallowRef } from 'vue'
import { readAttendanceRoster, saveAttendance } from '@/api/attendance'
import { createRecordEdits } from '@/composables/recordEdits'
import { useWrite } from '@/composables/useWrite'
import { useNotifications } from '@/core/overlay/notifications'
import type { MonthRow } from './monthRows'
import { recordEdit, recordForm, type AttendanceRecordEdit, type OpenedRecord } from './recordEdit'
import { memberKeyOf, normalizeLeaveTime } from './rosterRows'
import { createMakeupReminder } from './standingMakeups'

const FAILED = '출결 기록을 저장하지 못했습니다. 다시 시도해 주세요.'
const UNCLEAR = '저장 결과를 확인하지 못했습니다. 출결 기록을 확인한 뒤 다시 시도해 주세요.'

function entryOf(record: OpenedRecord) {
  const { status, time, leave_time, reason } = recordEdit(recordForm(record))
  return { status, time, leave_time, reason }
}

interface CorrectionOptions {
  allowed: () => boolean
  /** The record is saved, or may be: what shows it has to read anew. */
  saved: () => unknown
  /** The dialog has gone, and a make-up class is wanted for this absence. */
  makeUp: (absence: OpenedRecord) => unknown
}

/** The dialog that corrects one cell of a monthly table, from the press to the saved record. */
export function useRecordCorrection(center: string, lesson: string, options: CorrectionOptions) {
  const notify = useNotifications()
  const isOpen = ref(false)
  const record = shallowRef<OpenedRecord>()
  const edits = createRecordEdits<ReturnType<typeof entryOf>>(FAILED, { status: '출결 상태', reason: '사유' })
  const remindOfMakeups = createMakeupReminder(center, lesson)
  let absence: OpenedRecord | undefined
  /** The month behind the dialog may be an old one by now. */
  let isOutdated = false
  const writing = useWrite(UNCLEAR, { uncertain: UNCLEAR })
  return proxyRefs({
    isOpen,
    record,
    saving: writing.busy,
    error: writing.error,
    open,
    save,
    makeUp,
    afterLeave,
  })

  function open(row: MonthRow, date: string) {
    if (!options.allowed() || writing.busy.value) return
    writing.reset()
    edits.clear()
    record.value = {
      memberId: row.member_id,
      memberName: row.member_name,
      date,
      status: row.records[date] ?? '',
      time: row.attendance_times[date],
      leave_time: row.leave_times[date],
      reason: row.reasons[date],
    }
    isOpen.value = true
  }

  async function save(edit: AttendanceRecordEdit) {
    const opened = record.value
    if (!options.allowed() || !opened) return
    const { memberId: member_id, memberName, date } = edit
    await writing.run(
      async () => {
        const entry = await edits.layOver(readEntry(opened), entryOf(edit), entryOf(opened))
        if (opened.status === '결석' && entry.status !== '결석') await remindOfMakeups(date, [memberName])
        return saveAttendance(center, lesson, date, [{ member_id, ...entry }])
      },
      () => {
        notify.success('수정 완료')
        isOutdated = true
        isOpen.value = false
      },
    )
    // People are sent to the records to see what became of it.
    isOutdated ||= writing.problem.value === 'uncertain'
  }

  /** The month was read a while ago: the member may have come or gone since. */
  async function readEntry(opened: OpenedRecord) {
    const { records } = await readAttendanceRoster(center, lesson, opened.date)
    const found = records.find((one) => memberKeyOf(one) === String(opened.memberId))
    if (!found) return entryOf(opened)
    const { status, time, leave_time, reason } = found
    return entryOf({ ...opened, status, time, leave_time: normalizeLeaveTime(leave_time), reason })
  }

  function makeUp(opened: OpenedRecord) {
    absence = { ...opened }
    isOpen.value = false
  }

  function afterLeave() {
    // By now the focus is back on the cell: what loads keeps it there.
    if (isOutdated) options.saved()
    isOutdated = false
    if (isOpen.value) return
    record.value = undefined
    if (absence) options.makeUp(absence)
    absence = undefined
  }
}
