/*
 * Creates invitations to a centre and turns an accepted one into a membership. An invitation is
 * found by its slug and may point to an employee or a member, whose record then gets the account
 * linked to it. Preview and acceptance share the same checks in openInvite. Accepting again with
 * the same account is allowed and does not link it twice.
 */
import { fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { accounts } from '../tables/accounts'
import { centerName, memberships, membershipOf, staffAccess } from '../tables/centers'
import { employees } from '../tables/employees'
import { invites } from '../tables/invites'
import { members } from '../tables/members'

const ROLE_LABELS: Record<string, string> = { member: '회원', staff: '직원' }

/** Returns an invitation. Once accepted, it works only for the same account. */
function openInvite({ world, user }: Call, slug: unknown) {
  const invite =
    world.rows(invites).rows.find((row) => row.slug === slug) ??
    fail(404, '초대를 찾을 수 없습니다. 초대 코드를 확인해 주세요.')
  if (invite.is_expired) fail(410, '초대 기간이 지났습니다. 교육기관에 새 초대를 요청해 주세요.')
  // The same account may pass again, so a repeated request still succeeds.
  if (invite.user && invite.user !== user) fail(409, '이미 다른 계정이 연결된 초대입니다.')
  return invite
}

/** Returns the account as it is stored in the member's or employee's record. */
function linkedAccount({ world, user }: Call, role: string) {
  // These are copied values, so later changes to the account do not appear in the linked record.
  const { username, user_name, email } = world.rows(accounts).get(user)
  return { id: user, username, user_name, email, role, role_label: ROLE_LABELS[role] }
}

/** Links an account to an employee. The first account gets the permissions stored for it. */
function linkEmployee(call: Call, center: string, id: number, role: string) {
  const { world, user } = call
  const employee = world.rows(employees, center).get(id)
  employee.linked_users.push(linkedAccount(call, role))
  const granted = world.rows(staffAccess, center).rows
  // An account that already has access here keeps its permissions unchanged.
  if (employee.grant && granted.every((row) => row.id !== user))
    granted.push({ id: user, resources: employee.grant })
  // Cleared in either case, so accounts linked later do not receive the grant.
  employee.grant = undefined
}

const routes: Subsystem = (on) => {
  on('GET /invites/preview/', (call) => {
    const { center_code, member_label, role } = openInvite(call, call.query.get('slug'))
    return {
      center_label: centerName(call.world.rows, center_code),
      member_label,
      role_label: ROLE_LABELS[role],
      role,
    }
  })
  on('POST /invites/accept/', (call) => {
    const { world, user } = call
    const invite = openInvite(call, call.body.slug)
    // Read before the account is stored on the next line; afterwards the invitation would always
    // look used.
    const isNew = !invite.user
    invite.user = user
    const { center_code } = invite
    const center_name = centerName(world.rows, center_code)
    // An existing membership is reused with its role, so an invitation does not change what
    // someone already is at the centre.
    const membership =
      membershipOf(call, center_code) ??
      world.rows(memberships).add({ user, center_code, center_name, role: invite.role, is_guardian: false })
    // An employee who accepts a member invitation stays an employee and is marked as a guardian as
    // well.
    if (invite.role === 'member' && membership.role !== 'member') membership.is_guardian = true
    if (isNew && invite.staff) linkEmployee(call, center_code, invite.staff, membership.role)
    if (isNew && invite.member)
      (world.rows(members, center_code).get(invite.member).linked_users ??= []).push(
        linkedAccount(call, 'member'),
      )
    return { center_code, center_name, role: membership.role }
  })
  on('POST /invites/create/', (call) => {
    const { member_id, target_type, target_id, membership_role: role = 'member' } = call.body
    const employee = target_type === 'staff' ? call.rows(employees).get(target_id) : undefined
    // An employee needs a linked account or stored permissions first, because the first account to
    // join takes its permissions from that grant.
    if (employee && !employee.linked_users.length && !employee.grant)
      fail(400, { code: 'staff_permissions_required', detail: '계정에 줄 권한을 먼저 저장해 주세요.' })
    // The last 12 characters of the id without its hyphens.
    const slug = call.world.uuid().replaceAll('-', '').slice(-12)
    const member = member_id && call.rows(members).get(member_id)
    // The label prefers the employee, then the member, then a general word. The ids stay undefined
    // when there is no such record, and acceptance then skips that link.
    const whose = {
      member_label: (employee ?? member)?.name ?? '직원',
      staff: employee?.id,
      member: member?.id,
    }
    call.world.rows(invites).add({ slug, center_code: call.center, role, ...whose })
    return { path: `/invite/${slug}` }
  })
}
export default routes
