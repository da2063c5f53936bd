import type { CenterSettingAnswer, CenterSettingRecord } from '@/api/centerSettings'
import { normalizeColorSkin } from '@/core/center/centerAppearance'
import { formatBusinessNumber } from '@/utils/businessNumber'
import { formatPhoneNumber } from '@/utils/phone'

const DEFAULTS: CenterSettingRecord = {
  center_name: '',
  contact: '',
  address: '',
  address_detail: '',
  member_title: '회원',
  color_skin: 'default',
  attendance_card_format: 'disabled',
  bank_name: '',
  account_holder: '',
  account_number: '',
  popbill_id: '',
  popbill_corp_num: '',
  sender_number: '',
  gdrive_folder_id: '',
  gdrive_folder_name: '',
  gcal_calendar_id: '',
  attendance_alert_type: 'none',
  payment_alert_type: 'none',
  transport_alert_type: 'none',
  language: 'ko',
}
type Field = keyof CenterSettingRecord
const FIELDS = Object.keys(DEFAULTS) as Field[]

/** Maximum lengths of the texts on the server. */
export const LIMITS = {
  center_name: 50,
  address: 120,
  address_detail: 80,
  bank_name: 30,
  account_holder: 30,
  account_number: 40,
} as const

const STORED_FORMS: { [Key in Field]?: (text: string) => string } = {
  ...Object.fromEntries(Object.entries(LIMITS).map(([field, limit]) => [field, cutTo(limit)])),
  contact: formatPhoneNumber,
  color_skin: normalizeColorSkin,
  popbill_id: cutTo(40),
  popbill_corp_num: formatBusinessNumber,
  sender_number: cutTo(20),
}

function cutTo(limit: number) {
  return (text: string) => text.slice(0, limit)
}

/** Returns the form's values for a record, with defaults for missing fields. */
export function settingForm(record: CenterSettingAnswer = {}): CenterSettingRecord {
  const given: CenterSettingAnswer = {
    ...record,
    center_name: record.center_name ?? record.center?.center_name,
  }
  const form = { ...DEFAULTS }
  for (const field of FIELDS) {
    const text = String(given[field] ?? DEFAULTS[field])
    form[field] = STORED_FORMS[field]?.(text) ?? text
  }
  return form
}

/**
 * Returns the record to save. An unedited phone number is sent back exactly as stored, because its format may
 * be foreign or old.
 */
export function settingRequest(form: CenterSettingRecord, current: CenterSettingAnswer): CenterSettingRecord {
  const request = settingForm(form)
  if (form.contact === settingForm(current).contact) request.contact = current.contact ?? ''
  return request
}

const same = (value: string) => ({ value, label: value })
const MEMBER_TITLES = '회원 원생 관원 수강생 이용자 학생 수련생 단원 교육생 고객 팀원 크루 멤버'
  .split(' ')
  .map(same)

/** Returns the choices of member titles, including the current one if it is no longer offered. */
export const memberTitleChoices = (current: string) =>
  !current || MEMBER_TITLES.some(({ value }) => value === current)
    ? MEMBER_TITLES
    : [...MEMBER_TITLES, same(current)]

export const CARD_FORMATS = [
  { value: 'disabled', label: '사용 안 함' },
  { value: 'qr', label: 'QR 코드' },
  { value: 'barcode', label: '바코드' },
]

export const ALERT_CHANNELS = [
  { value: 'none', label: '미전송' },
  { value: 'sms', label: '문자' },
  { value: 'kakao', label: '알림톡' },
  { value: 'push', label: '앱푸시' },
]
