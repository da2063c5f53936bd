import { fail, found } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { brackets, drawn, shownBracket, type StoredBracket } from '../tables/brackets'
import { pdf } from '../tables/extensions'
import { members } from '../tables/members'

const find = (call: Call) => found(call.rows(brackets).rows.find(({ key }) => key === call.id))

/** Changes a bracket and returns it. Answers 409 if it has changed since the client loaded it. */
function change(call: Call, by: (bracket: StoredBracket) => Partial<StoredBracket>) {
  const bracket = find(call)
  if (call.body.revision !== bracket.revision) fail(409, '다른 곳에서 대진표가 변경되었습니다.')
  return shownBracket(call.rows(brackets).change(bracket.id, { ...by(bracket) }))
}

function withResult(call: Call, bracket: StoredBracket) {
  const { match_id, winner, scores, reason, confirm } = call.body
  const { rounds } = shownBracket(bracket)
  const match = rounds.flatMap(({ matches }) => matches).find(({ id }) => id === match_id)!
  if (reason === 'played' && scores.filter((score: unknown) => score === null).length === 1)
    fail(400, '점수는 양쪽 모두 입력하거나 모두 비워 주세요.')
  const outcomes = { ...bracket.outcomes }
  // Later matches that the previous winner has already played.
  const later = rounds
    .slice(match.round + 1)
    .flatMap(({ matches }, after) => matches[match.index >> (after + 1)] ?? [])
    .filter(({ id }) => outcomes[id])
  if (match.winner && match.winner !== winner && later.length) {
    if (!confirm)
      fail(409, {
        detail: '다음 경기 결과가 지워집니다.',
        affected: later.map(({ round, index }) => ({ label: `${rounds[round]!.name} ${index + 1}경기` })),
      })
    for (const { id } of later) delete outcomes[id]
  }
  outcomes[match_id] = { winner, reason, scores: reason === 'forfeit' ? [null, null] : scores }
  return { outcomes }
}

const routes: Subsystem = (on) => {
  on('GET /tournament-brackets/brackets/', (call) =>
    new Table(
      call.rows(brackets).rows.map((row) => {
        const { id: key, title, date, kind, state, participants } = shownBracket(row)
        return { id: row.id, key, title, date, kind, state, participant_count: participants.length }
      }),
    ).page(call.query, {
      search: ['title'],
      filters: { state: true },
      view: ({ key, ...row }) => ({ ...row, id: key }),
    }),
  )
  on('POST /tournament-brackets/brackets/', (call) => {
    const { id: key, ...body } = call.body
    const rows = call.rows(brackets)
    const known = rows.rows.find((row) => row.key === key)
    return shownBracket(known ?? rows.add({ ...body, key, slots: [], isStarted: false, outcomes: {} }))
  })
  on('GET /tournament-brackets/brackets/{id}/', (call) => shownBracket(find(call)))
  on('PATCH /tournament-brackets/brackets/{id}/', (call) =>
    change(call, (bracket) => {
      const { revision: _revision, ...body } = call.body
      const isSame = JSON.stringify(body.participants) === JSON.stringify(bracket.participants)
      return { ...body, ...(!isSame && { slots: [], outcomes: {} }) }
    }),
  )
  on('POST /tournament-brackets/brackets/{id}/draw/', (call) =>
    change(call, ({ participants, revision }) => ({ slots: drawn(participants, revision), outcomes: {} })),
  )
  on('POST /tournament-brackets/brackets/{id}/swap/', (call) =>
    change(call, ({ slots }) => {
      const { a, b } = call.body
      const swapped = slots.map((id, at) => (at === a ? slots[b]! : at === b ? slots[a]! : id))
      if (swapped.some((id, at) => at % 2 && !id && !swapped[at - 1]))
        fail(400, '두 자리가 모두 비는 경기가 생깁니다. 다른 자리를 골라 주세요.')
      return { slots: swapped }
    }),
  )
  on('POST /tournament-brackets/brackets/{id}/start/', (call) => change(call, () => ({ isStarted: true })))
  on('POST /tournament-brackets/brackets/{id}/reset/', (call) =>
    change(call, () => ({ isStarted: false, slots: [], outcomes: {} })),
  )
  on('POST /tournament-brackets/brackets/{id}/result/', (call) =>
    change(call, (bracket) => withResult(call, bracket)),
  )
  on('GET /tournament-brackets/members/', (call) =>
    call.rows(members).page(call.query, {
      search: ['name', 'member_id'],
      view: ({ id, name, member_id, status }) => ({ id, name, member_id, status }),
    }),
  )
  on('GET /tournament-brackets/brackets/{id}/export/', (call) => {
    const { title, rounds, participants } = shownBracket(find(call))
    const names = new Map(participants.map(({ id, name }) => [id, name]))
    const lines = rounds.flatMap(({ name, matches }) => [
      name,
      ...matches.map(({ participants: sides }) => sides.map((id) => names.get(id ?? '') ?? '—').join(' : ')),
    ])
    return pdf(title, { lines, pages: Math.ceil(lines.length / 34) || 1 })
  })
}
export default routes
