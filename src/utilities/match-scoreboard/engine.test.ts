/*
 * Exercises the match engine together with its settings and keyboard modules. Scoring and clock
 * cases build a match through `play`, which replays a list of actions on a new match and returns
 * it for inspection. Time is passed in as a number rather than read from the system, so rounds and
 * rests can end at exact milliseconds. The later cases cover formatting and the path from a key
 * event to a match action.
 */
import { describe, expect, it } from 'vitest'
import {
  advanceMatchClock,
  applyMatchAction,
  createMatch,
  formatMatchTime,
  matchResultText,
  MAX_ROUNDS,
  type MatchAction,
  type ScoreboardMatch,
} from './engine'
import { readShortcutKey, shortcutAction } from './keyboard'
import { defaultSettingsForm, describePenaltyRule, validateScoreboardSettings } from './settings'

const form = (changes: object = {}) => ({ ...defaultSettingsForm(), ...changes })
type Step = [MatchAction, object?]
/**
 * Applies the steps at time 0, so a started round has a deadline equal to its length in
 * milliseconds and no time passes between steps.
 */
function play(changes: object, ...steps: Step[]) {
  const match = createMatch(form(changes))
  for (const [action, data] of steps) applyMatchAction(match, action, data, 0)
  return match
}
const scores = (match: ScoreboardMatch) => match.rounds.map((round) => round.scores)
const blue = { side: 0 }

describe('settings', () => {
  // Point values may be separated by commas, full-width commas or spaces and keep their order; a
  // blank name becomes the side's default.
  it.each([
    [{ minutes: 30, seconds: 0 }, { duration: 1800 }],
    [{ points: '3，1 2' }, { points: [3, 1, 2] }],
    [{ blue: ' ', red: ' 하은 ' }, { names: ['청', '하은'] }],
    [{ penalty: 'record', penaltyEvery: '' }, { penaltyEvery: 1 }],
  ])('reads %o', (changes, expected) =>
    expect(validateScoreboardSettings(form(changes))).toMatchObject(expected),
  )

  // The first two rows lie one second outside the range on either side: 9 seconds, and 30 minutes
  // 1 second.
  it.each([
    [{ minutes: 0, seconds: 9 }, '경기 시간은 10초~30분으로 입력해 주세요.'],
    [{ minutes: 30, seconds: 1 }, '경기 시간은 10초~30분으로 입력해 주세요.'],
    [{ minutes: '' }, '분: 0~30 사이의 정수를 입력해 주세요.'],
    [{ points: '1, 1' }, '득점 단위는 중복 없이 1~5개 입력해 주세요.'],
    [{ points: '11' }, '득점 단위: 1~10 사이의 정수를 입력해 주세요.'],
    [{ red: '가'.repeat(61) }, '선수 이름은 60자 이내로 입력해 주세요.'],
    [{ penalty: 'subtract', penaltyEvery: 0 }, '경고 기준 횟수: 1~10 사이의 정수를 입력해 주세요.'],
  ])('refuses %o', (changes, message) =>
    expect(() => validateScoreboardSettings(form(changes))).toThrow(message),
  )
})

describe('scoring', () => {
  // Gives blue one warning in each of two rounds. It needs `rest: 0`, since otherwise `next` would
  // begin a rest and `start` wouldn't open the round.
  const twoRounds: Step[] = [['penalty', blue], ['end_round'], ['next'], ['start'], ['penalty', blue]]
  // Three warnings in one round cross the threshold of two once, giving −1. One warning per round
  // crosses it under the `match` scope alone, and the deduction lands in the second round, where
  // the count reaches two.
  it.each([
    [
      'subtract',
      'round',
      [
        ['penalty', blue],
        ['penalty', blue],
        ['penalty', blue],
      ],
      [[-1, 0]],
    ],
    [
      'subtract',
      'round',
      twoRounds,
      [
        [0, 0],
        [0, 0],
      ],
    ],
    [
      'subtract',
      'match',
      twoRounds,
      [
        [0, 0],
        [-1, 0],
      ],
    ],
    [
      'opponent',
      'match',
      twoRounds,
      [
        [0, 0],
        [0, 1],
      ],
    ],
    [
      'record',
      'match',
      twoRounds,
      [
        [0, 0],
        [0, 0],
      ],
    ],
  ] as [string, string, Step[], number[][]][])(
    'takes every second warning by "%s" over one %s',
    (penalty, penaltyScope, steps, expected) =>
      expect(
        scores(play({ penalty, penaltyScope, penaltyEvery: 2, rest: 0, rounds: 2 }, ['start'], ...steps)),
      ).toEqual(expected),
  )

  it('recalculates later deductions when an earlier round is corrected', () => {
    const rules = { penalty: 'subtract', penaltyScope: 'match', penaltyEvery: 2, rest: 0, rounds: 2 }
    // The added warning brings round one to two, so the deduction moves there; round two starts
    // from two and ends at three, which crosses nothing: floor(3/2) − floor(2/2) = 0.
    const match = play(rules, ['start'], ...twoRounds, ['edit_round', { round: 0 }], ['penalty', blue])
    expect([scores(match), match.scores]).toEqual([
      [
        [-1, 0],
        [0, 0],
      ],
      [-1, 0],
    ])
  })

  it('undoes the inputs of the current round, newest first', () => {
    const match = play({}, ['start'], ['score', { side: 0, points: 2 }], ['penalty', blue], ['undo'])
    expect([match.rounds[0]!.penalties, match.scores]).toEqual([
      [0, 0],
      [2, 0],
    ])
    // The first call takes back the two points; the second finds nothing left and has to return
    // without an error.
    applyMatchAction(match, 'undo', undefined, 0)
    applyMatchAction(match, 'undo', undefined, 0)
    expect([match.scores, match.history.map(({ undone }) => undone)]).toEqual([
      [0, 0],
      [true, true],
    ])
  })

  it("changes nothing when an action isn't allowed", () => {
    const match = play({}, ['start'])
    // Written directly to reach the limit without many inputs; one more point would make
    // 1,000,000.
    match.rounds[0]!.baseScores = [999_999, 0]
    const before = structuredClone(match)
    expect(() => applyMatchAction(match, 'score', { side: 0, points: 1 }, 0)).toThrow(/라운드별 점수는/)
    expect(() => applyMatchAction(match, 'score', { side: 0, points: 7 }, 0)).toThrow(/득점 단위를 선택/)
    expect(match).toEqual(before)
    expect(() => applyMatchAction(createMatch(), 'deduct', blue, 0)).toThrow(/경기를 시작하거나/)
  })
})

describe('the course of a match', () => {
  it('calculates rounds and rests from the clock', () => {
    const match = play({ rounds: 2, minutes: 1 }, ['start'])
    // One millisecond before the deadline the round still runs; at the deadline itself it ends.
    expect([advanceMatchClock(match, 59_999), advanceMatchClock(match, 60_000)]).toEqual([false, true])
    expect(match.clock).toMatchObject({ phase: 'ended', remaining_ms: 0, running: false })
    applyMatchAction(match, 'next', undefined, 60_000)
    expect(match.clock).toMatchObject({ phase: 'rest', running: true, deadline: 90_000 })
    // The five seconds past the end of the rest aren't taken from the next round, which waits at
    // its full minute.
    expect(advanceMatchClock(match, 95_000)).toBe(true)
    expect(match.clock).toMatchObject({ phase: 'ready', remaining_ms: 60_000, running: false })
  })

  it('allows extra rounds, up to fifteen', () => {
    const match = play({ rounds: 1, rest: 0 }, ['start'], ['end_round'])
    expect(() => applyMatchAction(match, 'next', undefined, 0)).toThrow(/추가할 수 있는 라운드/)
    // `end_round` works from the ready phase too, so the extra rounds needn't be started.
    while (match.rounds.length < MAX_ROUNDS) {
      applyMatchAction(match, 'extra', undefined, 0)
      applyMatchAction(match, 'end_round', undefined, 0)
    }
    expect(() => applyMatchAction(match, 'extra', undefined, 0)).toThrow(/추가할 수 있는 라운드/)
    expect(shortcutAction('N', match)).toBeUndefined()
  })

  it('requires reopening a finished match before a correction', () => {
    const match = play({ blue: '하은' }, ['start'], ['score', { side: 0, points: 3 }])
    applyMatchAction(match, 'finish', { winner: '1', reason: 'forfeit' }, 0)
    expect(matchResultText(match)).toBe('하은 3 : 0 홍\n하은 승 · 기권\n1라운드: 3 : 0 / 경고·감점 0 : 0')
    expect(() => applyMatchAction(match, 'edit_round', { round: 0 }, 0)).toThrow(/점수 수정을 눌러/)
    applyMatchAction(match, 'correct', undefined, 0)
    // The reopened match stays in the ended phase, with its last round open for correction.
    expect(match).toMatchObject({
      state: 'active',
      result: null,
      clock: { editing_round: 0, phase: 'ended' },
    })
  })

  it("doesn't change the rules of a started match", () => {
    // The nine minutes are dropped, while name and design, which don't affect scoring, are taken
    // over.
    const match = play({}, ['start'], ['settings', form({ minutes: 9, red: '도윤', design: 'arena' })])
    expect(match.config).toMatchObject({ duration: 120, design: 'arena', names: ['청', '도윤'] })
  })
})

it('formats times and rules', () => {
  // Part of a second rounds up, and a negative time shows as zero.
  expect([formatMatchTime(120_000), formatMatchTime(1), formatMatchTime(-5)]).toEqual([
    '02:00',
    '00:01',
    '00:00',
  ])
  expect(describePenaltyRule(form({ penalty: 'subtract', penaltyEvery: 2 }))).toBe(
    '경고 2회마다 본인 −1점 · 라운드별 계산',
  )
})

describe('keyboard', () => {
  const press = (options: KeyboardEventInit, target: Element = document.body) => {
    let key: string | undefined
    const read = (event: KeyboardEvent) => (key = readShortcutKey(event))
    // The element has to be in the document for its event to bubble up to the window.
    document.body.append(target === document.body ? '' : target)
    window.addEventListener('keydown', read, { once: true })
    target.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true, cancelable: true, ...options }))
    if (target !== document.body) target.remove()
    return key
  }
  it('reads physical keys, and ignores them in text fields and on focused buttons', () => {
    expect(press({ code: 'KeyQ', key: 'ㅂ' })).toBe('Q')
    expect(press({ code: 'KeyQ', shiftKey: true })).toBeUndefined()
    expect(press({ code: 'KeyQ', repeat: true })).toBeUndefined()
    expect(press({ code: 'KeyQ', isComposing: true })).toBeUndefined()
    expect(press({ code: 'KeyQ' }, document.createElement('input'))).toBeUndefined()
    // Space would press the focused button itself, so it isn't a shortcut there, but letters still
    // are.
    expect(press({ code: 'Space' }, document.createElement('button'))).toBeUndefined()
    expect(press({ code: 'KeyQ' }, document.createElement('button'))).toBe('Q')
  })

  it.each([
    ['Q', { action: 'score', data: { side: 0, points: 1 } }],
    ['O', { action: 'score', data: { side: 1, points: 2 } }],
    ['E', undefined],
    ['K', { action: 'deduct', data: { side: 1 } }],
    ['S', { action: 'penalty', data: { side: 0 } }],
    ['Space', { action: 'pause' }],
    ['Backspace', undefined],
    ['F', { action: 'finish' }],
    ['N', undefined],
    ['Enter', undefined],
  ])('maps %s during a round with two point values', (key, expected) =>
    expect(shortcutAction(key, play({ points: '1 2' }, ['start']))).toEqual(expected),
  )
})
