import { lessonMakeupsApi, type MakeupAbsence } from '@/api/lessonMakeups'
import type { LessonKey } from '@/api/lessons'
import { listMemberOptions } from '@/api/members'

/**
 * Returns member numbers by absence ID, for names that occur more than once. An absence contains only the child's name, so the
 * absences of each child with that name are requested separately.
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
