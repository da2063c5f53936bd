import { lessonMakeupsApi, type MakeupAbsence } from '@/api/lessonMakeups'
import type { LessonKey } from '@/api/lessons'
import { listMemberOptions } from '@/api/members'

/**
 * An absence names its child, but doesn't say which of two with that name. Where a name stands there twice, each child of that name is
 * asked for by itself: answers the member numbers, by absence.
 */
export async function readAbsenceOwners(
  center: string,
  lesson: LessonKey,
  absences: readonly MakeupAbsence[],
  signal: AbortSignal,
) {
  const names = absences.map(({ member_name }) => member_name.trim())
  const repeated = [...new Set(names.filter((name, at) => names.indexOf(name) !== at))]
  const owners = new Map<string, string>()
  await Promise.all(
    repeated.map(async (name) => {
      const found = await listMemberOptions(center, signal, name)
      const children = found.filter((one) => one.name.trim() === name)
      if (children.length < 2) return
      for (const { id, member_id: number } of children) {
        const params = { page: 1, q: name, member_id: id }
        const { results } = await lessonMakeupsApi.absences(center, lesson, params, signal)
        for (const absence of results) owners.set(String(absence.id), String(number ?? ''))
      }
    }),
  )
  return owners
}
