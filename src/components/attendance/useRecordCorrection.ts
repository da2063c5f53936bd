import { proxyRefs, ref, shallowRef } from 'vue'
import { saveAttendance } from '@/api/attendance'
import { useWrite } from '@/composables/useWrite'
import { useNotifications } from '@/core/overlay/notifications'
import type { MonthRow } from './monthRows'
import type { AttendanceRecordEdit, OpenedRecord } from './recordEdit'

const UNCLEAR = '저장 결과를 확인하지 못했습니다. 출결 기록을 확인한 뒤 다시 시도해 주세요.'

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

  async function save({ memberId: member_id, memberName: _name, date, ...entry }: AttendanceRecordEdit) {
    if (!options.allowed()) return
    await writing.run(
      () => saveAttendance(center, lesson, date, [{ member_id, ...entry }]),
      () => {
        notify.success('수정 완료')
        isOutdated = true
        isOpen.value = false
      },
    )
    // People are sent to the records to see what became of it.
    isOutdated ||= writing.problem.value === 'uncertain'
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
