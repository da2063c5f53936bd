import { computed, ref, shallowRef, watch } from 'vue'
import type { LessonMember } from '@/api/lessons'
import { toMemberSelection } from '@/components/shared/personPicker'
import { useLoad } from '@/composables/useLoad'
import { ClientError } from '@/utils/clientError'
import { seoulMinute } from '@/utils/dates'
import { itemsBy, mergeRecord, type MergeRules } from '@/utils/mergeRecord'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { examBuilderApi as api, type ExamBody } from '../api'
import { cloneExamData, instantOf } from '../questions'
import type { ExamPaper, ExamRecord, ExamSettings, ExamValues } from '../records'
import { isUsed } from './examPaper'
import { PASSAGE_RULES, QUESTION_RULES } from './questionRules'

const FIXED = '배포한 시험은 수정할 수 없습니다. 시험 상세에서 확인해 주세요.'

/** An exam as edited in the form. Times are Korean, "YYYY-MM-DDTHH:mm", or empty. */
export type ExamDraft = Omit<ExamValues, 'starts_at' | 'ends_at'> &
  ExamPaper & { starts_at: string; ends_at: string }
interface ExamFormValues {
  exam: ExamDraft
  /** Members of a new exam. For a saved one they are chosen on its own page. */
  members: ReturnType<typeof toMemberSelection>[]
}

/** Logic of the form for a new or saved draft of an exam. */
export function useExamForm(code: string, examId: string) {
  const form = ref<ExamFormValues>()
  /** The values that the edits are based on. */
  const begun = ref<ExamFormValues>()
  /**
   * The exam as last returned by the server. Sent back with each save, including fields that the form doesn't
   * know.
   */
  const record = shallowRef<ExamRecord>()
  const saves = createSavesInOrder({
    send: ({ body }: { values: ExamFormValues; body: ExamBody }) =>
      record.value ? api.update(code, record.value.id, body) : api.create(code, body),
    /** Merges edits made during the save with the saved version. */
    async follow({ id }, { values }) {
      const latest = await readDraft(id)
      begun.value = values
      takeLatest(latest)
    },
  })
  const { data, loading, error, reload } = useLoad({
    key: code,
    read: async (center, signal) => {
      const [settings, exam] = await Promise.all([
        api.settings(center, signal),
        examId ? readDraft(examId, signal) : undefined,
      ])
      return { settings, exam }
    },
    failure: '시험 정보를 불러오지 못했습니다. 다시 시도해 주세요.',
    showsServerReason: true,
  })
  watch(data, (answer) => {
    record.value = answer?.exam
    const start = () =>
      answer && { exam: answer.exam ? draftOf(answer.exam) : createDraft(answer.settings), members: [] }
    form.value = start()
    begun.value = start()
  })

  return {
    settings: computed(() => data.value?.settings),
    loading,
    error,
    reload,
    form,
    isEdited: computed(() => !!form.value && JSON.stringify(form.value) !== JSON.stringify(begun.value)),
    /** Members can be chosen only until the exam is first saved. */
    choosesMembers: computed(() => !examId && !record.value && !saves.isUnanswered.value),
    readDraft: () => readDraft(record.value?.id ?? examId),
    takeChosen,
    takeLatest,
    save: () => saves.save(() => ({ values: form.value!, body: bodyOf(form.value!) })),
  }

  async function readDraft(id: string, signal?: AbortSignal) {
    const exam = await api.exam(code, id, signal)
    if (exam.state !== 'draft') throw new ClientError(FIXED)
    return exam
  }

  /** Copies to `begun` the lessons and members that the lesson field has preselected, so that they don't count as edits. */
  function takeChosen(choice: { lessonIds: number[]; members: LessonMember[] | null } | null) {
    if (!choice || !begun.value) return
    begun.value.exam.lesson_ids = [...choice.lessonIds]
    if (choice.members) begun.value.members = choice.members.map(toMemberSelection)
  }

  /** Merges the edits with a colleague's version. */
  function takeLatest(latest: ExamRecord) {
    record.value = latest
    const values = draftOf(latest)
    const mine = form.value!.exam
    const base = begun.value!.exam
    const { merged, contested } = mergeRecord(values, mine, base, RULES)
    // Take the id together with the name: a new subject has no id until it is saved.
    if (mine.subject_name !== base.subject_name) merged.subject_id = mine.subject_id
    // Restore a passage that one side has removed while the other has started to use it.
    for (const passage of [...mine.passages, ...values.passages])
      if (isUsed(merged, passage) && !merged.passages.some(({ id }) => id === passage.id))
        merged.passages.push(cloneExamData(passage))
    form.value!.exam = merged
    begun.value!.exam = values
    return contested
  }

  function bodyOf({ exam, members }: ExamFormValues): ExamBody {
    const { subject_name, ...values } = exam
    return {
      ...record.value,
      ...values,
      subject_name: exam.subject_id ? undefined : subject_name,
      starts_at: instantOf(exam.starts_at),
      ends_at: instantOf(exam.ends_at),
      // Members of a saved exam are added on its own page.
      member_ids: record.value ? [] : members.map(({ member_id }) => Number(member_id)),
    }
  }
}

const RULES: MergeRules<ExamDraft> = {
  title: '시험명',
  date: '시험일',
  subject_id: '과목',
  subject_name: '과목',
  scope: '시험 범위',
  instructions: '응시 안내',
  mode: '응시 방식',
  starts_at: '응시 시작 시각',
  ends_at: '응시 종료 시각',
  limit_minutes: '제한시간',
  lesson_ids: '수업',
  questions: itemsBy(
    ({ id }) => id,
    (_question, place) => `${place + 1}번 문제`,
    QUESTION_RULES,
  ),
  passages: itemsBy(
    ({ id }) => id,
    ({ title }, place) => title || `지문 ${place + 1}`,
    PASSAGE_RULES,
  ),
}

const createDraft = ({ today }: ExamSettings): ExamDraft => ({
  title: '',
  date: today,
  subject_id: '',
  subject_name: '',
  scope: '',
  instructions: '',
  mode: 'online',
  starts_at: '',
  ends_at: '',
  limit_minutes: '',
  questions: [],
  passages: [],
})

function draftOf(exam: ExamRecord): ExamDraft {
  const { title, date, subject_id, subject_name, scope, instructions, mode, limit_minutes, lesson_ids } = exam
  return cloneExamData({
    title,
    date,
    subject_id,
    subject_name,
    scope,
    instructions,
    mode,
    limit_minutes,
    lesson_ids,
    starts_at: seoulMinute(exam.starts_at),
    ends_at: seoulMinute(exam.ends_at),
    ...exam.paper,
  })
}
