import { textLines } from '@/utils/textLines'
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

/** The phrases of a text area, one a line. */
export const mergeSnippets = (latest: string, mine: string, base: string) => {
  const [theirs, ours, before] = [latest, mine, base].map((text) => textLines(text).map((id) => ({ id })))
  return mergeById(theirs!, ours!, before!)
    .map(({ id }) => id)
    .join('\n')
}
