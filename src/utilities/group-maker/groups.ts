/*
 * Splits a list of participants into random groups and writes plans and results as Korean text.
 * `planGroups` checks the input and works out the number and sizes of the groups; `makeGroups`
 * relies on it before shuffling, so a preview and the real division follow the same rules. Invalid
 * input ends in a `ClientError` with a message for the user.
 */
import { ClientError } from '@/utils/clientError'
import { formatCount } from '@/utils/count'
import { MAX_ENTRIES, pickRandomIndex, type NameEntry, type PickIndex } from '../nameList'

const MAX_GROUPS = 100

/** "count": a number of groups. "size": the most people in one group. */
export type GroupMode = 'count' | 'size'

export interface GroupPlan {
  total: number
  groupCount: number
  minSize: number
  maxSize: number
  mode: GroupMode
  value: number
}
export interface Group {
  id: number
  label: string
  members: NameEntry[]
}

/**
 * There can't be more groups than people, so no group is empty. A size may exceed the total: 5
 * people with a size of 10 form one group.
 */
export const largestValue = (mode: GroupMode, total: number) =>
  mode === 'count' ? Math.min(total, MAX_GROUPS) : MAX_ENTRIES

export function planGroups(total: number, mode: GroupMode, input: string | number): GroupPlan {
  if (!Number.isSafeInteger(total) || total < 2 || total > MAX_ENTRIES)
    throw new ClientError('조 편성은 2~1,000명으로 할 수 있습니다.')
  if (mode !== 'count' && mode !== 'size')
    throw new ClientError('조 수 또는 조별 인원 중 편성 기준을 선택해 주세요.')
  const value = String(input).trim() ? Number(input) : NaN
  const bound = largestValue(mode, total)
  if (!Number.isSafeInteger(value) || value < 1 || value > bound) {
    const subject = mode === 'count' ? '조 수를' : '한 조 최대 인원를'
    throw new ClientError(`${subject} 1~${formatCount(bound)} 사이의 정수로 입력해 주세요.`)
  }
  // Rounded up so that no group exceeds the requested size: 10 people by 4 need 3 groups, of 4, 3
  // and 3.
  const groupCount = mode === 'count' ? value : Math.ceil(total / value)
  if (groupCount > MAX_GROUPS)
    throw new ClientError(
      `조는 최대 ${MAX_GROUPS}개까지 만들 수 있습니다. 한 조 최대 인원을 ${Math.ceil(total / MAX_GROUPS)}명 이상으로 늘려 주세요.`,
    )
  return {
    total,
    groupCount,
    minSize: Math.floor(total / groupCount),
    maxSize: Math.ceil(total / groupCount),
    mode,
    value,
  }
}

/** Shuffles the participants and deals them into groups whose sizes differ by one at most, larger groups first. */
export function makeGroups(
  participants: NameEntry[],
  mode: GroupMode,
  value: string | number,
  pickIndex: PickIndex = pickRandomIndex,
): Group[] {
  const { groupCount, minSize, total } = planGroups(participants.length, mode, value)
  // A repeated id would put the same participant into the result twice.
  if (new Set(participants.map(({ id }) => id)).size !== total)
    throw new ClientError('명단을 확인한 뒤 다시 편성해 주세요.')

  // The caller's list keeps its order.
  const shuffled = [...participants]
  // A Fisher-Yates shuffle from the end. The index may equal `last`, so an entry can stay in
  // place; without that, some orders could never occur.
  for (let last = total - 1; last > 0; last--) {
    const index = pickIndex(last + 1)
    if (!Number.isInteger(index) || index < 0 || index > last)
      throw new ClientError('조를 편성하지 못했습니다. 다시 시도해 주세요.')
    ;[shuffled[last], shuffled[index]] = [shuffled[index]!, shuffled[last]!]
  }
  const larger = total % groupCount
  return Array.from({ length: groupCount }, (_, index) => {
    // The larger groups before this one each push the start back by one. Ten people in 3 groups
    // start at 0, 4 and 7.
    const start = index * minSize + Math.min(index, larger)
    const size = minSize + (index < larger ? 1 : 0)
    return { id: index + 1, label: `${index + 1}조`, members: shuffled.slice(start, start + size) }
  })
}

export function formatGroupPlan({ total, groupCount, minSize, maxSize }: GroupPlan) {
  const size = minSize === maxSize ? minSize : `${minSize}~${maxSize}`
  return `총 ${formatCount(total)}명 · ${groupCount}개 조 · ${size}명씩`
}

export function formatGroupResult(groups: Group[]) {
  const total = groups.reduce((sum, { members }) => sum + members.length, 0)
  const lists = groups.map(({ label, members }) =>
    [`${label} (${members.length}명)`, ...members.map((member) => member.label)].join('\n'),
  )
  return [`조 편성 결과\n총 ${formatCount(total)}명 · ${groups.length}개 조`, ...lists].join('\n\n')
}
