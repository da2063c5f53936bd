import { computed, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { isConflict } from '@/core/errors'
import { rankExamsApi as api, type NewCandidate } from './api'
import { gradeLevelOf } from './grades'
import type { RankExam, RankExamMember, RankExamRubric, RankExamSettings } from './records'

/** Of a member: the grade to reach and the rubric; without one the grade's or the picker's own counts. */
interface Choice {
  target: number | null
  rubric: number | null
}

/** Members who are chosen for an exam, across the pages of a search, each with a grade to reach and a rubric. */
export function useCandidates(
  code: string,
  given: { exam: RankExam; settings: RankExamSettings; rubrics: RankExamRubric[] },
) {
  const { settings, rubrics } = given
  /** Read anew when somebody else has changed it. */
  const exam = shallowRef(given.exam)
  const trackId = ref<string | null>(settings.tracks[0]?.id ?? null)
  const rubricId = ref<number | null>(rubrics[0]?.id ?? null)
  const evaluatorId = ref<number | null>(settings.membership_id)
  const track = computed(() => settings.tracks.find(({ id }) => id === trackId.value))

  const selection = ref<{ id: number; name: string }[]>([])
  /** Everybody who was on a page so far. */
  const seen = shallowReactive(new Map<number, RankExamMember>())
  const choices = reactive(new Map<number, Choice>())
  const isCandidate = ({ id }: { id: number }) => exam.value.entries.some(({ member_id }) => member_id === id)
  const gradeOf = (member: RankExamMember) => gradeLevelOf(member, track.value).current
  const usual = (member: RankExamMember): Choice => ({
    target: gradeLevelOf(member, track.value).target,
    rubric: null,
  })

  return {
    exam,
    trackId,
    rubricId,
    evaluatorId,
    track,
    selection,
    choices,
    isCandidate,
    see,
    changeTrack,
    /** The latest row of a chosen member. */
    memberOf: ({ id }: { id: number }) => seen.get(id)!,
    setGrades,
    add,
    /** What would be lost. */
    typed: computed(() => [
      trackId.value,
      rubricId.value,
      evaluatorId.value,
      selection.value.map(({ id }) => [id, choices.get(id)]),
    ]),
  }

  function see(members: RankExamMember[]) {
    for (const member of members) {
      const before = seen.get(member.id)
      // Whoever has got another grade meanwhile is examined for another one, too.
      if (before && gradeOf(before) === gradeOf(member)) seen.set(member.id, member)
      else begin(member)
    }
  }
  function begin(member: RankExamMember) {
    seen.set(member.id, member)
    choices.set(member.id, usual(member))
  }

  /** On another ladder everybody stands elsewhere. */
  function changeTrack(id: string) {
    trackId.value = id
    selection.value = []
    for (const member of seen.values()) choices.set(member.id, usual(member))
  }

  async function setGrades(member_ids: number[], tag_id: number) {
    const { id: track_id, levels } = track.value!
    const members = member_ids.map((id) => seen.get(id)!)
    await api.setGrades(code, { member_ids, track_id, tag_id })
    for (const member of members) {
      const others = member.tags.filter(({ id }) => !levels.some((level) => level.tag_id === id))
      begin({ ...member, tags: [...others, { id: tag_id }] })
    }
  }

  async function add() {
    const { id, revision } = exam.value
    try {
      return await api.action(code, id, 'entries', { revision, entries: selection.value.map(bodyOf) })
    } catch (cause) {
      if (isConflict(cause)) await renew()
      throw cause
    }
  }

  /** Somebody else has changed the exam: whoever is in it by now needs no choice any more. */
  async function renew() {
    exam.value = await api.exam(code, exam.value.id)
    selection.value = selection.value.filter((member) => !isCandidate(member))
  }

  function bodyOf({ id }: { id: number }): NewCandidate {
    const { target, rubric } = choices.get(id)!
    const ofLevel = track.value?.levels.find(({ tag_id }) => tag_id === target && target !== null)?.rubric_id
    return {
      member_id: id,
      track_id: trackId.value,
      target_tag_id: target,
      evaluator_id: evaluatorId.value,
      rubric_id: rubric ?? ofLevel ?? rubricId.value,
    }
  }
}
export type Candidates = ReturnType<typeof useCandidates>
