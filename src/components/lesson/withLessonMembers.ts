import type { LessonMember } from '@/api/lessons'

interface ChosenMember {
  id?: number | string
  member_id?: number | string
}
const keyOf = ({ member_id, id }: ChosenMember) => String(member_id ?? id)

/**
 * Returns the chosen members after a change of lessons: adds members of added lessons, removes those of removed lessons and
 * keeps the rest. Without `left`, the lesson's members replace all chosen ones.
 */
export function withLessonMembers<Row extends ChosenMember>(
  chosen: readonly Row[],
  joined: readonly Row[],
  left?: readonly LessonMember[],
) {
  if (!left) return [...joined]
  const present = new Set(chosen.map(keyOf))
  const gone = new Set(left.map(keyOf))
  return [
    ...chosen.filter((row) => !gone.has(keyOf(row))),
    ...joined.filter((row) => !present.has(keyOf(row))),
  ]
}
