/*
 * Describes the rules of a match in two shapes, the form as typed and the settings as numbers, and
 * converts the first into the second. validateScoreboardSettings hands the fields to small readers
 * that return a clean value or throw a ClientError with a message for the user. The first failure
 * ends the conversion, so a caller gets complete settings or none. A side is an index, 0 for blue
 * and 1 for red, into pairs such as SIDE_LABELS and names.
 */
import { ClientError } from '@/utils/clientError'

export const SIDES = [0, 1] as const
export type Side = (typeof SIDES)[number]
export type Pair = [number, number]
/** Blue, then red. Messages and the history always use these words, never the names. */
export const SIDE_LABELS = ['청', '홍'] as const

export const SCOREBOARD_DESIGNS = [
  { value: 'classic', label: '기본', theme: 'light' },
  { value: 'arena', label: '경기장', theme: 'dark' },
  { value: 'minimal', label: '간결하게', theme: 'light' },
  { value: 'broadcast', label: '중앙형', theme: 'dark' },
  { value: 'stacked', label: '상하형', theme: 'dark' },
] as const
export type ScoreboardDesign = (typeof SCOREBOARD_DESIGNS)[number]['value']
/** Returns a design's theme, which doesn't depend on the page's theme. */
export const themeOf = (design: ScoreboardDesign) =>
  SCOREBOARD_DESIGNS.find(({ value }) => value === design)!.theme

/** "record": warnings are only counted. "subtract": the warned side loses points. "opponent": the other side gets points. */
type PenaltyRule = 'record' | 'subtract' | 'opponent'
type PenaltyScope = 'round' | 'match'
const PENALTY_RULES = ['record', 'subtract', 'opponent']
const PENALTY_SCOPES = ['round', 'match']

type Typed = string | number

/** Form input for the settings. Numbers may still be strings. */
export interface ScoreboardSettingsForm {
  blue: string
  red: string
  minutes: Typed
  seconds: Typed
  rounds: Typed
  rest: Typed
  points: string
  penalty: PenaltyRule
  penaltyEvery: Typed
  penaltyPoints: Typed
  penaltyScope: PenaltyScope
  showControls: boolean
  design: ScoreboardDesign
  redFirst: boolean
}

export interface ScoreboardSettings {
  names: [string, string]
  /** Seconds per round. `rest` is in seconds, too; 0 means no rest. */
  duration: number
  rounds: number
  rest: number
  /** Point values of the buttons and keys, in order. */
  points: number[]
  penalty: PenaltyRule
  /**
   * Each time this many warnings add up, a score changes by penaltyPoints. Both are 1 if warnings
   * are only recorded.
   */
  penaltyEvery: number
  penaltyPoints: number
  penaltyScope: PenaltyScope
  showControls: boolean
  design: ScoreboardDesign
  redFirst: boolean
}

export const defaultSettingsForm = (): ScoreboardSettingsForm => ({
  blue: '',
  red: '',
  minutes: 2,
  seconds: 0,
  rounds: 1,
  rest: 30,
  points: '1, 2, 3',
  penalty: 'record',
  penaltyEvery: 1,
  penaltyPoints: 1,
  penaltyScope: 'round',
  showControls: true,
  design: 'classic',
  redFirst: false,
})

export function readWholeNumber(value: unknown, label: string, lowest: number, highest: number) {
  // Number('') is 0, so blank input becomes NaN first. Otherwise an empty field would pass as zero
  // wherever zero is allowed, such as the rest time.
  const number = String(value ?? '').trim() ? Number(value) : NaN
  if (!Number.isInteger(number) || number < lowest || number > highest)
    throw new ClientError(`${label}: ${lowest}~${highest} 사이의 정수를 입력해 주세요.`)
  return number
}

function readPoints(text: string) {
  // Splits at commas, full-width commas and white space, and drops empty pieces: "1, 2,,3" gives
  // 1, 2 and 3.
  const points = String(text)
    .split(/[,，\s]+/)
    .filter(Boolean)
    .map((piece) => readWholeNumber(piece, '득점 단위', 1, 10))
  // Duplicates are compared as numbers, so "1, 01" is refused. The limit of five matches the
  // number of point keys that each side has in POINT_KEYS.
  if (!points.length || points.length > 5 || new Set(points).size !== points.length)
    throw new ClientError('득점 단위는 중복 없이 1~5개 입력해 주세요.')
  return points
}

function readDuration({ minutes, seconds }: ScoreboardSettingsForm) {
  const duration = readWholeNumber(minutes, '분', 0, 30) * 60 + readWholeNumber(seconds, '초', 0, 59)
  // The total needs its own check: 30 minutes and 1 second pass field by field, but make 1801
  // seconds. In the same way 0 minutes and 9 seconds are too short.
  if (duration < 10 || duration > 1800) throw new ClientError('경기 시간은 10초~30분으로 입력해 주세요.')
  return duration
}

function readName(typed: string, side: Side) {
  // A blank name falls back to the side's label, so the settings always carry a name to display.
  const name = String(typed).trim() || SIDE_LABELS[side]
  if (name.length > 60) throw new ClientError('선수 이름은 60자 이내로 입력해 주세요.')
  return name
}

const mustBe = (isKnown: boolean, message: string) => {
  if (!isKnown) throw new ClientError(message)
}

/** Validates the form. Throws an error for the first invalid field. */
export function validateScoreboardSettings(form: ScoreboardSettingsForm): ScoreboardSettings {
  const { penalty, penaltyScope, design } = form
  const duration = readDuration(form)
  const points = readPoints(form.points)
  // The declared types don't hold at run time: stored preferences reach this point as parsed JSON
  // with a cast, so the choices are compared with the known values.
  mustBe(PENALTY_RULES.includes(penalty), '경고·감점 방식을 선택해 주세요.')
  mustBe(PENALTY_SCOPES.includes(penaltyScope), '경고 누적 범위를 선택해 주세요.')
  mustBe(
    SCOREBOARD_DESIGNS.some(({ value }) => value === design),
    '점수판 디자인을 선택해 주세요.',
  )
  // If warnings are only recorded, the two numbers have no effect. They are then replaced by 1
  // without being read, so leftover invalid input in them can't block the form.
  const counts = penalty !== 'record'
  return {
    names: [readName(form.blue, 0), readName(form.red, 1)],
    duration,
    rounds: readWholeNumber(form.rounds, '라운드 수', 1, 9),
    rest: readWholeNumber(form.rest, '휴식 시간', 0, 600),
    points,
    penalty,
    penaltyEvery: counts ? readWholeNumber(form.penaltyEvery, '경고 기준 횟수', 1, 10) : 1,
    penaltyPoints: counts ? readWholeNumber(form.penaltyPoints, '경고 반영 점수', 1, 10) : 1,
    penaltyScope,
    showControls: form.showControls !== false,
    design,
    redFirst: form.redFirst === true,
  }
}

/**
 * Works on the form as well as on validated settings, and inserts the numbers as they are. With
 * "subtract", 2 warnings, 1 point and "round" it gives "경고 2회마다 본인 −1점 · 라운드별 계산".
 */
export function describePenaltyRule(
  rule: Pick<ScoreboardSettingsForm, 'penalty' | 'penaltyEvery' | 'penaltyPoints' | 'penaltyScope'>,
) {
  if (rule.penalty === 'record') return '경고 횟수만 기록'
  const change = `${rule.penalty === 'subtract' ? '본인 −' : '상대 +'}${rule.penaltyPoints}점`
  const scope = rule.penaltyScope === 'match' ? '경기 전체 누적' : '라운드별 계산'
  return `경고 ${rule.penaltyEvery}회마다 ${change} · ${scope}`
}
