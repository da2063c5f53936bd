import type { Call } from '../core/server'
import { Table, type Row } from '../core/store'
import { numberOf } from '../core/uuid'
import { isAdmin } from './centers'
import { employeeOf, employees } from './employees'
import { lessons } from './lessons'
import { linkedMembers, members, type MemberRecord } from './members'
import { tags } from './tags'

/** The centre's owner. The owner can teach, but isn't in the list of employees. */
const OWNER = { id: 900, name: '김대표' }
export const evaluators = (call: Call) => [
  OWNER,
  ...call
    .rows(employees)
    .rows.filter(({ status }) => status === '재직')
    .map(({ id, name }) => ({ id, name: name ?? '' })),
]

/** Returns the names of the owner and all employees by their ids, including former ones, who may still be named in records. */
export const evaluatorNames = (call: Call) =>
  new Map([OWNER, ...call.rows(employees).rows].map(({ id, name }) => [id, name ?? '']))

/** Returns the account's name as histories show it. */
export const actorOf = (call: Call) => employeeOf(call)?.name ?? OWNER.name
export const ownMembership = (call: Call) => employeeOf(call)?.id ?? OWNER.id

/** Returns the selected rows. Refuses if one has changed since it was selected. */
export const chosenRows = <T extends Row>(
  table: Table<T>,
  chosen: { id: number | string; revision: number }[],
  refusal: string,
) =>
  chosen.map(({ id, revision }) =>
    table.seen(String(id).includes('-') ? numberOf(id) : id, revision, refusal),
  )

/** Returns the settings that all extensions share. */
export const extensionSettings = (call: Call) => ({
  is_admin: isAdmin(call),
  membership_id: ownMembership(call),
  staff: evaluators(call),
  today: call.world.today,
  lessons: call.rows(lessons).rows.map(({ id, title }) => ({ id, title })),
  tags: call.rows(tags.member).rows,
})

export const inLesson = (member: MemberRecord, lesson: unknown) =>
  member.lesson_schedules.some(({ lesson_id }) => String(lesson_id) === String(lesson))

/** Returns a page of the members who can be selected for a record. */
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
  (isAdmin(call) ? call.rows(members).rows : linkedMembers(call)).map(({ id, name }) => ({ id, name }))
export const ownMembers = (call: Call) => new Set(ownChildren(call).map(({ id }) => id))

/** Returns the people whom a message about these members reaches. */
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

interface SamplePages {
  pages?: number
  /** Lines of text below the title, divided among the pages. */
  lines?: string[]
  /** Width and height in points. Default: A4. */
  size?: [number, number]
  /** Signatures, drawn side by side at the end of the last page. */
  signatures?: { width: number; height: number; strokes: { x: number; y: number }[][] }[]
}

/**
 * Creates a PDF with real text. Like many official forms, it only names its Korean font, so that a viewer needs the character map
 * and a font of its own.
 */
export function pdf(title: string, options: SamplePages = {}) {
  const { pages = 1, lines = [], size = [595, 842], signatures = [] } = options
  const perPage = Math.ceil(lines.length / pages)
  const [width, height] = size
  const contents = Array.from({ length: pages }, (_, page) =>
    [
      write(page ? `${title} (${page + 1}/${pages})` : title, 18, 56, height - 72),
      ...lines
        .slice(page * perPage, (page + 1) * perPage)
        .map((line, at) => write(line, 11, 56, height - 112 - 20 * at)),
      ...(page === pages - 1 ? signatures.map((one, at) => sign(one, 56 + 200 * at, 64)) : []),
    ].join('\n'),
  )
  const firstPage = 6
  const kids = contents.map((_, page) => `${firstPage + 2 * page} 0 R`)
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Kids[${kids.join(' ')}]/Count ${pages}>>`,
    '<</Type/Font/Subtype/Type0/BaseFont/HYGoThic-Medium/Encoding/UniKS-UTF16-H/DescendantFonts[4 0 R]>>',
    '<</Type/Font/Subtype/CIDFontType0/BaseFont/HYGoThic-Medium/CIDSystemInfo<</Registry(Adobe)/Ordering(Korea1)/Supplement 1>>/FontDescriptor 5 0 R/DW 1000/W[1 95 500]>>',
    '<</Type/FontDescriptor/FontName/HYGoThic-Medium/Flags 4/FontBBox[0 -148 1000 880]/ItalicAngle 0/Ascent 880/Descent -148/CapHeight 880/StemV 80>>',
    ...contents.flatMap((text, page) => [
      `<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${width} ${height}]/Contents ${firstPage + 2 * page + 1} 0 R/Resources<</Font<</F1 3 0 R>>>>>>`,
      `<</Length ${text.length}>>stream\n${text}\nendstream`,
    ]),
  ]
  let body = '%PDF-1.4\n'
  const places = objects.map((object, at) => {
    const place = body.length
    body += `${at + 1} 0 obj${object}\nendobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`
  const end = `trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${body.length}\n%%EOF`
  return new Response(body + table + end, { headers: { 'Content-Type': 'application/pdf' } })
}

function write(text: string, size: number, x: number, y: number) {
  const codes = Array.from({ length: text.length }, (_, at) =>
    text.charCodeAt(at).toString(16).padStart(4, '0'),
  )
  return `BT /F1 ${size} Tf ${x} ${y} Td <${codes.join('')}> Tj ET`
}

/** Draws a signature, 180 points wide. PDF heights start at the bottom, those of signatures at the top. */
function sign(
  { width, height, strokes }: NonNullable<SamplePages['signatures']>[number],
  x: number,
  y: number,
) {
  const scale = 180 / width
  const paths = strokes.map((stroke) =>
    [...stroke, ...stroke.slice(-1)]
      .map((point, at) => `${point.x} ${height - point.y} ${at ? 'l' : 'm'}`)
      .join(' '),
  )
  return `q ${scale} 0 0 ${scale} ${x} ${y} cm 2.5 w 1 J 1 j ${paths.join(' ')} S Q`
}
