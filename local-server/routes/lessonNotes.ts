import { check, found } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { accounts } from '../tables/accounts'
import { canAccess } from '../tables/centers'
import { listCandidates } from '../tables/extensions'
import { lessonNotes, type StoredNote } from '../tables/lessonNotes'
import { members } from '../tables/members'
import { portfolioWorks } from '../tables/portfolios'
import { isToolOn } from '../tables/tools'

const RULES = { content: { required: true, max: 4000 }, topic: { max: 120 } }

const find = (call: Call) => found(call.rows(lessonNotes).rows.find(({ key }) => key === call.id))
const noteMember = (call: Call, id: number) => {
  const { name, member_id } = call.rows(members).get(id)
  return { id, name, member_id }
}

function shown(call: Call, { key, work_ids, member, ...note }: StoredNote) {
  const works = call.rows(portfolioWorks).rows.filter((work) => work_ids.includes(work.key))
  return {
    ...note,
    id: key,
    member: noteMember(call, member),
    works: works.map(({ key: id, title, date }) => ({ id, title, date })),
    unavailable_work_count: work_ids.length - works.length,
  }
}

function list(call: Call) {
  const { query } = call
  const [start, end, member, lesson] = ['start', 'end', 'member', 'lesson_context'].map((name) =>
    query.get(name),
  )
  const found = call
    .rows(lessonNotes)
    .rows.filter(
      (note) =>
        (!start || note.date >= start) &&
        (!end || note.date <= end) &&
        (!member || String(note.member) === member) &&
        (!lesson || note.lesson_ids.map(String).includes(lesson)),
    )
    .map(({ id, key, topic, content, date, practice_minutes, creator_name, member: of }) => {
      const person = noteMember(call, of)
      const title = topic || content.split('\n')[0]!
      return {
        id,
        key,
        title,
        summary: content,
        date,
        practice_minutes,
        creator_name,
        person,
        ...namesOf(person),
      }
    })
  const page = new Table(found).page(query, {
    search: ['title', 'summary', 'name', 'number'],
    view: ({ key, person, name: _name, number: _number, ...row }) => ({ ...row, id: key, member: person }),
  })
  const all = new Table(found).page(
    new URLSearchParams({ search: query.get('search') ?? '', page_size: '-1' }),
    {
      search: ['title', 'summary', 'name', 'number'],
    },
  ).results as typeof found
  return { ...page, practice_minutes: all.reduce((sum, row) => sum + (row.practice_minutes ?? 0), 0) }
}
const namesOf = ({ name, member_id }: ReturnType<typeof noteMember>) => ({ name, number: member_id })

const values = ({ id: _id, member_id, expected_revision: _seen, ...body }: any) => ({
  ...body,
  member: Number(member_id),
})
const candidates = (call: Call) => {
  const { results, ...page } = listCandidates(call)
  return {
    ...page,
    results: results.map(({ member_number, ...row }: any) => ({ ...row, member_id: member_number })),
  }
}

const routes: Subsystem = (on) => {
  on('GET /lesson-notes/options/', (call) => ({
    can_manage: canAccess(call, 'lesson-notes', 'manage'),
    today: call.world.today,
    portfolios_enabled: isToolOn(call, 'portfolios'),
  }))
  on('GET /lesson-notes/notes/', list)
  on('POST /lesson-notes/notes/', (call) => {
    check(call.body, RULES, true)
    const { id: key, work_ids = [] } = call.body
    const rows = call.rows(lessonNotes)
    const creator_name = call.world.rows(accounts).get(call.user).user_name
    return shown(call, rows.add({ ...values(call.body), key, work_ids, creator_name }))
  })
  on('GET /lesson-notes/notes/{id}/', (call) => shown(call, find(call)))
  on('PATCH /lesson-notes/notes/{id}/', (call) => {
    check(call.body, RULES, false)
    const { id, work_ids } = find(call)
    const hidden = work_ids.filter((key) => !call.rows(portfolioWorks).rows.some((work) => work.key === key))
    const { expected_revision, work_ids: linked } = call.body
    return shown(
      call,
      call.rows(lessonNotes).change(id, {
        ...values(call.body),
        expected_revision,
        work_ids: linked ? [...linked, ...hidden] : work_ids,
      }),
    )
  })
  on('POST /lesson-notes/notes/{id}/delete/', (call) => {
    const { id } = find(call)
    call.rows(lessonNotes).seen(id, call.body.expected_revision, '다른 곳에서 수업 기록이 변경되었습니다.')
    call.rows(lessonNotes).remove(id)
    return {}
  })
  on('GET /lesson-notes/members/', candidates)
  on('GET /lesson-notes/works/', (call) =>
    new Table(
      call.rows(portfolioWorks).rows.filter(({ member }) => String(member) === call.query.get('member')),
    ).page(call.query, { search: ['title'], view: ({ key: id, title, date }) => ({ id, title, date }) }),
  )
}
export default routes
