/*
 * Builds sample events with their people, teams, entries, attachments and history, and converts
 * them for the client. The tables build on each other: people need events, teams need people, and
 * entries need all three. Rows refer to each other by id, and `shownEvent` and `shownEntry` join
 * them for a call, adding names, permissions, fee balances and document states. A published result
 * is stored whole and compared as text with one made afresh by `resultOf`, so both need the same
 * fields in the same order.
 */
import { newEventDraft } from '../../src/extensions/event-participation/events'
import type {
  ConsentRequest,
  EventAttachment,
  EventDivision,
  EventDocument,
  EventEntry,
  EventFee,
  EventFeeLine,
  EventHistoryRecord,
  EventPerson,
  EventTeam,
  EventValues,
  ParticipationEvent,
  PublishedResult,
} from '../../src/extensions/event-participation/records'
import { effectiveRequestStatus } from '../../src/extensions/documents/requestStatus'
import type { Sample } from '../core/sample'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { canAccess, isBound } from './centers'
import { formRequests } from './documentForms'
import { employeeOf } from './employees'
import { evaluatorNames } from './extensions'
import { members } from './members'

export const EVENT_TOOL = 'event-participation'

export type EventRecord = EventValues & Pick<ParticipationEvent, 'id' | 'state' | 'revision'>
type PersonRecord = EventPerson & { event: number }
/**
 * `people` holds ids of event people, not of members, because someone from outside can be in a
 * team too.
 */
type TeamRecord = Omit<EventTeam, 'people'> & { event: number; people: number[] }
/**
 * A null `entry` means that the attachment belongs to the event itself.
 */
type AttachmentRecord = EventAttachment & { event: number; entry: number | null }
export type EntryRecord = Pick<
  EventEntry,
  | 'id'
  | 'revision'
  | 'team_id'
  | 'division_id'
  | 'content'
  | 'registration'
  | 'registration_number'
  | 'attendance'
  | 'reason'
  | 'internal_note'
  | 'result_state'
  | 'score'
  | 'rank'
  | 'awards'
  | 'comment'
  | 'updated_at'
  | 'documents'
  | 'published_at'
> & {
  event: number
  /**
   * Null for a team's entry, which has `team_id` instead. The people are then found through the
   * team.
   */
  person_id: number | null
  /**
   * Copied from the division's fee when the sample entry is made, and 0 if the event doesn't use
   * fees. `feeOf` reads this amount, not the division's.
   */
  due: number
  refund_due: number
  /**
   * Voided lines stay in the list as a record, but `sumOf` leaves them out of the totals.
   */
  lines: EventFeeLine[]
  /** The result that families read. Later changes don't affect it. */
  published: PublishedResult | null
}

const LONG_TITLE =
  '제27회 전국 어린이·청소년 겨루기·품새·격파 종합 선수권 대회 겸 국가대표 꿈나무 선발전 및 지역 교류 친선 경기 한빛 태권도 시범단 특별 참가 준비 행사 및 보호자와 함께하는 응원단 모집 안내 포함 전체 일정'
/**
 * The id of the event with a thousand entries: `SIZES` gives it 500 people, and `eventEntries`
 * enters each of them in both of its divisions.
 */
const LARGE = 2
const division = (id: string, name: string, more: Partial<EventDivision> = {}): EventDivision => ({
  id,
  name,
  mode: 'individual',
  fee: 0,
  description: '',
  ...more,
})
const COMPETITION = [
  division('poomsae', '품새 개인전', { fee: 40_000, description: '태극 4장·자유 품새' }),
  division('sparring', '겨루기 개인전', { fee: 50_000 }),
  division('team', '단체전', { mode: 'team', fee: 120_000, description: '4명 한 팀' }),
]
const EVERYTHING = { results: true, fees: true, documents: true, attachments: true }

/** Events in every state: also one with a thousand entries, one without a date and one without participants. */
export const events = table<EventRecord>('participation events', (make) => {
  const plain = newEventDraft({ membership_id: 900, today: make.today })
  // `more` is spread last, so it can replace values derived from `days`. The camp passes 0 days
  // but sets `start_date` to null, which leaves it without a date.
  const event = (id: number, title: string, days: number, more: Partial<EventRecord> = {}): EventRecord => ({
    ...plain,
    id,
    title,
    state: 'active',
    revision: 1,
    start_date: make.day(days),
    divisions: [division(`general-${id}`, '일반 참가')],
    ...more,
  })
  // Ids run from 8 to 25, after the seven written out below. The first event lies 60 days back,
  // and its title starts with the year and month of that day.
  const past = Array.from({ length: 18 }, (_, at) =>
    event(8 + at, `${make.day(-30 * (at + 2)).slice(0, 7)} 정기 발표회`, -30 * (at + 2), {
      kind: 'performance',
      state: 'completed',
      owner_id: at % 3 ? 1 : 900,
    }),
  )
  return [
    event(1, '겨울 태권도 대회', 21, {
      kind: 'competition',
      end_date: make.day(22),
      deadline: make.day(5),
      location: '한빛 실내체육관',
      organizer: '한빛시 태권도협회',
      application_url: 'https://example.com/apply',
      description: '개회식 30분 전까지 도착해 주세요.\n도복과 보호 장구를 챙겨 주세요.',
      internal_note: '버스 두 대 예약',
      options: EVERYTHING,
      divisions: COMPETITION,
    }),
    event(LARGE, '전국 어린이 체육 대축전', 40, {
      kind: 'sports',
      deadline: make.day(-2),
      divisions: [division('track', '50m 달리기'), division('rope', '줄넘기')],
    }),
    event(3, '봄 캠프', 0, { start_date: null, options: { ...EVERYTHING, results: false } }),
    event(4, LONG_TITLE, 60, { kind: 'martial', owner_id: 1, options: EVERYTHING, divisions: COMPETITION }),
    event(5, '가을 피아노 콩쿠르', -20, {
      kind: 'music',
      state: 'completed',
      location: '소리홀',
      options: EVERYTHING,
      divisions: [division('piano', '피아노 독주', { fee: 60_000 })],
    }),
    event(6, '가족 등산', -5, { state: 'cancelled' }),
    event(7, '새 행사', 90),
    ...past,
  ]
})

/**
 * Spaces out person ids by event: event 2 has 2001 to 2500. Ids stay unique as long as an event
 * has no more than 1000 people.
 */
const OUTSIDE = 1000
/** Returns participants: members first, then people from outside. */
const peopleOf = (make: Sample, event: number, count: number): PersonRecord[] => {
  const known = make.rows(members).rows
  return Array.from({ length: count }, (_, at) => {
    const member = known[at]
    const id = event * OUTSIDE + at + 1
    // Places 7, 19, 31 and so on go to outsiders even when a member is available, so short lists
    // are mixed too. Once the members run out, everyone is an outsider.
    if (member && at % 12 !== 7)
      return {
        id,
        event,
        name: member.name ?? '',
        phone: String(member.tel ?? ''),
        member_id: member.id,
      }
    return { id, event, name: make.name(), phone: make.phone(), member_id: null }
  })
}
/**
 * Events not listed get 15 people. The 0 for event 7 survives because the lookup uses `??`, which
 * replaces only a missing value.
 */
const SIZES: Record<number, number> = { 1: 34, [LARGE]: 500, 3: 6, 4: 16, 5: 24, 6: 3, 7: 0 }
export const eventPeople = table<PersonRecord>('event people', (make) =>
  make.rows(events).rows.flatMap(({ id }) => peopleOf(make, id, SIZES[id] ?? 15)),
)

export const eventTeams = table<TeamRecord>('event teams', (make) =>
  make.rows(events).rows.flatMap(({ id, divisions }) => {
    // At most one team is made per event, so the event's id can serve as the team's id as well.
    if (!divisions.some(({ mode }) => mode === 'team')) return []
    const people = make
      .rows(eventPeople)
      .rows.filter(({ event }) => event === id)
      .slice(0, 4)
    // The second person represents the team, so an event with a team division needs at least two
    // people in `SIZES`.
    return [
      {
        id,
        event: id,
        revision: 1,
        name: '한빛 시범단',
        people: people.map((person) => person.id),
        representative: people[1]!.id,
      },
    ]
  }),
)

/**
 * This list repeats after 5 places and `RESULTS` after 7, so attendance and result don't move in
 * step, and the same pair of positions comes back after 35 places.
 */
const ATTENDED = ['attended', 'attended', 'attended', 'absent', 'attended'] as const
const RESULTS = ['completed', 'pending', 'empty', 'completed', 'completed', 'skipped', 'completed'] as const
/**
 * Entries refer to these arrays without copying them. Assign a new array to change an entry's
 * awards, because pushing to one would change other entries as well.
 */
const AWARDS = [['금상'], [], ['장려상', '인기상'], []]

export const eventEntries = table<EntryRecord>('event entries', (make) => {
  const at = `${make.day(-1)}T01:20:00Z`
  const entries = make.rows(events).rows.flatMap((event): EntryRecord[] => {
    const people = make.rows(eventPeople).rows.filter((person) => person.event === event.id)
    const teams = make.rows(eventTeams).rows.filter((team) => team.event === event.id)
    // People are spread over the individual divisions in turn, so an event that has people needs
    // at least one of these.
    const own = event.divisions.filter(({ mode }) => mode === 'individual')
    const isOver = event.state === 'completed'
    const entry = (
      { id: division_id, fee }: EventDivision,
      place: number,
      who: Pick<EntryRecord, 'person_id' | 'team_id'>,
    ) => {
      const made = newEntry({
        event: event.id,
        ...who,
        division_id,
        due: event.options.fees ? (fee ?? 0) : 0,
      })
      made.updated_at = at
      // Everyone in a completed event is registered. Otherwise the state depends on the place: 0
      // and 2 are registered, 1 is preparing and 3 is cancelled. Team entries are made with place
      // 1, so in an active event they are preparing.
      made.registration = isOver
        ? 'registered'
        : (['registered', 'preparing', 'registered', 'cancelled'] as const)[place % 4]!
      if (place % 3 === 0) made.content = place % 2 ? '태극 6장' : '태극 4장·고려'
      if (made.registration === 'registered') made.registration_number = `A-${100 + place}`
      // Every fifth place, starting from 0, stays unpaid. The test also keeps `payments` from
      // being called with a remainder of 0, for which it has no case.
      if (made.due && place % 5) made.lines.push(...payments(make, made.due, place))
      // Goes with the last case in `payments`, which refunds 5,000, so half of the 10,000 is still
      // to be refunded.
      if (made.due && place % 5 === 4) made.refund_due = 10_000
      if (isOver) {
        made.attendance = ATTENDED[place % 5]!
        // Absence overrides the result from the list: place 3 would be completed but becomes
        // skipped. A completed result at place 1 gets a score of 89.5 and rank 2. Every fourth
        // place scores 0, which must stay distinct from null, meaning no score.
        made.result_state = made.attendance === 'absent' ? 'skipped' : RESULTS[place % 7]!
        if (made.result_state === 'skipped') made.reason = '감기로 불참'
        if (made.result_state === 'completed')
          Object.assign(made, {
            score: place % 4 ? 90.5 - place : 0,
            rank: place + 1,
            awards: AWARDS[place % 4],
            comment: '연습한 만큼 침착하게 보여 주었습니다.',
          })
        made.internal_note = '다음 대회는 한 단계 위 부문으로'
      }
      if (isOver && made.result_state === 'completed') {
        // At place 11 the entry has rank 12 but the published result says 13, so `shownEntry`
        // reports that it needs publishing. Spreading `rank` over the result keeps the field in
        // its position, which the comparison as text relies on.
        const name = people.find(({ id }) => id === who.person_id)?.name ?? ''
        // One result in six was corrected after publishing.
        made.published = { ...resultOf(event, name, made), ...(place % 6 === 5 && { rank: place + 2 }) }
        made.published_at = at
      }
      return made
    }
    return [
      ...people.flatMap((person, place) =>
        (event.id === LARGE ? own : [own[place % own.length]!]).map((one) =>
          entry(one, place, { person_id: person.id, team_id: null }),
        ),
      ),
      ...teams.map((team) =>
        entry(
          event.divisions.find(({ mode }) => mode === 'team')!,
          1,
          {
            person_id: null,
            team_id: team.id,
          },
        ),
      ),
    ]
  })
  // Ids are given once the entries of all events are in one list. The published result was made
  // while the id was still 0 and has to get the new one too, or every published entry would look
  // changed.
  return entries.map((entry, index) => {
    const row = { ...entry, id: index + 1 }
    if (row.published) row.published = { ...row.published, id: row.id }
    // Event 1 comes first in the table, so for its entries `index` equals the place within the
    // event.
    if (entry.event === 1) row.documents = documentsOf(row, index)
    return row
  })
})

/** The result of an entry as it would be published now. */
function resultOf(event: EventRecord, name: string, row: EntryRecord): PublishedResult {
  // If the division no longer exists, the result has an empty division name and counts as
  // individual.
  const { name: division = '', mode = 'individual' } =
    event.divisions.find(({ id }) => id === row.division_id) ?? {}
  const { id, content, result_state, comment } = row
  // Score, rank and awards go into the result only once it is completed. Values entered while it
  // is pending stay in the row and don't make a published result look outdated.
  const isDone = result_state === 'completed'
  return {
    id,
    title: event.title,
    date: event.start_date,
    division,
    mode,
    name,
    content,
    score: isDone ? row.score : null,
    rank: isDone ? row.rank : null,
    awards: isDone ? row.awards : [],
    result_state,
    comment,
    attachments: row.published?.attachments ?? [],
  }
}

/**
 * Makes new arrays for each entry, so a line pushed to one doesn't show up in another. The id
 * stays 0 until the caller assigns one.
 */
export function newEntry(
  values: Pick<EntryRecord, 'event' | 'person_id' | 'team_id' | 'division_id' | 'due'>,
): EntryRecord {
  return {
    id: 0,
    revision: 1,
    content: '',
    registration: 'preparing',
    registration_number: '',
    attendance: 'unknown',
    reason: '',
    internal_note: '',
    result_state: 'empty',
    score: null,
    rank: null,
    awards: [],
    comment: '',
    updated_at: '',
    documents: [],
    refund_due: 0,
    lines: [],
    published_at: null,
    published: null,
    ...values,
  }
}

/** Sample payments: paid in part, paid in full, recorded by mistake and cancelled, partly refunded. */
function payments(make: Sample, due: number, place: number): EventFeeLine[] {
  const line = (id: number, more: Partial<EventFeeLine>): EventFeeLine => ({
    id,
    date: make.day(-3),
    kind: 'income',
    amount: due,
    note: '',
    voided: false,
    ...more,
  })
  // Picks a case by the remainder of `place`, which must be 1 to 4. With 40,000 due, case 1 leaves
  // 30,000 to pay. In case 3 the voided line of 400,000 doesn't count, and the second line pays in
  // full.
  return [
    [line(1, { amount: 10_000, note: '계약금' })],
    [line(1, {})],
    [line(1, { amount: due * 10, note: '금액 오기', voided: true }), line(2, {})],
    [line(1, { note: '계좌이체' }), line(2, { kind: 'refund', amount: 5000 })],
  ][(place % 5) - 1]!
}

/**
 * Two of three places have no documents. Place 0 refers to a consent form and place 3 has a
 * checked paper original. The form's id is the person's id times 10, as in `consentRequests`:
 * person 1001 has request 10010. `status` stays empty here, because `withStatus` fills it in on
 * reading.
 */
const documentsOf = ({ person_id }: EntryRecord, place: number): EventDocument[] =>
  person_id === null || place % 3
    ? []
    : [
        place % 2
          ? { person_id, request_id: '', status: '', checked: true, note: '원본 보관' }
          : { person_id, request_id: person_id * 10, status: '', checked: false, note: '' },
      ]

const STATES = ['submitted', 'waiting', 'completed', 'revision_requested', 'cancelled', 'unavailable']
/** Returns the consent forms sent to each member, and a sample of an older one, whose state differs from member to member. */
export function consentRequests(call: Call, people: EventPerson[]): ConsentRequest[] {
  const sent = call.rows(formRequests).rows.filter(({ kind }) => kind === 'consent')
  const now = call.world.now.getTime()
  // People from outside have no `member_id`, so they get no forms at all, not even the sample one.
  return people.flatMap(({ id, member_id }) => {
    if (member_id === null) return []
    const own = sent.filter((request) => String(request.member_id) === String(member_id))
    // The id must follow the same formula as in `documentsOf`, or the sample documents would find
    // no status. The state comes from the member's id: 7 % 6 is 1, so member 7 is waiting.
    const earlier = { id: id * 10, name: '대회 참가 동의서', status: STATES[member_id % STATES.length]! }
    // An expired form is reported as unavailable. Other forms keep the status they were stored
    // with.
    return [
      ...own.map((request) => ({
        id: Number(request.id),
        name: request.title,
        status: effectiveRequestStatus(request, now) === 'expired' ? 'unavailable' : request.status,
      })),
      earlier,
    ].map((request) => ({ ...request, member_id }))
  })
}

export const eventAttachments = table<AttachmentRecord>('event attachments', () => [
  { id: 1, event: 1, entry: null, name: '대회 요강', url: 'https://example.com/guide' },
  { id: 2, event: 1, entry: null, name: '경기장 안내.pdf' },
  { id: 3, event: 5, entry: null, name: '시상식 사진.pdf' },
  { id: 4, event: 5, entry: null, name: '연주 영상', url: 'https://example.com/video' },
])

/**
 * Each event has its own block of 100 ids. The 30 updates of event 1 fit below 200, and since that
 * event is active, no closing record competes for id 101.
 */
export const eventHistory = table<EventHistoryRecord & { event: number }>('event history', (make) =>
  make.rows(events).rows.flatMap(({ id, title, state }) => {
    const at = (days: number) => `${make.day(days)}T02:00:00Z`
    return [
      { id: id * 100, event: id, action: 'event_created', actor: '김대표', at: at(-90), data: { title } },
      ...(id === 1
        ? make.list(30, (at_) => ({
            id: 100 + at_,
            event: 1,
            action: 'entry_updated',
            actor: at_ % 2 ? '박강사' : '김대표',
            at: at(-20),
            data: {
              name: '한하은',
              before: { registration: 'preparing', awards: [] },
              after: { registration: 'registered', awards: at_ % 3 ? [] : ['금상', '인기상'] },
            },
          }))
        : []),
      ...(state === 'active'
        ? []
        : [
            {
              id: id * 100 + 1,
              event: id,
              action: state === 'completed' ? 'event_complete' : 'event_cancel',
              actor: '김대표',
              at: at(-2),
              data: { before: { state: 'active' }, after: { state }, reason: '일정 종료' },
            },
          ]),
    ]
  }),
)

/**
 * Compares as text, so `entriesOf` also accepts an id from a request path. This goes through all
 * rows, which is fine for one event; lists use `grouped`.
 */
const ownOf = <Row extends { event: number }>(rows: Row[], event: unknown) =>
  rows.filter((row) => String(row.event) === String(event))
/**
 * Sorts the rows into groups in one pass, so that counting for a list doesn't search every entry
 * again for each event. An event without rows gets an empty array.
 */
const grouped = <Row extends { event: number }>(rows: Row[]) => {
  const groups = new Map<number, Row[]>()
  for (const row of rows) {
    const known = groups.get(row.event)
    if (known) known.push(row)
    else groups.set(row.event, [row])
  }
  return (event: number) => groups.get(event) ?? []
}

export const entriesOf = (call: Call, event: unknown) => ownOf(call.rows(eventEntries).rows, event)
/**
 * Passing null for `entry` returns the attachments of the event itself, not those of all its
 * entries. A missing or empty `url` is left out of the object.
 */
export const attachmentsOf = (call: Call, event: number, entry: number | null): EventAttachment[] =>
  call
    .rows(eventAttachments)
    .rows.filter((row) => row.event === event && row.entry === entry)
    .map(({ id, name, url }) => ({ id, name, ...(url && { url }) }))

/** Returns a function that converts an event to a row of the list. */
export function listedEvent(call: Call) {
  // Everything is read and grouped once here. Use one returned function for the whole list.
  const staff = evaluatorNames(call)
  const entries = grouped(call.rows(eventEntries).rows)
  const people = grouped(call.rows(eventPeople).rows)
  const teams = grouped(call.rows(eventTeams).rows)
  return (event: EventRecord) => ({
    ...event,
    date: event.start_date,
    owner_name: staff.get(event.owner_id ?? 0) ?? '',
    counts: {
      people: people(event.id).length,
      teams: teams(event.id).length,
      entries: entries(event.id).length,
      registered: entries(event.id).filter(({ registration }) => registration === 'registered').length,
    },
  })
}

/**
 * Write access is enough unless the user is bound, in which case the event's owner must be the
 * user's own employee.
 */
const canEditEvent = (call: Call, { owner_id }: Pick<EventRecord, 'owner_id'>) =>
  canAccess(call, EVENT_TOOL, 'write') && (!isBound(call, EVENT_TOOL) || owner_id === employeeOf(call)?.id)

/**
 * Starts from the list row but drops `date`, which repeats `start_date`. Team members come from
 * the event's people, so they appear in that order rather than the team's, and ids that no longer
 * match anyone are dropped.
 */
export function shownEvent(call: Call, event: EventRecord): ParticipationEvent {
  const { date, ...listed } = listedEvent(call)(event)
  const people = ownOf(call.rows(eventPeople).rows, event.id).map(({ event: _event, ...person }) => person)
  return {
    ...listed,
    can_edit: canEditEvent(call, event),
    can_publish: canEditEvent(call, event),
    people,
    teams: ownOf(call.rows(eventTeams).rows, event.id).map(({ event: _event, ...team }) => ({
      ...team,
      people: people.filter(({ id }) => team.people.includes(id)),
    })),
    attachments: attachmentsOf(call, event.id, null),
  }
}

const sumOf = (lines: EventFeeLine[], kind: EventFeeLine['kind']) =>
  lines.reduce((sum, line) => sum + (line.kind === kind && !line.voided ? line.amount : 0), 0)
/**
 * Neither balance goes below zero, so paying too much leaves 0. With 40,000 due and paid, 10,000
 * to refund and 5,000 refunded, `remaining` is 0 and `refund_remaining` is 5,000. A refund doesn't
 * raise `remaining` again.
 */
function feeOf({ due, refund_due, lines }: EntryRecord): EventFee {
  const received = sumOf(lines, 'income')
  const refunded = sumOf(lines, 'refund')
  return {
    due,
    refund_due,
    received,
    refunded,
    remaining: Math.max(0, due - received),
    refund_remaining: Math.max(0, refund_due - refunded),
    records: lines,
  }
}

/**
 * Returns a function that converts an entry to the client's format, with the current names of its people
 * and its division.
 */
export function shownEntry(call: Call) {
  const people = new Map(
    call.rows(eventPeople).rows.map(({ event: _event, ...person }) => [person.id, person]),
  )
  const teams = new Map(call.rows(eventTeams).rows.map((team) => [team.id, team]))
  const known = new Map(call.rows(events).rows.map((event) => [event.id, event]))
  return (row: EntryRecord): EventEntry => {
    // Takes out the event's id and the raw fee fields, so the client receives the amounts through
    // `fee` alone, and gets none when the event doesn't use fees.
    const { event: eventId, person_id, due: _due, refund_due: _refund, lines: _lines, ...entry } = row
    const event = known.get(eventId)!
    const team = row.team_id === null ? undefined : teams.get(row.team_id)
    // Uses the team's people if there is a team, otherwise the one person. Ids that aren't found
    // are dropped, which can leave the list and the name empty.
    const own = (team?.people ?? [person_id!]).flatMap((id) => people.get(id) ?? [])
    const name = team?.name ?? own[0]?.name ?? ''
    const result = resultOf(event, name, row)
    // Entries can be edited only while the event is active, unlike the event itself in
    // `shownEvent`. The comparison covers the whole result, so renaming the person, team, division
    // or event also calls for publishing again. Attachments can't cause a difference, because
    // `resultOf` takes them from the published result.
    return {
      ...entry,
      name,
      division: result.division,
      people: own,
      can_edit: event.state === 'active' && canEditEvent(call, event),
      needs_publish: !!row.published && JSON.stringify(row.published) !== JSON.stringify(result),
      documents: withStatus(call, row.documents, own),
      fee: event.options.fees ? feeOf(row) : null,
      attachments: attachmentsOf(call, eventId, row.id),
      result,
      published: row.published,
    }
  }
}

/**
 * Returns early so that entries without documents don't search the consent forms. The status is
 * looked up among the forms of the entry's own people; a paper original has an empty `request_id`,
 * matches none and keeps an empty status.
 */
function withStatus(call: Call, documents: EventDocument[], people: EventPerson[]) {
  if (!documents.length) return documents
  const requests = consentRequests(call, people)
  return documents.map((document) => ({
    ...document,
    status: requests.find(({ id }) => id === document.request_id)?.status ?? '',
  }))
}

/** Members who take part in an entry, alone or in a team. */
export const membersOf = ({ people }: Pick<EventEntry, 'people'>) =>
  people.flatMap(({ member_id, name }) => (member_id === null ? [] : [{ member_id, name }]))
