import type { GradeTrack, RankExamSettings } from './records'

interface Tagged {
  tags: { id: number }[]
}

/** Where a member stands on a ladder, and the next grade up. The message says why one of them is missing. */
export function gradeLevelOf({ tags }: Tagged, track: GradeTrack | undefined) {
  const levels = track?.levels ?? []
  const held = levels.flatMap(({ tag_id }, at) => (tags.some(({ id }) => id === tag_id) ? [at] : []))
  if (held.length !== 1) {
    const message = held.length ? '급수 태그가 여러 개입니다.' : '현재 급수를 지정해 주세요.'
    return { current: null, target: null, message }
  }
  const target = levels[held[0]! + 1]?.tag_id ?? null
  return { current: levels[held[0]!]!.tag_id, target, message: target === null ? '마지막 단계입니다.' : '' }
}

/** The grades above the one that the member holds. */
export function higherLevels(member: Tagged, track: GradeTrack | undefined) {
  const { current } = gradeLevelOf(member, track)
  const levels = track?.levels ?? []
  return current === null ? [] : levels.slice(levels.findIndex(({ tag_id }) => tag_id === current) + 1)
}

export const tagNameIn = ({ tags }: Pick<RankExamSettings, 'tags'>, id: number | null, unknown: string) =>
  tags.find((tag) => tag.id === id)?.name ?? unknown
