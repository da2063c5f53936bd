import type { Call } from '../core/server'
import { Table } from '../core/store'
import { isAdmin } from './centers'
import { employeeOf, employees } from './employees'
import { lessons } from './lessons'
import { members, type MemberRecord } from './members'
import { tags } from './tags'

/** Who runs the centre teaches, too, without being an employee of it. */
const OWNER = { id: 900, name: '김대표' }
export const evaluators = (call: Call) => [
  OWNER,
  ...call
    .rows(employees)
    .rows.filter(({ status }) => status === '재직')
    .map(({ id, name }) => ({ id, name: name ?? '' })),
]

/** What the settings of every extension begin with. */
export const extensionSettings = (call: Call) => ({
  is_admin: isAdmin(call),
  membership_id: employeeOf(call)?.id ?? OWNER.id,
  staff: evaluators(call),
  today: call.world.today,
  lessons: call.rows(lessons).rows.map(({ id, title }) => ({ id, title })),
  tags: call.rows(tags.member).rows,
})

export const inLesson = (member: MemberRecord, lesson: unknown) =>
  member.lesson_schedules.some(({ lesson_id }) => String(lesson_id) === String(lesson))

/** The members that can be chosen for a record: one, or a page of a search. */
export function listCandidates(call: Call, isMeant: (row: MemberRecord) => boolean = () => true) {
  const { query } = call
  const [member, lesson, tag, context] = ['member', 'lesson', 'tag', 'lesson_context'].map((name) =>
    query.get(name),
  )
  const wanted = context ? [context] : query.getAll('lesson_ids[]')
  const found = call
    .rows(members)
    .rows.filter(
      (row) =>
        isMeant(row) &&
        (!member || String(row.id) === member) &&
        (!lesson || inLesson(row, lesson)) &&
        (!tag || row.tags.includes(Number(tag))) &&
        (!wanted.length || wanted.some((id) => inLesson(row, id))),
    )
  return new Table(found.map(candidate)).page(query, { search: ['name', 'member_number'] })
}
const candidate = ({ id, name, member_id, status, tel }: MemberRecord) => ({
  id,
  name,
  member_number: member_id,
  status,
  tel,
})

/** The accounts that see a member's published results. */
const familyOf = (call: Call, member: number) =>
  call.rows(members).rows.find(({ id }) => id === member)?.linked_users ?? []
export const ownChildren = (call: Call) =>
  call
    .rows(members)
    .rows.filter(({ linked_users }) => isAdmin(call) || linked_users?.some(({ id }) => id === call.user))
    .map(({ id, name }) => ({ id, name }))

/** Whom a notice about these members reaches. */
export function noticePreview(call: Call, people: { member_id: number; name: string }[], message: string) {
  const families = people.map((person) => ({ ...person, accounts: familyOf(call, person.member_id) }))
  return {
    token: `notice-${people.map(({ member_id }) => member_id).join('-')}`,
    message,
    receivers: families.flatMap(({ name, accounts }) =>
      accounts.map(({ user_name }) => ({ name, recipient_name: user_name })),
    ),
    blocked: families
      .filter(({ accounts }) => !accounts.length)
      .map(({ name }) => ({ name, reason: '연결된 계정 없음' })),
    phones: families.flatMap(({ member_id }) => call.rows(members).get(member_id).tel || []),
  }
}

/** A page of Latin text: enough to see that a file has come, and which. */
export function pdf(title: string) {
  const text = `BT /F1 24 Tf 72 720 Td (${title.replace(/[^ -~]|[()\\]/g, '?')}) Tj ET`
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>',
    `<</Length ${text.length}>>stream\n${text}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ]
  let body = '%PDF-1.4\n'
  const places = objects.map((object, at) => {
    const place = body.length
    body += `${at + 1} 0 obj${object}endobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`
  const end = `trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${body.length}\n%%EOF`
  return new Response(body + table + end, { headers: { 'Content-Type': 'application/pdf' } })
}
