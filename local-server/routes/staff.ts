import type { StaffPermissionChanges, StaffPermissionGrant } from '../../src/api/staff'
import { check, fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { takePeople } from '../core/uploadedPeople'
import { entered, memberships, resources, staffAccess } from '../tables/centers'
import { employees, currentStaff, shownEmployee, type Employee } from '../tables/employees'
import { PERMISSIONS } from '../tables/permissions'
import { changedTags } from '../tables/tags'
import { toolUsage } from '../tables/tools'
import { uploaded } from './files'

const RULES = { name: { required: true, max: 20 }, gender: { one: ['남자', '여자', ''] } }
const SPREADSHEET: Record<string, keyof Employee> = {
  이름: 'name',
  성별: 'gender',
  생년월일: 'birth',
  전화번호: 'tel',
  '주 연락처': 'tel',
  연락처: 'tel',
  휴대폰: 'tel',
  '추가 전화번호': 'sub_tel',
  '보조 연락처': 'sub_tel',
  '추가 연락처': 'sub_tel',
  '추가 전화번호 관계': 'sub_tel_relation',
  이메일: 'email',
  주소: 'address',
  상세주소: 'address_detail',
  상태: 'status',
  입사일: 'start_day',
  퇴사일: 'end_day',
  '퇴사 사유': 'end_reason',
  '추가 정보': 'additional_info',
  은행: 'bank',
  예금주: 'bank_name',
  계좌번호: 'bank_number',
  '급여 형태': 'salary_form',
  급여: 'salary',
  '4대보험 가입 여부': 'insurances',
}

/** Converts a multipart request to stored fields: parses the tags from JSON, and replaces an upload by the photo's address. */
const kept = (
  { position_tags, photo_upload_id, delete_photo, staff_id: _number, ...body }: Record<string, any>,
  call: Call,
) => ({
  ...body,
  ...(position_tags && { tags: JSON.parse(position_tags).map(Number) }),
  ...(photo_upload_id && { photo_url: uploaded(call, photo_upload_id).file_url }),
  ...(delete_photo && { photo_url: '' }),
})
const nextNumber = (rows: Employee[]) =>
  String(Math.max(1000, ...rows.map((row) => Number(row.staff_id))) + 1)
const HAS_ACCOUNT = '연결된 계정을 먼저 해제해 주세요.'
const newEmployee = { status: '재직', tags: [], linked_users: [], photo_url: '' }

const membershipsOf = (call: Call, { linked_users }: Employee) =>
  linked_users.flatMap(({ id }) =>
    call.world.rows(memberships).rows.filter((row) => row.user === id && row.center_code === call.center),
  )

/** Closes the centre to a former employee's accounts, unless they belong to an administrator, a member or another employee. */
function suspend(call: Call, left: Employee) {
  const stays = (user: number) =>
    currentStaff(call).some(({ linked_users }) => linked_users.some(({ id }) => id === user))
  for (const membership of membershipsOf(call, left))
    if (!['admin', 'member'].includes(membership.role) && !stays(membership.user))
      membership.is_suspended = true
}

/** Returns the permissions of a linked account. Without one, returns those stored for the account that accepts the invitation. */
function grantOf(call: Call, asked: unknown): StaffPermissionGrant {
  const employee = call.rows(employees).get(call.id)
  const linked = membershipsOf(call, employee)
  const accounts = linked.map(({ id, user, role, is_suspended }) => {
    const { user_name: name, username } = employee.linked_users.find((one) => one.id === user)!
    return {
      membership_id: id,
      name,
      username,
      role,
      editable: !['admin', 'member'].includes(role),
      access_suspended: !!is_suspended,
    }
  })
  const membership = linked.find(({ id }) => String(id) === String(asked)) ?? linked[0]
  const row = call.rows(staffAccess).rows.find(({ id }) => id === membership?.user)
  const granted = (membership ? row?.resources : employee.grant) ?? resources({})
  const usage = call.rows(toolUsage).rows
  return {
    mode: accounts.length ? 'account' : 'prelink',
    configured: !!employee.grant,
    employment_status: employee.status,
    accounts,
    membership_id: membership?.id ?? null,
    revision: JSON.stringify([granted, accounts.map(({ membership_id: id }) => id)]),
    resources: PERMISSIONS.map((definition) => {
      const { permissions, scope } = granted.find(({ key }) => key === definition.key)!
      return {
        ...definition,
        enabled: usage.find(({ tool }) => tool === definition.key)?.enabled ?? true,
        permissions: { ...permissions },
        ...(definition.scope_options && { scope }),
      }
    }),
  }
}

function saveGrant(call: Call) {
  const { membership_id, revision, resources: changes } = call.body as StaffPermissionChanges
  const before = grantOf(call, membership_id)
  if (revision !== before.revision) fail(409, '권한이 변경되었습니다.')
  const employee = call.rows(employees).get(call.id)
  const membership = call.world.rows(memberships).rows.find(({ id }) => id === membership_id)
  if (membership && employee.status !== '퇴사') membership.is_suspended = false
  const user = membership?.user
  const rows = call.rows(staffAccess)
  let row = rows.rows.find(({ id }) => id === user)
  if (user && !row) rows.rows.push((row = { id: user, resources: resources({}) }))
  const granted = row ? row.resources : (employee.grant ??= resources({}))
  for (const { key, permissions, scope } of changes)
    Object.assign(
      granted.find((one) => one.key === key)!,
      { permissions, ...(scope && { scope }) },
    )
  return grantOf(call, membership_id)
}

const routes: Subsystem = (on) => {
  const change = (call: Call) => {
    check(call.body, RULES, false)
    const employee = call.rows(employees).change(call.id, kept(call.body, call))
    if (employee.status === '퇴사') suspend(call, employee)
    return shownEmployee(call)(employee)
  }
  on('GET /staff/', (call) => call.rows(employees).rows.map(shownEmployee(call)))
  on('GET /staff/{id}/', (call) => shownEmployee(call)(call.rows(employees).get(call.id)))
  on('POST /staff/', (call) => {
    check(call.body, RULES, true)
    const rows = call.rows(employees)
    const staff_id = call.body.staff_id || nextNumber(rows.rows)
    if (rows.rows.some((row) => row.staff_id === staff_id))
      fail(400, { staff_id: ['이미 사용 중인 직원번호입니다.'] })
    return shownEmployee(call)(rows.add({ ...newEmployee, ...kept(call.body, call), staff_id } as never))
  })
  on('PATCH /staff/{id}/', change)
  on('POST /staff/{id}/update-with-photo/', change)
  on('DELETE /staff/{id}/', (call) => {
    const rows = call.rows(employees)
    if (rows.get(call.id).linked_users.length) fail(400, HAS_ACCOUNT)
    rows.remove(call.id)
  })

  on('POST /staff/bulk-update/', (call) => {
    const rows = call.rows(employees)
    for (const id of call.body.staff_ids) rows.change(id, { tags: changedTags(rows.get(id).tags, call.body) })
    return { detail: `직원 ${call.body.staff_ids.length}명의 직급/직책을 변경했습니다.` }
  })
  /** Deletes employees, except those with a linked account. */
  on('POST /staff/bulk-delete/', (call) => {
    const rows = call.rows(employees)
    const [linked, free] = [[] as Employee[], [] as Employee[]]
    for (const id of call.body.staff_ids) {
      const row = rows.get(id)
      ;(row.linked_users.length ? linked : free).push(row)
    }
    for (const { id } of free) rows.remove(id)
    return {
      deleted: free.length,
      errors: linked.map(({ name }) => `${name}: ${HAS_ACCOUNT}`),
    }
  })
  on('POST /staff/bulk-upload/', (call) =>
    takePeople(call, call.rows(employees), {
      numberHeader: '직원번호',
      numberField: 'staff_id',
      isNumber: /^\d{4,5}$/,
      refusal: '직원번호와 이름을 확인해 주세요.',
      left: '퇴사',
      columns: SPREADSHEET,
      defaults: newEmployee,
    }),
  )

  on('POST /staff/{id}/unlink/', (call) => {
    const rows = call.rows(employees)
    const { all, user_id } = call.body
    const linked_users = all ? [] : rows.get(call.id).linked_users.filter(({ id }) => id !== user_id)
    rows.change(call.id, { linked_users })
  })
  on('GET /staff/{id}/permissions/', (call) => grantOf(call, call.query.get('membership_id')))
  on('PATCH /staff/{id}/permissions/', saveGrant)
  on('GET /staff/access/', (call) => {
    const { user } = entered(call)
    const granted = call.rows(staffAccess).rows.find(({ id }) => id === user)?.resources ?? []
    return { revision: JSON.stringify(granted), resources: granted }
  })
}
export default routes
