import { lessonMakeupsApi } from '@/api/lessonMakeups'
import { readCurrent } from '@/api/readCurrent'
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
    distinctName: (child: Absent) => string,
  ) {
    const namesakes = namesakesAmong(
      roster.map((child) => ({ id: child.member_id, name: child.member_name })),
    ).map(({ id }) => id)
    const found = await readCurrent(absent, async (child, signal) => {
      const { member_id, member_name: q } = child
      const asked = { page: 1, q, status: 'active' as const }
      const { results } = await lessonMakeupsApi.list(center, lesson, asked, signal)
      const isNamed = results.some(
        ({ member_name, source_date, status }) =>
          member_name === q && source_date === date && ['pending', 'scheduled'].includes(status),
      )
      if (isNamed && !(namesakes.includes(member_id) && (await isWithout(child, date)))) return child
    })
    const children = (found ?? []).filter(({ member_id }) => !told.has(`${date}:${member_id}`))
    if (!children.length) return
    for (const { member_id } of children) told.add(`${date}:${member_id}`)
    throw new ClientError(
      `보강이 잡혀 있는 결석입니다: ${briefNames(children.map(distinctName))}. 출결을 바꿔도 보강은 남으니 출결 내역의 ‘보강’에서 따로 취소해 주세요. 출결을 바꾸려면 다시 저장해 주세요.`,
    )
  }

  /**
   * Returns whether a member's absence has no make-up class yet. The class that was found by name then belongs to another
   * member.
   */
  async function isWithout({ member_id, member_name: q }: Child, date: string) {
    const asked = lessonMakeupsApi.absences(center, lesson, { page: 1, q, member_id, date })
    return asked.then(({ results }) => results.length > 0).catch(() => false)
  }
}
