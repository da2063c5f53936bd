/*
 * Turns a number range into candidates, draws winners from candidates and formats past draws as
 * text. Drawing works on a filtered copy, so the caller's list stays unchanged, and the source of
 * random indexes can be passed in. Input outside the limits throws a `ClientError`.
 */
import { ClientError } from '@/utils/clientError'
import { MAX_ENTRIES, pickRandomIndex, type NameEntry, type PickIndex } from '../nameList'

const MAX_NUMBER = 999_999
const MAX_PER_DRAW = 100
/**
 * `Number('')` is 0, so blank input would otherwise pass as a valid number.
 */
const isBlank = (value: string | number) => !String(value).trim()

/** Returns every whole number from start to end as a candidate. */
export function parseNumberRange(start: string | number, end: string | number): NameEntry[] {
  const [first, last] = [Number(start), Number(end)]
  const isRange =
    !isBlank(start) &&
    !isBlank(end) &&
    Number.isSafeInteger(first) &&
    Number.isSafeInteger(last) &&
    first >= 0 &&
    last <= MAX_NUMBER &&
    first <= last
  if (!isRange) throw new ClientError('시작 번호부터 끝 번호까지 0~999999 사이의 정수로 입력해 주세요.')
  const length = last - first + 1
  if (length > MAX_ENTRIES) throw new ClientError('한 번에 1,000개 번호까지 추첨할 수 있습니다.')
  // Ids are positions, not the numbers themselves: 5 to 7 gives ids 0 to 2 with names '5' to '7'.
  return Array.from({ length }, (_, id) => ({ id, name: `${first + id}`, label: `${first + id}번` }))
}

export const largestDraw = (remaining: number) => Math.min(MAX_PER_DRAW, remaining)

/** Returns the winners of one draw in the order drawn. Nobody wins twice in a draw, and all candidates are equally likely. */
export function drawWinners(
  candidates: NameEntry[],
  countPerDraw: string | number,
  excludedIds: ReadonlySet<number>,
  pickIndex: PickIndex = pickRandomIndex,
): NameEntry[] {
  const pool = candidates.filter(({ id }) => !excludedIds.has(id))
  if (!pool.length)
    throw new ClientError('모든 대상을 뽑았습니다. 당첨 제외를 해제하거나 처음부터 다시 뽑아 주세요.')
  const count = isBlank(countPerDraw) ? NaN : Number(countPerDraw)
  const most = largestDraw(pool.length)
  if (!Number.isSafeInteger(count) || count < 1 || count > most)
    throw new ClientError(`한 번에 뽑을 수를 1~${most} 사이의 정수로 입력해 주세요.`)

  return Array.from({ length: count }, () => {
    const index = pickIndex(pool.length)
    const winner = pool[index]
    // An index outside the pool finds nobody, and the whole draw is dropped.
    if (!winner) throw new ClientError('추첨을 완료하지 못했습니다. 다시 시도해 주세요.')
    // Fills the gap with the last candidate, so nobody else has to shift. If A wins from [A, B,
    // C], the pool becomes [C, B]. A winner in last place is already gone after the pop.
    const last = pool.pop()!
    if (last !== winner) pool[index] = last
    return winner
  })
}

export const formatDrawHistory = (history: NameEntry[][]) =>
  history
    .map((winners, index) => [`${index + 1}회 추첨`, ...winners.map(({ label }) => label)].join('\n'))
    .join('\n\n')
