import { computed, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { readMember } from '@/api/members'
import { readCurrent } from '@/api/readCurrent'
import { isConflict } from '@/core/errors'
import { rankExamsApi as api, type NewCandidate } from './api'
import { gradeLevelOf } from './grades'
import type { RankExam, RankExamMember, RankExamRubric, RankExamSettings } from './records'

/** A member's target grade and rubric. If `rubric` is `null`, the grade's own rubric is used, or else the one chosen for all. */
interface Choice {
  target: number | null
  rubric: number | null
}

/** State of the candidate picker: members selected across the pages of a search, each with a target grade and rubric. */
export function useCandidates(
  code: string,
  given: { exam: RankExam; settings: RankExamSettings; rubrics: RankExamRubric[] },
) {
  const { settings, rubrics } = given
  /** The exam, which is loaded again after a colleague's change. */
  const exam = shallowRef(given.exam)
  const trackId = ref<string | null>(settings.tracks[0]?.id ?? null)
  const rubricId = ref<number | null>(rubrics[0]?.id ?? null)
  const evaluatorId = ref<number | null>(settings.membership_id)
  const track = computed(() => settings.tracks.find(({ id }) => id === trackId.value))

  const selection = ref<{ id: number; name: string }[]>([])
  /** All members that the search has loaded so far, by id. */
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
    /** Returns the latest data of a selected member. */
    memberOf: ({ id }: { id: number }) => seen.get(id)!,
    renewGrades,
    setGrades,
    add,
    /** The user's input, for the warning before leaving. */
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
      // If the member's grade has changed meanwhile, choose a new target grade, too.
      if (before && gradeOf(before) === gradeOf(member)) seen.set(member.id, member)
      else begin(member)
    }
  }
  function begin(member: RankExamMember) {
    seen.set(member.id, member)
    choices.set(member.id, usual(member))
  }

  /** Changes the track and clears the selection, since grades differ by track. */
  function changeTrack(id: string) {
    trackId.value = id
    selection.value = []
    for (const member of seen.values()) choices.set(member.id, usual(member))
  }

  /** Loads these members' grades again, because a colleague may have changed them. Does nothing for more than 20. */
  async function renewGrades(ids: number[]) {
    const latest = await readCurrent(ids, (id, signal) => readMember(code, id, signal))
    for (const { id, tags_detail: tags } of latest ?? [])
      if (tags) see([{ ...seen.get(id)!, tags: tags.map((tag) => ({ id: Number(tag.id) })) }])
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

  /** Loads the exam after a colleague's change, and deselects members who are candidates by now. */
  async function renew() {
    exam.value = await api.exam(code, exam.value.id)
    selection.value = selection.value.filter((member) => !isCandidate(member))
  }

  function bodyOf({ id }: { id: number }): NewCandidate {
    const { target, rubric } = choices.get(id)!
    const level = track.value?.levels.find(({ tag_id }) => tag_id === target && target !== null)
    // The grade may still name a rubric that was deleted.
    const ofLevel = rubrics.find((one) => one.id === level?.rubric_id)?.id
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
