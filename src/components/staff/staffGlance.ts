import type { Staff } from '@/api/staff'
import { formatWon } from '@/utils/won'

/** Shows the six digits of the birth date and replaces the other digits with asterisks. */
export function maskResidentNumber(number: string) {
  const hyphen = number.indexOf('-')
  let digits = 0
  return number.replace(/\d/g, (digit, at: number) =>
    ++digits > 6 || (hyphen >= 0 && at > hyphen) ? '*' : digit,
  )
}

export function formatSalaryText(salary: Staff['salary']) {
  const text = String(salary ?? '').trim()
  const figures = text.replaceAll(',', '')
  return /^\d+$/.test(figures) ? formatWon(figures) : text || '-'
}

export const insuranceText = (value: Staff['insurances']) =>
  typeof value === 'boolean' ? (value ? '가입' : '미가입') : value

/** Returns an employee's known payroll data. */
export function payrollFacts(staff: Partial<Staff>) {
  const account = [staff.bank, staff.bank_number, staff.bank_name && `예금주 ${staff.bank_name}`]
  return [
    { label: '주민등록번호', text: staff.resident_number && maskResidentNumber(staff.resident_number) },
    { label: '4대보험', text: insuranceText(staff.insurances) },
    { label: '급여 형태', text: staff.salary_form },
    { label: '급여', text: staff.salary && formatSalaryText(staff.salary) },
    { label: '급여 계좌', text: account.filter(Boolean).join(' · ') },
  ].filter(({ text }) => text)
}
