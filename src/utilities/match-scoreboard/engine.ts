/*
 * Holds the rules of a two-sided match: rounds, rests, points, warnings, corrections and the final
 * result. Actions go through `applyMatchAction`, which brings the clock up to date, checks the
 * match state and runs one handler from a table. Rounds store the raw input, and the shown scores
 * and totals are calculated from it again after each scoring input or undo. History entries with a
 * snapshot can be undone within the round being shown. The clock works from a stored deadline, so
 * a running phase ends when `advanceMatchClock` or an action is next called after it.
 */
import { ClientError } from '@/utils/clientError'
import {
  defaultSettingsForm,
  readWholeNumber,
  SIDE_LABELS,
  SIDES,
  validateScoreboardSettings,
  type Pair,
  type ScoreboardSettings,
  type ScoreboardSettingsForm,
  type Side,
} from './settings'

export const MATCH_END_REASONS = [
  { value: 'played', label: '경기 종료' },
  { value: 'decision', label: '판정' },
  { value: 'forfeit', label: '기권' },
  { value: 'disqualified', label: '실격' },
] as const
export type MatchWinner = '1' | '2' | 'draw'
export interface ScoreboardResult {
  winner: MatchWinner
  reason: (typeof MATCH_END_REASONS)[number]['value']
}

export const MAX_ROUNDS = 15
const MAX_SCORE = 999_999

interface RoundInput {
  /** Points minus manual deductions, without penalties. */
  baseScores: Pair
  penalties: Pair
}
export interface ScoreboardRound extends RoundInput {
  /** Points after applying the penalty rule: these are shown and added up. */
  scores: Pair
}
export interface ScoreboardClock {
  /**
   * Index of the latest round, starting at 0. `addRound` raises it with each added round, and
   * corrections leave it alone.
   */
  round: number
  /** Number of the round that is being corrected. */
  editing_round: number | null
  phase: 'ready' | 'round' | 'rest' | 'ended'
  remaining_ms: number
  running: boolean
  /** Time at which the running phase ends, in milliseconds since 1970. */
  deadline: number | null
}
export interface ScoreboardHistoryEntry {
  id: number
  round: number
  label: string
  /** The round's input before this entry. Null if the entry can't be undone. */
  before: RoundInput | null
  undone: boolean
}
export interface ScoreboardMatch {
  state: 'draft' | 'active' | 'completed'
  config: ScoreboardSettings
  participants: { id: '1' | '2'; name: string }[]
  scores: Pair
  rounds: ScoreboardRound[]
  clock: ScoreboardClock
  result: ScoreboardResult | null
  history: ScoreboardHistoryEntry[]
  sequence: number
  /** The entry that undo reverts next. */
  last_input: ScoreboardHistoryEntry | null
}

interface ActionData {
  score: { side: Side; points: number }
  deduct: { side: Side }
  penalty: { side: Side }
  undo: void
  start: void
  pause: void
  time: { seconds: unknown }
  end_round: void
  next: void
  extra: void
  edit_round: { round: number }
  finish_edit: void
  finish: { winner: MatchWinner; reason: ScoreboardResult['reason'] }
  correct: void
  settings: ScoreboardSettingsForm
}
export type MatchAction = keyof ActionData

const emptyRound = (): ScoreboardRound => ({ baseScores: [0, 0], penalties: [0, 0], scores: [0, 0] })
const participants = ({ names }: ScoreboardSettings): ScoreboardMatch['participants'] => [
  { id: '1', name: names[0] },
  { id: '2', name: names[1] },
]

export function createMatch(form: ScoreboardSettingsForm = defaultSettingsForm()): ScoreboardMatch {
  const config = validateScoreboardSettings(form)
  return {
    state: 'draft',
    config,
    participants: participants(config),
    scores: [0, 0],
    rounds: [emptyRound()],
    clock: {
      round: 0,
      editing_round: null,
      phase: 'ready',
      remaining_ms: config.duration * 1000,
      running: false,
      deadline: null,
    },
    result: null,
    history: [],
    sequence: 0,
    last_input: null,
  }
}

/** Updates the clock to `now`. Returns true if a round or a rest has just ended. */
export function advanceMatchClock({ clock, config }: ScoreboardMatch, now = Date.now()) {
  if (!clock.running || clock.deadline === null) return false
  clock.remaining_ms = Math.max(0, clock.deadline - now)
  if (clock.remaining_ms > 0) return false
  stop(clock)
  // The next round doesn't start by itself after a rest: it waits in the ready phase at full
  // length.
  if (clock.phase === 'rest') prepareRound(clock, config)
  else clock.phase = 'ended'
  return true
}

/** Returns whether points, warnings and undo are allowed now. */
export const canScore = ({ state, clock }: ScoreboardMatch) =>
  state === 'active' && (clock.editing_round !== null || clock.phase === 'round')

/** Changes the match in place. If the action isn't allowed, throws an error with the message to show and changes nothing. */
export function applyMatchAction(
  match: ScoreboardMatch,
  action: MatchAction,
  data: unknown = {},
  now = Date.now(),
) {
  // Has to come first: a point entered after the deadline must find the round ended, even if
  // nothing has updated the clock since.
  advanceMatchClock(match, now)
  if (match.state === 'completed' && action !== 'correct' && action !== 'settings')
    throw new ClientError('결과를 수정하려면 점수 수정을 눌러 주세요.')
  if (['score', 'deduct', 'penalty', 'undo'].includes(action) && !canScore(match))
    throw new ClientError('경기를 시작하거나 수정할 라운드를 선택해 주세요.')
  // Own keys alone count, so a name such as `toString` isn't taken for an action.
  if (!Object.hasOwn(actions, action)) throw new ClientError('지원하지 않는 동작입니다.')
  actions[action](match, data as never, now)
}

const actions: {
  [Name in MatchAction]: (match: ScoreboardMatch, data: ActionData[Name], now: number) => void
} = {
  score(match, { side, points }) {
    if (!match.config.points.includes(points)) throw new ClientError('설정된 득점 단위를 선택해 주세요.')
    input(match, side, `+${points}점`, ({ baseScores }, of) => (baseScores[of] += points))
  },
  deduct(match, { side }) {
    input(match, side, '−1점', ({ baseScores }, of) => baseScores[of]--)
  },
  penalty(match, { side }) {
    input(match, side, '경고 +1회', ({ penalties }, of) => penalties[of]++)
  },
  undo(match) {
    refreshLastInput(match)
    const entry = match.last_input
    if (!entry?.before) return
    // The snapshot replaces the round's whole input. That is correct because the newest remaining
    // input is undone first; undoing an older one would also drop those after it.
    rescoreRounds(match, entry.round, entry.before)
    entry.undone = true
    refreshLastInput(match)
  },
  start(match, _, now) {
    const { clock } = match
    // These cases return silently: a round under correction, an ended round or a clock at zero
    // can't run.
    if (clock.editing_round !== null || clock.phase === 'ended' || clock.remaining_ms <= 0) return
    // A paused round or rest keeps its phase, so the same action resumes it.
    if (clock.phase === 'ready') clock.phase = 'round'
    match.state = 'active'
    run(clock, now)
  },
  pause({ clock }) {
    stop(clock)
  },
  time(match, data) {
    const seconds = readWholeNumber(data.seconds, '남은 시간', 0, 1800)
    const { clock } = match
    stop(clock)
    clock.remaining_ms = seconds * 1000
    // A time above zero puts a started match into the round phase, even from a rest or an ended
    // round; the clock stays stopped until `start`.
    if (seconds === 0) clock.phase = 'ended'
    else clock.phase = match.state === 'draft' ? 'ready' : 'round'
    record(match, `남은 시간 ${seconds}초로 조정`)
  },
  end_round(match) {
    stop(match.clock)
    match.clock.phase = 'ended'
    match.clock.remaining_ms = 0
    record(match, '라운드 종료')
  },
  next: (match, _, now) => addRound(match, match.config.rounds, now),
  extra: (match, _, now) => addRound(match, MAX_ROUNDS, now),
  edit_round(match, data) {
    const round = readWholeNumber(data.round, '라운드', 0, match.rounds.length - 1)
    correctRound(match, round)
  },
  finish_edit(match) {
    match.clock.editing_round = null
    refreshLastInput(match)
  },
  finish(match, { winner, reason }) {
    // Both values are checked before the first change, so a refusal leaves the match as it was.
    // The winner is the caller's choice and isn't compared with the scores.
    if (!['1', '2', 'draw'].includes(winner)) throw new ClientError('승자 또는 무승부를 선택해 주세요.')
    if (!MATCH_END_REASONS.some(({ value }) => value === reason))
      throw new ClientError('종료 사유를 선택해 주세요.')
    stop(match.clock)
    match.clock.editing_round = null
    match.state = 'completed'
    match.result = { winner, reason }
    record(match, '경기 종료')
  },
  correct(match) {
    // `start` does nothing in this phase, so further play needs a new round or a newly set time.
    match.clock.phase = 'ended'
    correctRound(match, match.clock.round)
  },
  settings(match, form) {
    const config = validateScoreboardSettings(form)
    match.participants = participants(config)
    if (match.state === 'draft') {
      match.config = config
      match.clock.remaining_ms = config.duration * 1000
    } else {
      // Names and display options may change after the start. Duration, points and penalty rules
      // may not: scores already entered depend on them.
      const { names, design, showControls, redFirst } = config
      Object.assign(match.config, { names, design, showControls, redFirst })
    }
  },
}

function stop(clock: ScoreboardClock) {
  clock.running = false
  clock.deadline = null
}

/**
 * Turns the remaining time into a deadline: 120 s started at 5,000 ends at 125,000. Paused at
 * 35,000, it has 90,000 ms left, and resuming at 50,000 gives 140,000.
 */
function run(clock: ScoreboardClock, now: number) {
  clock.running = true
  clock.deadline = now + clock.remaining_ms
}

/**
 * Leaves `running` alone, so the clock has to be stopped before this is called.
 */
function prepareRound(clock: ScoreboardClock, { duration }: ScoreboardSettings) {
  clock.phase = 'ready'
  clock.remaining_ms = duration * 1000
}

function correctRound(match: ScoreboardMatch, round: number) {
  stop(match.clock)
  match.clock.editing_round = round
  match.state = 'active'
  match.result = null
  refreshLastInput(match)
}

function addRound(match: ScoreboardMatch, most: number, now: number) {
  const { clock, config, rounds } = match
  if (clock.phase !== 'ended' || clock.editing_round !== null)
    throw new ClientError('현재 라운드를 먼저 종료해 주세요.')
  if (rounds.length >= Math.min(most, MAX_ROUNDS))
    throw new ClientError('추가할 수 있는 라운드를 확인해 주세요.')
  rounds.push(emptyRound())
  // Raised before recording, so the entry below belongs to the new round and undo can't reach into
  // the previous one.
  clock.round++
  if (config.rest > 0) {
    clock.phase = 'rest'
    clock.remaining_ms = config.rest * 1000
    run(clock, now)
  } else prepareRound(clock, config)
  record(match, `${clock.round + 1}라운드 준비`)
}

/**
 * Uses `??` because 0 is a valid round to correct; `||` would skip it.
 */
const shownRound = ({ clock }: ScoreboardMatch) => clock.editing_round ?? clock.round

function input(
  match: ScoreboardMatch,
  side: unknown,
  label: string,
  change: (round: RoundInput, side: Side) => void,
) {
  const of = readWholeNumber(side, '선수', 0, 1) as Side
  const index = shownRound(match)
  const { baseScores, penalties } = match.rounds[index]!
  // Two separate copies: `before` goes into the history unchanged, and `after` is altered. The
  // round itself stays untouched until `rescoreRounds` has accepted the result.
  const before: RoundInput = { baseScores: [...baseScores], penalties: [...penalties] }
  const after: RoundInput = { baseScores: [...baseScores], penalties: [...penalties] }
  change(after, of)
  rescoreRounds(match, index, after)
  record(match, `${SIDE_LABELS[of]} ${label}`, before)
}

/**
 * Calculates the scores of all rounds again: a warning that counts for the whole match can move a deduction to another round.
 * A deduction belongs to the round in which the warnings reach its threshold.
 */
function rescoreRounds(match: ScoreboardMatch, changed: number, { baseScores, penalties }: RoundInput) {
  const { penalty, penaltyEvery, penaltyPoints, penaltyScope } = match.config
  const warned: Pair = [0, 0]
  // Results are collected first and stored after the loop, so an out-of-range score throws before
  // anything is changed.
  const results = match.rounds.map((round, index) => {
    const scores: Pair = [...(index === changed ? baseScores : round.baseScores)]
    const warnings = index === changed ? penalties : round.penalties
    for (const side of SIDES) {
      const prior = penaltyScope === 'match' ? warned[side] : 0
      // Counts the thresholds reached in this round. With a threshold of 3, two earlier warnings
      // and two new ones give floor(4/3) − floor(2/3) = 1.
      const crossed = Math.floor((prior + warnings[side]) / penaltyEvery) - Math.floor(prior / penaltyEvery)
      if (penalty === 'subtract') scores[side] -= crossed * penaltyPoints
      else if (penalty === 'opponent') scores[1 - side]! += crossed * penaltyPoints
      warned[side] += warnings[side]
    }
    if (scores.some((score) => Math.abs(score) > MAX_SCORE))
      throw new ClientError('라운드별 점수는 −999999~999999 범위입니다.')
    return scores
  })
  // Copied so that the round doesn't share arrays with the history snapshot passed in by undo.
  Object.assign(match.rounds[changed]!, { baseScores: [...baseScores], penalties: [...penalties] })
  match.rounds.forEach((round, index) => (round.scores = results[index]!))
  match.scores = [0, 1].map((side) => results.reduce((sum, scores) => sum + scores[side]!, 0)) as Pair
}

/**
 * Without `before`, an entry is just a note in the history: undo passes over it.
 */
function record(match: ScoreboardMatch, label: string, before: RoundInput | null = null) {
  match.history.push({ id: ++match.sequence, round: shownRound(match), label, before, undone: false })
  refreshLastInput(match)
}

/**
 * Has to run after each change to the history or the shown round. The search is limited to that
 * round, so undo can't alter one that isn't on display.
 */
function refreshLastInput(match: ScoreboardMatch) {
  const round = shownRound(match)
  match.last_input =
    match.history.findLast((entry) => entry.round === round && entry.before && !entry.undone) ?? null
}

export function formatMatchTime(milliseconds: number) {
  // Rounds up, so `00:00` appears when the time is really over: 1 ms still shows as `00:01`.
  const seconds = Math.max(0, Math.ceil(milliseconds / 1000))
  return [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':')
}

export function matchWinnerText({ result, participants }: Pick<ScoreboardMatch, 'result' | 'participants'>) {
  if (!result) return ''
  if (result.winner === 'draw') return '무승부'
  return `${participants.find(({ id }) => id === result.winner)!.name} 승`
}

export function matchResultText(match: ScoreboardMatch) {
  const { participants, scores, result, rounds } = match
  // Stays undefined without a result, when the text below doesn't use it.
  const reason = MATCH_END_REASONS.find(({ value }) => value === result?.reason)?.label
  return [
    `${participants[0]!.name} ${scores[0]} : ${scores[1]} ${participants[1]!.name}`,
    result ? `${matchWinnerText(match)} · ${reason}` : '경기 진행 중',
    ...rounds.map(
      ({ scores, penalties }, index) =>
        `${index + 1}라운드: ${scores[0]} : ${scores[1]} / 경고·감점 ${penalties[0]} : ${penalties[1]}`,
    ),
  ].join('\n')
}
