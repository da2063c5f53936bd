import type { GradeTrack, RankExamSettings } from './records'

interface Tagged {
  tags: { id: number }[]
}

/** Returns the member's grades on a track. There should be at most one, but tags can also be set by hand. */
export const heldLevels = ({ tags }: Tagged, track: GradeTrack | undefined) =>
  (track?.levels ?? []).filter(({ tag_id }) => tags.some(({ id }) => id === tag_id))

/** Returns a member's current and next grade on a track, or a message if either is missing. */
export function gradeLevelOf(member: Tagged, track: GradeTrack | undefined) {
  const [held, another] = heldLevels(member, track)
  if (!held || another) {
    const message = held ? '급수 태그가 여러 개입니다.' : '현재 급수를 지정해 주세요.'
    return { current: null, target: null, message }
  }
  const target = track!.levels[track!.levels.indexOf(held) + 1]?.tag_id ?? null
  return { current: held.tag_id, target, message: target === null ? '마지막 단계입니다.' : '' }
}

/** Returns the grades above the member's current one. */
export function higherLevels(member: Tagged, track: GradeTrack | undefined) {
  const { current } = gradeLevelOf(member, track)
  const levels = track?.levels ?? []
  return current === null ? [] : levels.slice(levels.findIndex(({ tag_id }) => tag_id === current) + 1)
}

export const tagNameIn = ({ tags }: Pick<RankExamSettings, 'tags'>, id: number | null, unknown: string) =>
  tags.find((tag) => tag.id === id)?.name ?? unknown
