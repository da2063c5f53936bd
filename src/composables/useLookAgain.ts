import { onScopeDispose, ref } from 'vue'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { readIfPossible } from '@/core/readIfPossible'
import { misfitsAmong, misfitText } from '@/utils/misfits'
import { askWhoIsMeant } from './askWhoIsMeant'

export interface Look<Row> {
  /** The same rows as the server has them by now; those that are gone are missing. */
  read: (rows: readonly Row[], signal: AbortSignal) => Promise<readonly Row[]>
  keyOf: (row: Row) => unknown
  /** As `useNamesakes` answers it. */
  called: (row: Row) => string
  /** Why it no longer fits, such as "이용종료": left out unless people want otherwise. `before` is what the screen has shown. */
  misfit?: (now: Row, before: Row) => string | false | undefined
  /** The same, whatever people want: "이미 납부". */
  barred?: (now: Row, before: Row) => string | false | undefined
  /** Shown if the rows can't be loaded. They then count as the screen shows them. */
  unknown?: string
  /** Shown instead where the act must not go on without them, as for a message with an invitation link. */
  needed?: string
  unit?: string
}

/**
 * Before a message, a bill or a decision leaves the centre: the rows that it concerns may have been read this morning.
 *
 *     const { isLooking, lookAgain } = useLookAgain()
 *     const meant = await lookAgain(rows, { read, keyOf, called, misfit, barred })
 *     if (meant) …
 *
 * Whom it doesn't fit any more is named. The answer are the present rows of those to whom it still goes; undefined: to nobody, and
 * people know why.
 */
export function useLookAgain() {
  const ask = useAsk()
  const notify = useNotifications()
  const isLooking = ref(false)
  let isLeft = false
  onScopeDispose(() => (isLeft = true))
  return { isLooking, lookAgain, withdraw: ask.withdraw }

  async function lookAgain<Row>(rows: readonly Row[], look: Look<Row>): Promise<Row[] | undefined> {
    if (isLooking.value || !rows.length) return
    isLooking.value = true
    try {
      const present = await readIfPossible((signal) => look.read(rows, signal))
      if (present) return await whoIsMeant(rows, present, look)
      if (look.needed) return void notify.error(look.needed)
      if (look.unknown) notify.info(look.unknown)
      return [...rows]
    } finally {
      isLooking.value = false
    }
  }

  async function whoIsMeant<Row>(before: readonly Row[], present: readonly Row[], look: Look<Row>) {
    const { keyOf, called, misfit = () => '', barred = () => '', unit = '명' } = look
    const now = new Map(present.map((row) => [String(keyOf(row)), row]))
    const nowOf = (row: Row) => now.get(String(keyOf(row)))
    const isBarred = (row: Row) => (nowOf(row) ? barred(nowOf(row)!, row) : '삭제됨')
    const isMisfit = (row: Row) => misfit(nowOf(row)!, row)

    const possible = before.filter((row) => !isBarred(row))
    const fitting = possible.filter((row) => !isMisfit(row))
    const textOf = (group: { why: string; rows: Row[] }) => misfitText(group, called, unit)
    const leftOut = misfitsAmong(before, isBarred).map(textOf)
    const answer = (those: Row[]) => those.map((row) => nowOf(row)!)
    if (!possible.length) return void notify.info(`진행하지 않았습니다. ${leftOut.join(' · ')}`)
    if (fitting.length === possible.length) {
      if (leftOut.length) notify.info(`제외했습니다. ${leftOut.join(' · ')}`)
      return answer(fitting)
    }

    const misfits = () => misfitsAmong(possible, isMisfit).map(textOf)
    // People have pressed, and gone on to another page: what can't be asked any more is told.
    if (isLeft) return void notify.info(`진행하지 않았습니다. ${[...misfits(), ...leftOut].join(' · ')}`)
    const whom = await askWhoIsMeant(ask, fitting.length, {
      title: '대상을 확인해 주세요',
      message: () => [...misfits(), ...leftOut.map((line) => `${line} (제외)`)].join('\n'),
      only: `나머지 ${fitting.length}${unit}만 진행`,
      all: '모두 진행',
      anyway: '그래도 진행',
    })
    return whom && answer(whom === 'all' ? possible : fitting)
  }
}
