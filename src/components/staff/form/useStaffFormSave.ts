import { changeStaff, createStaff, listStaff, readStaff, type Staff, type StaffKey } from '@/api/staff'
import { askForNamesakes } from '@/components/shared/person-form/askForNamesakes'
import {
  checkNewNumber,
  SAVE_FAILED,
  usePersonSave,
  type SentPhoto,
} from '@/components/shared/person-form/usePersonSave'
import { withholdsTags } from '@/components/shared/person-form/usePersonForm'
import { createRecordEdits } from '@/composables/recordEdits'
import { useAsk } from '@/core/overlay/ask'
import { readIfPossible } from '@/core/readIfPossible'
import { isSavedAs } from '@/utils/isSavedAs'
import { validateResidentNumber } from './residentNumber'
import { STAFF_FIELD_LABELS, staffPayload, staffValues, type StaffFormState } from './staffFormState'
import type { StaffForm } from './useStaffForm'

const UNCERTAIN = '저장 결과를 확인하지 못했습니다. 직원 목록에서 등록 여부를 확인해 주세요.'

interface SaveOptions {
  saved: () => unknown
  /** Opens the employee whom an earlier request without a clear response has created. */
  show: (staff: Staff, isComplete: boolean) => void
}

/** Saves the staff form. An edit keeps changes that a colleague has made to the record meanwhile. */
export function useStaffFormSave(staff: StaffForm, { saved, show }: SaveOptions) {
  const { center, id } = staff
  const ask = useAsk()
  const edits = createRecordEdits<StaffFormState>(SAVE_FAILED, STAFF_FIELD_LABELS)

  return usePersonSave<SentStaff, Staff>(staff, {
    center,
    kind: 'staff',
    id,
    labels: STAFF_FIELD_LABELS,
    uncertain: () => UNCERTAIN,
    check,
    send,
    sentValues: () => sentValues(staff.form, !!staff.photo),
    storedValues: (found) => sentValues(staffValues(found), !!(found.photo_url || found.photo)),
    findNamesakes,
    isMeant,
    saved,
    show,
  })

  /**
   * Returns the errors by field. An unchanged resident registration number is always valid, even if it is
   * incomplete.
   */
  function check(): Record<string, string> {
    const { resident_number, staff_id } = staff.form
    const isFine = resident_number === staff.filled.resident_number || validateResidentNumber(resident_number)
    return {
      ...checkNewNumber('staff_id', '직원번호', id ? '' : staff_id),
      ...(!isFine && { resident_number: '주민등록번호를 확인해 주세요.' }),
    }
  }

  async function send(photo: SentPhoto, signal: AbortSignal) {
    if (!id) {
      await createStaff(center, staffPayload(staff.form, false, photo), signal)
      return undefined
    }
    const reading = readStaff(center, id, signal)
    const present = reading.then(staffValues)
    const form = await edits.mergeWithoutBlanks(present, { ...staff.form }, staff.filled)
    const isUntold = [staff.record.data!, await reading].some(withholdsTags)
    if (isUntold && !edits.hasEdited((field) => field === 'tags')) delete form.tags
    await changeStaff(center, id, staffPayload(form, true, photo), signal)
    return id
  }

  async function findNamesakes({ name, tel }: SentStaff, signal: AbortSignal) {
    const alike = (await listStaff(center, signal)).filter((found) => isSavedAs(found, { name, tel }))
    return Promise.all(alike.map((found) => readStaff(center, found.id, signal)))
  }

  async function isMeant(sent: SentStaff, told: Set<StaffKey>) {
    if (id || (!sent.tel && !sent.birth)) return true
    const listed = await readIfPossible((signal) => listStaff(center, signal))
    return askForNamesakes(ask, sent, listed ?? [], told, {
      title: '이미 있는 직원이 아닌가요?',
      numberOf: ({ staff_id }) => staff_id,
      advice: '다시 온 직원은 예전 기록에서 상태를 재직으로 바꿔 주세요.',
    })
  }
}

/**
 * Returns the values that are sent for a new employee. After a request without a response, they are compared with the stored
 * employees, to find the one that it may have created.
 */
const sentValues = ({ staff_id, photo_url: _stored, ...values }: StaffFormState, hasPhoto: boolean) => ({
  ...values,
  // Without a number, the server assigns the next one.
  staff_id: staff_id || undefined,
  hasPhoto,
})
type SentStaff = ReturnType<typeof sentValues>
