import { itemsBy } from '@/utils/mergeRecord'
import type { GradeLevel, GradeTrack } from './records'

/** Merges the tracks that two administrators have edited, and keeps the new grades of both. Grades are matched by their tag. */
export const mergeTracks = itemsBy<GradeTrack>(
  ({ id }) => id,
  ({ name }) => name || '새 급수 체계',
  {
    id: '',
    name: '이름',
    levels: itemsBy<GradeLevel>(
      ({ tag_id }) => tag_id,
      (_level, place) => `${place + 1}단계`,
      { tag_id: '', rubric_id: '평가표' },
    ),
  },
)
