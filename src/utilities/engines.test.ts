/*
 * Tests the logic behind the utilities without their screens: name lists, the delayed reveal, the
 * draw, the groups, the timer and the alarm. Chance and time are controlled from outside: pickers
 * are replaced by fixed ones, the reveal runs on fake timers, and the timer functions receive the
 * clock as a number. Expected messages are the Korean texts that users read.
 */
import { describe, expect, it, vi } from 'vitest'
import { createAlarm } from './alarm'
import { drawWinners, formatDrawHistory, parseNumberRange } from './random-draw/draw'
import { formatGroupPlan, formatGroupResult, makeGroups, planGroups } from './group-maker/groups'
import { parseNameList, pickRandomIndex } from './nameList'
import { createRevealController, type RevealState } from './reveal'
import {
  advanceTimer,
  createTimerState,
  formatTimerClock,
  parseTimerDuration,
  pauseTimer,
  startTimer,
  timerReading,
} from './timer/timer'

/**
 * Entries for the numbers 1 to `count`, used as participants by the draw and group tests.
 */
const people = (count: number) => parseNumberRange(1, count)

describe('name lists', () => {
  it('parses one name per line and numbers repeated names', () => {
    // The same name in decomposed Unicode form looks identical but compares as different. It must
    // still count as a repetition. The number added is the position in the list, so the third
    // entry is `3번` although it is the second of its name.
    const decomposed = '하은'.normalize('NFD')
    expect(parseNameList(` 하은 \r\n\n민준\n${decomposed}`).map(({ id, label }) => [id, label])).toEqual([
      [0, '하은 (1번)'],
      [1, '민준'],
      [2, '하은 (3번)'],
    ])
  })

  it.each([
    ['nothing', ' \n', '이름을 한 줄에 한 명씩 입력해 주세요.'],
    ['a second spreadsheet column', '하은\t3학년', /엑셀에서는 한 열만 복사해 주세요/],
    ['81 characters', '가'.repeat(81), /80자 이내로/],
    ['1,001 names', '가\n'.repeat(1001), '한 번에 1,000명까지 입력할 수 있습니다.'],
  ])('refuses %s', (_, text, message) => expect(() => parseNameList(text)).toThrow(message))

  it('picks all indexes with the same probability', () => {
    // 2 ** 32 is not a multiple of 1000, so taking the remainder of every random number would
    // favour the indexes 0 to 295. The highest number must therefore be thrown away and another
    // one drawn: 4,294,967,295 would give 295, but the expected 5 comes from the second number.
    const values = [2 ** 32 - 1, 5]
    expect(pickRandomIndex(1000, (target) => (target[0] = values.shift()!))).toBe(5)
    for (const count of [0, 1001, 2.5])
      expect(() => pickRandomIndex(count)).toThrow('대상 수를 확인해 주세요.')
  })
})

describe('reveal', () => {
  const setUp = () => {
    vi.useFakeTimers()
    const shown: string[] = []
    const states: RevealState[] = []
    const controller = createRevealController<string>({
      onReveal: (result) => shown.push(result),
      onChange: (state) => states.push(state),
    })
    return { controller, shown, states }
  }

  it('counts down three seconds, shows the result once and pauses', () => {
    const { controller, shown, states } = setUp()
    // The second start is refused while the first countdown runs, and its result is never shown.
    expect([controller.start('하은', true), controller.start('민준', true)]).toEqual([true, false])
    vi.advanceTimersByTime(2999)
    expect(shown).toEqual([])
    vi.advanceTimersByTime(1)
    expect([shown, controller.locked]).toEqual([['하은'], true])
    vi.advanceTimersByTime(300)
    expect(controller.locked).toBe(false)
    // One entry per change: three countdown steps, then the result with its pause of 300 ms, then
    // rest. The countdown is already back at 3 when the result appears.
    expect(states.map(({ busy, countdown, cooldown }) => [busy, countdown, cooldown])).toEqual([
      [true, 3, false],
      [true, 2, false],
      [true, 1, false],
      [false, 3, true],
      [false, 3, false],
    ])
  })

  it('can be skipped after a moment, and reports nothing after disposal', () => {
    const { controller, shown, states } = setUp()
    controller.start('하은', true)
    // Skipping is ignored until 300 ms have passed, so a call at 299 ms shows nothing and the same
    // call one millisecond later does.
    vi.advanceTimersByTime(299)
    controller.reveal()
    expect(shown).toEqual([])
    vi.advanceTimersByTime(1)
    controller.reveal()
    expect(shown).toEqual(['하은'])
    vi.advanceTimersByTime(300)
    controller.start('민준', true)
    // Taken after the second start, so that any later report, be it a countdown step or the
    // result, would change the number.
    const said = states.length
    controller.dispose()
    vi.advanceTimersByTime(9000)
    expect([shown.length, states.length, controller.start('x', false)]).toEqual([1, said, false])
  })
})

describe('random draw', () => {
  // Both ends belong to the range: 0 to 999 gives exactly the 1,000 entries allowed, and 7 to 7
  // gives one.
  it.each([
    [0, 999, 1000],
    [7, 7, 1],
  ])('reads the range %s to %s', (start, end, length) =>
    expect(parseNumberRange(start, end)).toHaveLength(length),
  )
  it.each([
    [0, 1000, /1,000개 번호까지/],
    [5, 3, /사이의 정수로/],
    [1, '', /사이의 정수로/],
    [1.5, 3, /사이의 정수로/],
    [-1, 3, /사이의 정수로/],
  ])('refuses the range %s to %s', (start, end, message) =>
    expect(() => parseNumberRange(start, end)).toThrow(message),
  )

  it('never draws anyone twice or anyone excluded', () => {
    const all = people(30)
    const excluded = new Set([0, 1, 2])
    // Draws all 27 people who remain, so one repetition or one excluded person would make the
    // sorted ids differ.
    const ids = drawWinners(all, 27, excluded).map(({ id }) => id)
    expect(ids.toSorted((a, b) => a - b)).toEqual(all.slice(3).map(({ id }) => id))
    // Always picking the first place gives 4, 30, 29, because the last remaining person moves into
    // the place of the one just drawn.
    expect(drawWinners(all, 3, excluded, () => 0).map(({ name }) => name)).toEqual(['4', '30', '29'])
  })

  // The upper limit in the message is the number of people left, but 100 at most. With nobody left
  // there is no valid range, hence a message of its own.
  it.each([
    [0, 30, '한 번에 뽑을 수를 1~30 사이의 정수로 입력해 주세요.'],
    ['', 30, '한 번에 뽑을 수를 1~30 사이의 정수로 입력해 주세요.'],
    [101, 1000, '한 번에 뽑을 수를 1~100 사이의 정수로 입력해 주세요.'],
    [1, 0, /모든 대상을 뽑았습니다/],
  ])('refuses to draw %s of %s', (count, total, message) =>
    expect(() => drawWinners(people(1000).slice(0, total), count, new Set())).toThrow(message),
  )

  it('writes the draws as text', () => {
    const [a, b, c] = people(3)
    expect(formatDrawHistory([[a!, b!], [c!]])).toBe('1회 추첨\n1번\n2번\n\n2회 추첨\n3번')
  })
})

describe('group maker', () => {
  // Ten people with at most 4 in a group need 3 groups, of 3 or 4 people. The last row reaches
  // exactly the limit of 100 groups.
  it.each([
    [10, 'size', '4', '총 10명 · 3개 조 · 3~4명씩'],
    [7, 'count', 7, '총 7명 · 7개 조 · 1명씩'],
    [1000, 'size', 10, '총 1,000명 · 100개 조 · 10명씩'],
  ] as const)('plans %s people by %s %s', (total, mode, value, text) =>
    expect(formatGroupPlan(planGroups(total, mode, value))).toBe(text),
  )
  // The last row would need 200 groups; the message names 10 because that is the smallest size
  // with which 1,000 people fit into 100 groups.
  it.each([
    [1, 'count', 1, '조 편성은 2~1,000명으로 할 수 있습니다.'],
    [5, 'count', ' ', '조 수를 1~5 사이의 정수로 입력해 주세요.'],
    [150, 'count', 101, '조 수를 1~100 사이의 정수로 입력해 주세요.'],
    [1000, 'size', 5, /한 조 최대 인원을 10명 이상으로 늘려 주세요/],
  ] as const)('refuses %s people by %s %s', (total, mode, value, message) =>
    expect(() => planGroups(total, mode, value)).toThrow(message),
  )

  it('puts everyone into one group, larger groups first', () => {
    const groups = makeGroups(people(10), 'count', 3)
    expect(groups.map(({ label, members }) => [label, members.length])).toEqual([
      ['1조', 4],
      ['2조', 3],
      ['3조', 3],
    ])
    expect(new Set(groups.flatMap(({ members }) => members.map(({ id }) => id))).size).toBe(10)
    // With index 0 each time, the order 1, 2, 3 turns into 3, 2, 1 and then 2, 3, 1. The first
    // group takes two of them and the second takes the rest.
    expect(formatGroupResult(makeGroups(people(3), 'count', 2, () => 0))).toBe(
      '조 편성 결과\n총 3명 · 2개 조\n\n1조 (2명)\n2번\n3번\n\n2조 (1명)\n1번',
    )
  })
})

describe('timer', () => {
  it.each([
    ['007 ', '0', '0', 25_200_000],
    ['23', '59', '59', 86_399_000],
    ['0', '0', '0', '1초 이상으로 설정해 주세요.'],
    ['24', '0', '0', '시간은 0~23, 분과 초는 0~59로 입력해 주세요.'],
    ['0', '1.5', '', '시간·분·초를 0 이상의 정수로 입력해 주세요.'],
  ])('reads %s:%s:%s', (hours, minutes, seconds, expected) => {
    const read = () => parseTimerDuration(hours, minutes, seconds)
    if (typeof expected === 'number') expect(read()).toBe(expected)
    else expect(read).toThrow(expected)
  })

  it('calculates the time from the clock', () => {
    // Started at 100 with 5,000 ms, the countdown ends at 5,100. At 5,099 one millisecond is left,
    // which is still shown as a full second.
    const started = startTimer(createTimerState('countdown', 5000), 100)
    const almost = advanceTimer(started, 5099)
    expect([timerReading(almost), formatTimerClock(timerReading(almost))]).toEqual([1, '00:01'])
    // A clock that goes backwards must not take away elapsed time.
    expect(advanceTimer(almost, 50).elapsed).toBe(4999)
    // Pausing at the very end finishes the countdown, and starting it again begins from zero.
    const finished = pauseTimer(almost, 5100)
    expect([finished.status, timerReading(finished)]).toEqual(['finished', 0])
    expect(advanceTimer(startTimer(finished, 0), 1000).elapsed).toBe(1000)

    const paused = pauseTimer(startTimer(createTimerState('stopwatch'), 0), 2000)
    // Two seconds before the pause and one after it; the 7,000 ms in between don't count.
    expect(advanceTimer(startTimer(paused, 9000), 10_000).elapsed).toBe(3000)
  })

  it.each([
    [59_001, true, '01:00'],
    [59_001, false, '00:59'],
    [3_600_000, true, '01:00:00'],
    [-1, true, '00:00'],
  ])('shows %s ms, rounded up %s, as %s', (time, roundUp, text) =>
    expect(formatTimerClock(time, roundUp)).toBe(text),
  )
})

it('plays three beeps only while the audio output runs', async () => {
  const beeps: { start: number; stopped: boolean }[] = []
  class Audio {
    state = 'suspended'
    currentTime = 10
    destination = {}
    resume = async () => void (this.state = 'running')
    close = async () => void (this.state = 'closed')
    createGain = () => ({
      gain: { setValueAtTime() {}, linearRampToValueAtTime() {} },
      connect: (next: unknown) => next,
      disconnect() {},
    })
    createOscillator() {
      const beep = { start: 0, stopped: false }
      beeps.push(beep)
      return {
        frequency: {},
        // Returns its argument, as the real `connect` does, because the alarm chains the calls.
        connect: (next: unknown) => next,
        disconnect() {},
        start: (time: number) => (beep.start = time),
        stop: (time?: number) => (beep.stopped = time === undefined),
      }
    }
  }
  const alarm = createAlarm(() => Audio as unknown as new () => AudioContext)
  expect(alarm.play).toThrow('unavailable')
  await alarm.prepare()
  alarm.play()
  alarm.play()
  // The second `play` cuts off the three beeps of the first and schedules the same times again, as
  // the clock stands still at 10.
  expect(beeps.map(({ start, stopped }) => [start, stopped])).toEqual(
    [true, false].flatMap((stopped) => [10, 10.45, 10.9].map((start) => [start, stopped])),
  )
  alarm.dispose()
  await expect(alarm.prepare()).rejects.toThrow('closed')
  await expect(createAlarm(() => undefined).prepare()).rejects.toThrow('unsupported')
})
