import type { Member, MemberAlertType, MemberLessonSchedule, MemberStatus } from '@/api/members'
import type { Prospect } from '@/api/prospects'
import { todayInSeoul } from '@/utils/dates'
import { formatPhoneNumber } from '@/utils/phone'
import { OPTIONAL_FIELDS, personBody, tagKeys, type PersonFormState } from './usePersonForm'
import type { SentPhoto } from './usePersonSave'

/** Fields of the member form and of every request that saves a whole member. */
export interface MemberFormState extends PersonFormState {
  member_id: string
  tel_relation: string
  school: string
  status: MemberStatus
  attendance_alert_type: MemberAlertType
  payment_alert_type: MemberAlertType
  transport_alert_type: MemberAlertType
}

export const blankMember = (): MemberFormState => ({
  name: '',
  member_id: '',
  gender: '',
  birth: '',
  tel: '',
  tel_relation: '',
  sub_tel: '',
  sub_tel_relation: '',
  email: '',
  school: '',
  address: '',
  address_detail: '',
  tags: [],
  start_day: todayInSeoul(),
  end_day: '',
  end_reason: '',
  status: '이용중',
  attendance_alert_type: '',
  payment_alert_type: '',
  transport_alert_type: '',
  additional_info: '',
  photo_url: '',
})

/** Formats phone numbers as the phone inputs do. */
function withPhones(values: Partial<MemberFormState>) {
  for (const field of ['tel', 'sub_tel'] as const)
    if (values[field]) values[field] = formatPhoneNumber(values[field])
  return values
}

export function memberValues(member: Member): Partial<MemberFormState> {
  const fields = Object.keys(blankMember()) as (keyof MemberFormState)[]
  const values = Object.fromEntries(fields.map((field) => [field, member[field] ?? '']))
  return { ...values, member_id: String(member.member_id ?? ''), tags: tagKeys(member) }
}

export function prospectValues(prospect: Prospect): Partial<MemberFormState> {
  const { name, gender, birth, tel, email, school, note, memo } = prospect
  return withPhones({
    name: name ?? '',
    gender: gender ?? '',
    birth: birth ?? '',
    tel: tel ?? '',
    email: email ?? '',
    school: school ?? '',
    // Keep both texts: either may mention a child's allergy.
    additional_info: [...new Set([memo, note].map((text) => text?.trim()).filter(Boolean))].join('\n'),
  })
}

const REGISTRATION_FIELDS = ['name', 'birth', 'gender', 'tel', 'tel_relation', ...OPTIONAL_FIELDS]

export function registrationValues(fields: Record<string, unknown>): Partial<MemberFormState> {
  const given = REGISTRATION_FIELDS.filter((field) => typeof fields[field] === 'string')
  return withPhones(Object.fromEntries(given.map((field) => [field, fields[field]])))
}

/** The application or prospect from which a member is registered. The server links them. */
interface MemberOrigin {
  form_request_id?: string
  form_request_revision?: number
  prospect_id?: number
}

export function memberPayload({
  form,
  schedules,
  isUpdate,
  origin = {},
  photo = {},
}: {
  form: Partial<MemberFormState>
  schedules?: MemberLessonSchedule[]
  isUpdate: boolean
  origin?: MemberOrigin
  photo?: SentPhoto
}): FormData {
  const { tags, photo_url: _stored, ...fields } = form
  const entries = {
    ...(!isUpdate && origin),
    ...fields,
    tags: tags && JSON.stringify(tags),
    lesson_schedules: schedules && JSON.stringify(schedules),
    ...photo,
  }
  return personBody(entries, isUpdate, ['member_id', 'status'])
}
