import type { StaffAccessResource } from '@/core/center/staffAccessRules'
import { listOf } from '@/utils/listOf'
import type { CardNumber } from './cardNumber'
import type { LinkedAccount, UploadAnswer } from './members'
import { request } from './request'
import type { Tag } from './tags'

export type StaffKey = number | string

/** States that the form offers. Older records contain others with the same meaning. */
export const STAFF_STATUSES = ['재직', '휴직', '퇴사'] as const
const FORMER_STATUSES = ['퇴사', '퇴사처리', '근무종료']
export const isFormerEmployee = ({ status }: { status?: string | null }) =>
  FORMER_STATUSES.includes(status ?? '')

/** One employee of a centre. Dates are "YYYY-MM-DD". */
export interface Staff {
  id: number
  /** Number on the employee's card, not the record's key. */
  staff_id?: CardNumber
  name: string
  gender?: '남자' | '여자' | ''
  birth?: string | null
  /** Complete in the form only. All other screens mask it. */
  resident_number?: string
  tel?: string
  sub_tel?: string
  sub_tel_relation?: string
  email?: string
  address?: string
  address_detail?: string
  additional_info?: string
  status?: string
  start_day?: string | null
  end_day?: string | null
  end_reason?: string
  bank?: string
  /** Name of the bank account's holder, not of the bank. */
  bank_name?: string
  bank_number?: string
  salary_form?: '월급' | '주급' | '일급' | '시급' | ''
  /** Won */
  salary?: number | string | null
  insurances?: '가입' | '미가입' | '' | boolean | null
  photo_url?: string
  tags?: (number | string | Tag)[]
  tags_detail?: Tag[]
  linked_users?: LinkedAccount[]
  /** Field names of older records. */
  photo?: string
  tel_relation?: string
  phone_relation?: string
  relation?: string
  sub_phone_relation?: string
  emergency_relation?: string
}

export interface StaffPermissionAccount {
  membership_id: number | string
  name?: string
  username?: string
  role?: string
  /** Whether the account's permissions can be changed. */
  editable?: boolean
  /** Whether the account has lost its access because the employee left. */
  access_suspended?: boolean
}
/** One area or extension with its actions, as the editor shows them. */
export interface StaffPermissionResource extends Omit<StaffAccessResource, 'scope'> {
  label: string
  /** Labels by action, in the order of the checkboxes. */
  permission_labels: Record<string, string>
  scope?: StaffAccessResource['scope'] | null
  scope_options?: { value: string; label: string }[]
}
/** Permissions of one account in the centre or, with the mode "prelink", of an account that doesn't exist yet. */
export interface StaffPermissionGrant {
  mode?: 'account' | 'prelink'
  /** Whether permissions for a future account were ever saved. */
  configured?: boolean
  employment_status?: string
  accounts?: StaffPermissionAccount[]
  membership_id?: number | string | null
  /** Must be sent back unchanged with the next save. */
  revision?: unknown
  resources: StaffPermissionResource[]
}
export interface StaffPermissionChanges extends Pick<
  StaffPermissionGrant,
  'mode' | 'membership_id' | 'revision'
> {
  resources: Pick<StaffPermissionResource, 'key' | 'permissions' | 'scope'>[]
}

const SAVE_TIMEOUT = 120_000
const path = (id: StaffKey) => `/staff/${encodeURIComponent(id)}/`
const MULTIPART = { headers: { 'Content-Type': 'multipart/form-data' } }

export const listStaff = async (center: string, signal?: AbortSignal) =>
  listOf<Staff>(await request.get(center, '/staff/', { signal }))
/** Returns everybody who has a staff number, including former employees. */
export const listRegisteredStaff = async (center: string, signal?: AbortSignal) =>
  (await listStaff(center, signal)).map((staff) => ({
    number: staff.staff_id,
    name: staff.name,
    birth: staff.birth,
    record: staff,
    ...(isFormerEmployee(staff) && { left: '퇴사' }),
  }))
export async function readStaff(center: string, id: StaffKey, signal?: AbortSignal) {
  const staff = await request.get<Staff | undefined>(center, path(id), { signal })
  // A mistyped address may name one of the server's lists instead of an employee.
  if (!staff?.id) throw new Error('No staff record')
  return staff
}
/** Takes form data. The response isn't needed. */
export const createStaff = (center: string, body: FormData, signal: AbortSignal) =>
  request.post(center, '/staff/', body, { ...MULTIPART, timeout: SAVE_TIMEOUT, signal })
export const changeStaff = (center: string, id: StaffKey, body: FormData, signal: AbortSignal) =>
  request.post(center, `${path(id)}update-with-photo/`, body, { ...MULTIPART, timeout: SAVE_TIMEOUT, signal })
export const deleteStaff = (center: string, id: StaffKey) => request.delete(center, path(id))

export const changeStaffTags = (
  center: string,
  change: { staff_ids: StaffKey[]; add_tag_ids: Tag['id'][]; remove_tag_ids: Tag['id'][] },
) => request.post<{ detail?: string }>(center, '/staff/bulk-update/', change)
/** `errors`: one text for each employee who wasn't deleted. */
export const deleteStaffMembers = (center: string, staffIds: StaffKey[]) =>
  request.post<{ deleted?: number; errors?: string[] }>(center, '/staff/bulk-delete/', {
    staff_ids: staffIds,
  })
export function uploadStaff(center: string, workbook: File) {
  const body = new FormData()
  body.append('file', workbook)
  return request.post<UploadAnswer>(center, '/staff/bulk-upload/', body, MULTIPART)
}

/** Unlinks one account, or all accounts if `userId` is undefined. */
export const unlinkStaffAccounts = (center: string, id: StaffKey, userId?: number) =>
  request.post(center, `${path(id)}unlink/`, userId === undefined ? { all: true } : { user_id: userId })
/** A refusal may carry the code "staff_permissions_required". */
export const createStaffInvite = (center: string, staffId: string, hours: number) =>
  request.post<{ url?: string; path?: string }>(center, '/invites/create/', {
    target_type: 'staff',
    target_id: staffId,
    ttl_hours: hours,
    membership_role: 'staff',
  })

/** The server chooses the account if `membership` is missing. */
export const readStaffPermissions = (
  center: string,
  id: StaffKey,
  membership?: number | string,
  signal?: AbortSignal,
) =>
  request.get<StaffPermissionGrant>(center, `${path(id)}permissions/`, {
    params: membership === undefined || membership === '' ? {} : { membership_id: membership },
    signal,
  })
export const changeStaffPermissions = (center: string, id: StaffKey, changes: StaffPermissionChanges) =>
  request.patch<StaffPermissionGrant>(center, `${path(id)}permissions/`, changes)
