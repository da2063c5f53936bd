import { lessonMakeupsApi, type Makeup } from '@/api/lessonMakeups'
import { fetchAllPages } from '@/composables/table/fetchAllPages'
import { readIfPossible } from '@/core/readIfPossible'
import { briefNames } from '@/utils/briefNames'
import { ClientError } from '@/utils/clientError'
import { namesakesAmong } from '@/utils/namesakes'
import type { RosterRow } from './rosterRows'

type Child = Pick<RosterRow, 'member_id' | 'member_name'>

/**
 * Warns once when an absence with a make-up class is corrected: the class remains until it is cancelled. The next save goes
 * through.
 */
export function createMakeupReminder(center: string, lesson: string) {
  const told = new Set<string>()

  /** `roster`: all members of the lesson. It is needed because a make-up class has only a name, which two members may share. */
  return async function remind<Absent extends Child>(
    date: string,
    absent: readonly Absent[],
    roster: readonly Child[],
    called: (child: Absent) => string,
  ) {
    if (!absent.length) return
    const found = await readIfPossible((signal) => findChildren(date, absent, roster, signal))
    const children = (found ?? []).filter(({ member_id }) => !told.has(`${date}:${member_id}`))
    if (!children.length) return
    for (const { member_id } of children) told.add(`${date}:${member_id}`)
    throw new ClientError(
      `보강이 잡혀 있는 결석입니다: ${briefNames(children.map(called))}. 출결을 바꿔도 보강은 남으니 출결 내역의 ‘보강’에서 따로 취소해 주세요. 출결을 바꾸려면 다시 저장해 주세요.`,
    )
  }

  /** Returns the members whose absence on this day has a make-up class. */
  async function findChildren<Absent extends Child>(
    date: string,
    absent: readonly Absent[],
    roster: readonly Child[],
    signal: AbortSignal,
  ) {
    const makeups = await read(absent.length === 1 ? absent[0]!.member_name : '', signal)
    const named = new Set(
      makeups
        .filter(
          ({ source_date, status }) => source_date === date && ['pending', 'scheduled'].includes(status),
        )
        .map(({ member_name }) => member_name),
    )
    const doubtful = new Set(
      namesakesAmong(roster.map((child) => ({ id: child.member_id, name: child.member_name }))).map(
        ({ id }) => id,
      ),
    )
    const found = await Promise.all(
      absent
        .filter((child) => named.has(child.member_name))
        .map(async (child) =>
          doubtful.has(child.member_id) && (await isWithout(child, date)) ? [] : [child],
        ),
    )
    return found.flat()
  }

  function read(q: string, signal: AbortSignal) {
    return fetchAllPages<Makeup>({
      fetchPage: ({ page }) =>
        lessonMakeupsApi.list(center, lesson, { page: Number(page), q, status: 'active' }, signal),
      signal,
    })
  }

  /**
   * Returns whether a member's absence can still get a make-up class. An existing one then belongs to another member of the
   * same name.
   */
  async function isWithout({ member_id, member_name: q }: Child, date: string) {
    const asked = lessonMakeupsApi.absences(center, lesson, { page: 1, q, member_id, date })
    return asked.then(({ results }) => results.length > 0).catch(() => false)
  }
}
