import { mergeById, mergeRecord } from '../shared/mergeRecord'
import type { GradeLevel, GradeTrack } from './records'

/** Within a ladder a grade is known by its tag. */
const known = (levels: GradeLevel[]) => levels.map((level) => ({ ...level, id: level.tag_id ?? '' }))
const mergeLevels = (latest: GradeLevel[], mine: GradeLevel[], base: GradeLevel[]) =>
  mergeById(known(latest), known(mine), known(base)).map(({ tag_id, rubric_id }) => ({ tag_id, rubric_id }))

/** Ladders that two administrators have edited at once: each one's grades stay. */
export function mergeTracks(latest: GradeTrack[], mine: GradeTrack[], base: GradeTrack[]) {
  const both = mine.map((track) => {
    const [theirs, before] = [latest, base].map((list) => list.find(({ id }) => id === track.id))
    return theirs && before ? mergeRecord(theirs, track, before, { levels: mergeLevels }) : track
  })
  return mergeById(latest, both, base)
}
