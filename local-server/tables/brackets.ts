import type {
  BracketMatch,
  BracketParticipant,
  MatchReason,
  Sides,
  TournamentBracket,
} from '../../src/extensions/tournament-brackets/records'
import { table } from '../core/store'
import { uuidOf } from '../core/uuid'

interface MatchOutcome {
  winner: string
  scores: Sides<number | null>
  reason: MatchReason
}
/** The stored part of a bracket. Rounds, champion and state are computed from the positions and results. */
export interface StoredBracket {
  id: number
  /** The client creates this id. */
  key: string
  revision: number
  title: string
  date: string | null
  kind: TournamentBracket['kind']
  participants: BracketParticipant[]
  slots: (string | null)[]
  isStarted: boolean
  outcomes: Record<string, MatchOutcome>
}

const roundName = (players: number) => (players === 2 ? '결승' : players === 4 ? '준결승' : `${players}강`)

export function shownBracket({
  id: _id,
  key,
  isStarted,
  outcomes,
  ...bracket
}: StoredBracket): TournamentBracket {
  const rounds: TournamentBracket['rounds'] = []
  let places: (string | null | undefined)[] = bracket.slots
  while (places.length > 1) {
    const round = rounds.length
    const matches = Array.from({ length: places.length / 2 }, (_, index): BracketMatch => {
      const sides = places.slice(2 * index, 2 * index + 2)
      const id = `${round}-${index}`
      const outcome = outcomes[id]
      const alone = round === 0 && sides.includes(null) ? sides.find(Boolean) : undefined
      const isReady = sides.every(Boolean)
      return {
        id,
        round,
        index,
        status: alone ? 'bye' : outcome ? 'done' : isReady ? 'ready' : 'waiting',
        participants: [sides[0] ?? null, sides[1] ?? null],
        winner: alone ?? outcome?.winner ?? null,
        scores: outcome?.scores ?? [null, null],
        reason: outcome?.reason ?? 'played',
      }
    })
    rounds.push({ name: roundName(places.length), matches })
    places = matches.map(({ winner }) => winner ?? undefined)
  }
  const final = rounds.at(-1)?.matches[0]
  const champion = final?.winner ?? null
  return {
    ...bracket,
    id: key,
    rounds,
    state: isStarted ? (champion ? 'completed' : 'active') : 'draft',
    champion,
    runner_up: champion ? (final!.participants.find((id) => id !== champion) ?? null) : null,
  }
}

/** Draws the positions. If there are too few participants, some advance without a match, so no match has two empty positions. */
export function drawn(participants: BracketParticipant[], turn: number) {
  const size = 2 ** Math.ceil(Math.log2(participants.length))
  const order = participants
    .map(({ id }, at) => ({ id, rank: (at * 7919 + turn * 104_729) % 65_537 }))
    .sort((one, other) => one.rank - other.rank)
    .map(({ id }) => id)
  const byes = size - order.length
  return Array.from({ length: size / 2 }, (_, match) => [
    order.shift()!,
    match < byes ? null : order.shift()!,
  ]).flat()
}

const people = (from: number, count: number, label = ''): BracketParticipant[] =>
  Array.from({ length: count }, (_, at) => ({
    id: uuidOf(from + at),
    member_id: null,
    name: NAMES[at % NAMES.length]! + (at < NAMES.length ? '' : ` ${Math.floor(at / NAMES.length) + 1}`),
    label,
  }))
const NAMES = [
  '김가람',
  '이나래',
  '박다솜',
  '최라온',
  '정마루',
  '강바다',
  '조사랑',
  '윤아람',
  '장자람',
  '임차돌',
]

/** Plays the first `count` matches; the upper participant always wins. */
function play(bracket: StoredBracket, count: number) {
  for (let played = 0; played < count; played++) {
    const next = shownBracket(bracket)
      .rounds.flatMap(({ matches }) => matches)
      .find(({ status }) => status === 'ready')
    if (!next) return
    const isForfeit = played % 5 === 4
    bracket.outcomes[next.id] = {
      winner: next.participants[0]!,
      scores: isForfeit ? [null, null] : [3 + (played % 3), played % 3],
      reason: isForfeit ? 'forfeit' : 'played',
    }
  }
}

export const brackets = table<StoredBracket>('tournament brackets', (make) => {
  const SAMPLES = [
    { title: '겨울 겨루기 한마당', count: 11, played: 6 },
    { title: '가을 탁구 대회', count: 8, played: 99 },
    { title: '새해 첫 대회', count: 5, played: -1 },
    { title: '봄 대회 준비', count: 0, played: -1 },
    {
      title: '전국 어린이 태권도 겨루기 대표 선발전 (초등 고학년부, 예선과 본선을 하루에 진행)',
      count: 128,
      played: 70,
    },
  ]
  return SAMPLES.map(({ title, count, played }, at) => {
    const participants = people(700_000 + 1000 * at, count, at ? '' : '가온초')
    if (count === 11) participants[3]!.name = '알렉산드라 마리아 김 로드리게스 데 라 크루스 산토스 페르난데스'
    const row: StoredBracket = {
      id: at + 1,
      key: uuidOf(690_000 + at),
      revision: 1,
      title,
      date: at === 3 ? null : make.day(at * 9 - 14),
      kind: at === 1 ? 'team' : 'individual',
      participants,
      slots: count ? drawn(participants, at) : [],
      isStarted: played >= 0,
      outcomes: {},
    }
    play(row, played)
    return row
  })
})
