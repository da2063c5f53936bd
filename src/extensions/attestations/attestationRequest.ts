/*
 * Checks the input of the certificate form and turns it into the body for the preview. Validation
 * works on the raw form and reports problems by field; an empty result means that the form can be
 * normalised and sent. Tuition uses a period and selected payments, the other kinds a reference
 * date.
 */
import { todayInSeoul } from '@/utils/dates'
import { ATTESTATION_KINDS, type AttestationKind } from './records'

export interface AttestationForm {
  kind: AttestationKind | ''
  person_id: string
  purpose: string
  reference_date: string
  period_start: string
  period_end: string
  selected_detail_ids: string[]
}
type Field = 'kind' | 'person_id' | 'purpose' | 'period' | 'selected_detail_ids' | 'reference_date'
export type AttestationProblems = Partial<Record<Field, string>>

/**
 * The message below repeats this number, so change both together.
 */
const MOST_PURPOSE = 100

/** Builds the request body. Contains only the fields that the kind of certificate uses. */
export function normalizeAttestationRequest(form: AttestationForm) {
  const { kind, person_id, purpose, reference_date, period_start, period_end, selected_detail_ids } = form
  const base = { kind, person_id: String(person_id ?? ''), purpose: purpose.trim() }
  if (kind !== 'tuition') return { ...base, reference_date }
  // Sorts as numbers: "12", "3", "7" become 3, 7, 12, where sorting the strings would leave 12
  // first. `map` has made a new array, so the form keeps its order.
  const ids = selected_detail_ids.map(Number).sort((one, other) => one - other)
  return { ...base, period_start, period_end, selected_detail_ids: ids }
}
export type AttestationRequest = ReturnType<typeof normalizeAttestationRequest>

/**
 * Returns the errors by field. Set `needsLines` to `false` before the payments have been loaded, when none
 * can be selected yet.
 */
export function validateAttestationRequest(form: AttestationForm, needsLines = true): AttestationProblems {
  const problems: AttestationProblems = {}
  const purpose = form.purpose.trim()
  if (!ATTESTATION_KINDS.some(({ value }) => value === form.kind))
    problems.kind = '증명서 종류를 선택해 주세요.'
  if (!form.person_id) problems.person_id = '발급 대상을 선택해 주세요.'
  if (!purpose) problems.purpose = '제출 용도를 입력해 주세요.'
  else if (purpose.length > MOST_PURPOSE) problems.purpose = '제출 용도는 100자 이내로 입력해 주세요.'
  // Any other kind, even an empty one, takes the second branch and needs today's date in Seoul.
  if (form.kind === 'tuition') {
    const period = periodProblem(form)
    if (period) problems.period = period
    if (needsLines && !form.selected_detail_ids.length)
      problems.selected_detail_ids = '증명서에 포함할 납입 내역을 선택해 주세요.'
  } else if (form.reference_date !== todayInSeoul())
    problems.reference_date = '현재 재원·재직 상태는 오늘을 기준으로 확인할 수 있습니다.'
  return problems
}

function periodProblem({ period_start, period_end }: AttestationForm) {
  if (!period_start || !period_end) return '납입 기간의 시작일과 종료일을 선택해 주세요.'
  // Dates written as YYYY-MM-DD sort correctly as text. Equal dates pass, so a period may be a
  // single day.
  if (period_start > period_end) return '종료일은 시작일보다 빠를 수 없습니다.'
  return period_end > todayInSeoul() ? '납입 기간은 오늘까지 선택할 수 있습니다.' : ''
}
