import type { LessonMember } from '@/api/lessons'

interface ChosenMember {
  id?: number | string
  member_id?: number | string
}
const keyOf = ({ member_id, id }: ChosenMember) => String(member_id ?? id)

/**
 * The chosen members after other lessons were chosen: members of added lessons join, those of removed lessons leave, and everybody
 * else stays as chosen by hand. Without `left`, the members of the first lesson replace whoever was chosen.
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
