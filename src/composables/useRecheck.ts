import { onScopeDispose, ref } from 'vue'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { readIfPossible } from '@/core/readIfPossible'
import { groupByReason, reasonText } from '@/utils/rowsByReason'
import { askWhomToInclude } from './askWhomToInclude'

export interface Look<Row> {
  /** Loads the current version of the rows. Deleted rows are missing in the result. */
  read: (rows: readonly Row[], signal: AbortSignal) => Promise<readonly Row[]>
  keyOf: (row: Row) => unknown
  /** Returns the row's name, as returned by `useDistinctNames`. */
  distinctName: (row: Row) => string
  /**
   * Returns why the action no longer fits a row, such as "이용종료". The row is left out unless the user includes it. `before` is the
   * row as shown on screen.
   */
  warningFor?: (now: Row, before: Row) => string | false | undefined
  /** Returns why the action is impossible for a row, such as "이미 납부". The row is always left out. */
  blockedFor?: (now: Row, before: Row) => string | false | undefined
  /** Shown if the rows can't be loaded. The action then continues with the rows as shown on screen. */
  unknown?: string
  /** Shown if the rows can't be loaded and the action must not continue without them, for example to send an invitation link. */
  needed?: string
  unit?: string
}

/**
 * Loads rows again before a message, bill or decision is sent, because the screen may have been open for hours:
 *
 *     const { isLooking, recheck } = useRecheck()
 *     const meant = await recheck(rows, { read, keyOf, distinctName, warningFor, blockedFor })
 *     if (meant) …
 *
 * Names rows that the action no longer fits, and asks about them. Returns the current rows that it still applies to, or
 * `undefined` if it applies to none; the user has been told why then.
 */
export function useRecheck() {
  const ask = useAsk()
  const notify = useNotifications()
  const isLooking = ref(false)
  let isLeft = false
  onScopeDispose(() => (isLeft = true))
  return { isLooking, recheck, withdraw: ask.withdraw }

  async function recheck<Row>(rows: readonly Row[], look: Look<Row>): Promise<Row[] | undefined> {
    if (isLooking.value || !rows.length) return
    isLooking.value = true
    try {
      const present = await readIfPossible((signal) => look.read(rows, signal))
      if (present) return await confirmTargets(rows, present, look)
      if (look.needed) return void notify.error(look.needed)
      if (look.unknown) notify.info(look.unknown)
      return [...rows]
    } finally {
      isLooking.value = false
    }
  }

  async function confirmTargets<Row>(before: readonly Row[], present: readonly Row[], look: Look<Row>) {
    const { keyOf, distinctName, warningFor = () => '', blockedFor = () => '', unit = '명' } = look
    const now = new Map(present.map((row) => [String(keyOf(row)), row]))
    const nowOf = (row: Row) => now.get(String(keyOf(row)))
    const isBlocked = (row: Row) => (nowOf(row) ? blockedFor(nowOf(row)!, row) : '삭제됨')
    const hasWarning = (row: Row) => warningFor(nowOf(row)!, row)

    const possible = before.filter((row) => !isBlocked(row))
    const fitting = possible.filter((row) => !hasWarning(row))
    const textOf = (group: { why: string; rows: Row[] }) => reasonText(group, distinctName, unit)
    const leftOut = groupByReason(before, isBlocked).map(textOf)
    const answer = (those: Row[]) => those.map((row) => nowOf(row)!)
    if (!possible.length) return void notify.info(`진행하지 않았습니다. ${leftOut.join(' · ')}`)
    if (fitting.length === possible.length) {
      if (leftOut.length) notify.info(`제외했습니다. ${leftOut.join(' · ')}`)
      return answer(fitting)
    }

    const warnings = () => groupByReason(possible, hasWarning).map(textOf)
    // The user has left the page and can no longer be asked: report why the action was stopped.
    if (isLeft) return void notify.info(`진행하지 않았습니다. ${[...warnings(), ...leftOut].join(' · ')}`)
    const whom = await askWhomToInclude(ask, fitting.length, {
      title: '대상을 확인해 주세요',
      message: () => [...warnings(), ...leftOut.map((line) => `${line} (제외)`)].join('\n'),
      only: `나머지 ${fitting.length}${unit}만 진행`,
      all: '모두 진행',
      anyway: '그래도 진행',
    })
    return whom && answer(whom === 'all' ? possible : fitting)
  }
}
