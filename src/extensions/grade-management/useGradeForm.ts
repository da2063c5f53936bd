import { computed, ref, shallowRef, watch } from 'vue'
import type { LessonMember } from '@/api/lessons'
import { toMemberSelection } from '@/components/shared/personPicker'
import { useLoad } from '@/composables/useLoad'
import { copyOf } from '@/utils/copyOf'
import { fieldsOf, itemsBy, mergeRecord, type MergeRules } from '@/utils/mergeRecord'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { useMemberInUrl } from '../shared/useMemberInUrl'
import { gradeManagementApi as api } from './api'
import { createGradeExam, pickGradeExamPayload } from './grades'
import type { GradeExam, GradeExamPayload, GradeSubject } from './records'
import { subjectsToSave, takeSubjectIds } from './subjects'

const MOST_EARLIER_EXAMS = 100

type ExamValues = GradeExamPayload & { lesson_ids: number[] }
interface GradeFormValues {
  exam: ExamValues
  /** For a new exam only. */
  members: ReturnType<typeof toMemberSelection>[]
  /** Reason for the change, when an existing exam is edited. */
  reason: string
}

/** The form of a new or existing exam; a new one also has members. */
export function useGradeForm(code: string, examId: string) {
  const { member } = useMemberInUrl()
  const form = ref<GradeFormValues>()
  /** The values before any edit. */
  const begun = ref<GradeFormValues>()
  /** The exam as last returned by the server. */
  const stored = shallowRef<GradeExam>()
  const saves = createSavesInOrder({
    send: ({
      exam,
      members,
      revision,
      reason,
    }: GradeFormValues & { revision?: number }): Promise<GradeExam | Pick<GradeExam, 'id'>> =>
      revision === undefined
        ? api.create(code, {
            ...payloadOf(exam),
            member_ids: members.map(({ member_id }) => Number(member_id)),
          })
        : api.update(code, String(stored.value!.id), { ...payloadOf(exam), revision, reason }),
    async follow(saved, { exam, members }) {
      stored.value = 'revision' in saved ? saved : await api.exam(code, String(saved.id))
      Object.assign(begun.value!, { exam, members })
      takeSubjectIds(form.value!.exam.subjects, stored.value.subjects, exam.subjects)
    },
    lasting: examId ? undefined : ({ members }) => members,
  })
  const { data, loading, error, reload } = useLoad({
    key: () => [code, examId ? '' : member.value],
    read: start,
    failure: '시험 정보를 불러오지 못했습니다. 다시 시도해 주세요.',
    showsServerReason: true,
  })
  watch(data, (answer) => {
    form.value = answer?.values
    begun.value = answer?.values && copyOf(answer.values)
    stored.value = answer?.exam
    saves.forget()
  })

  return {
    data,
    loading,
    error,
    reload,
    form,
    isEdited: computed(() => !!form.value && JSON.stringify(form.value) !== JSON.stringify(begun.value)),
    /** Whether the members of a new exam are locked: after one request without a response, or once the exam exists. */
    isFixed: saves.isFixed,
    note: saves.note,
    takeChosen,
    hasNewBands,
    conflict: {
      exists: () => !!stored.value,
      read: () => api.exam(code, String(stored.value!.id)),
      take: takeLatest,
    },
    save: () => saves.save(() => ({ ...form.value!, revision: stored.value?.revision })),
  }

  async function start([center, wanted]: readonly [string, string], signal: AbortSignal) {
    const settings = await api.settings(center, signal)
    if (!settings.permissions.write) return { settings, refusal: '성적 작성 권한이 없습니다.' }
    const [exams, exam, people] = await Promise.all([
      api.exams(center, { page_size: MOST_EARLIER_EXAMS }, signal),
      examId ? api.exam(center, examId, signal) : undefined,
      wanted ? api.members(center, { member: wanted }, signal) : undefined,
    ])
    const refusal = exam && refusalOf(exam)
    if (refusal) return { settings, refusal }
    return {
      settings,
      earlier: exams.results.filter(({ id }) => String(id) !== examId),
      exam,
      values: {
        exam: exam ? valuesOf(exam) : { ...createGradeExam(settings), lesson_ids: [] },
        members: (people?.results ?? []).map(toMemberSelection),
        reason: '',
      } satisfies GradeFormValues,
    }
  }

  /** Copies to `begun` the lessons and members that the lesson field has preselected, so that they don't count as edits. */
  function takeChosen(choice: { lessonIds: number[]; members: LessonMember[] | null } | null) {
    if (!choice || !begun.value) return
    begun.value.exam.lesson_ids = [...choice.lessonIds]
    if (choice.members) begun.value.members = choice.members.map(toMemberSelection)
  }

  /** Whether the score limits of an existing subject have changed, so that stored scores may earn another grade. */
  function hasNewBands() {
    const before = new Map(data.value?.exam?.subjects.map(({ id, bands }) => [id, JSON.stringify(bands)]))
    return subjectsToSave(form.value!.exam).some(
      ({ id, bands }) => before.has(id) && before.get(id) !== JSON.stringify(bands),
    )
  }

  /** Merges the edits into the exam that a colleague has saved. Returns the fields that both have changed. */
  function takeLatest(latest: GradeExam) {
    const values = valuesOf(latest)
    const { exam } = form.value!
    takeSubjectIds(exam.subjects, values.subjects)
    const { merged, contested } = mergeRecord(
      asSaved(values),
      asSaved(exam),
      asSaved(begun.value!.exam),
      RULES,
    )
    form.value!.exam = { ...merged, subjects: merged.subjects.map(inOrderOfGrades) }
    begun.value!.exam = values
    stored.value = latest
    return contested
  }
}

const RULES: MergeRules<ExamValues> = {
  title: '시험명',
  date: '시험일',
  kind: '시험 유형',
  owner_id: '담당자',
  family_exam_id: '비교할 이전 시험',
  lesson_ids: '수업',
  options: fieldsOf({}),
  details: fieldsOf({ school: '학교', grade: '학년', term: '학기', provider: '주관처', scope: '비교 기준' }),
  subjects: itemsBy(
    ({ id }) => id,
    ({ name }, place) => name || `과목 ${place + 1}`,
    {
      id: '',
      name: '과목명',
      mode: '입력 방식',
      max: '만점',
      scope: '시험 범위',
      grades: '등급',
      extra_fields: '추가 항목',
      bands: itemsBy(
        ({ grade }) => grade,
        ({ grade }) => grade,
        { grade: '', min: '최소 점수' },
      ),
    },
  ),
}

const asSaved = (exam: ExamValues) => ({ ...exam, subjects: subjectsToSave(exam) })

/** Puts merged score limits in the order of the grades. A grade without a limit gets an empty minimum. */
const inOrderOfGrades = (subject: GradeSubject): GradeSubject => ({
  ...subject,
  bands: subject.bands.length
    ? subject.grades.map((grade) => subject.bands.find((band) => band.grade === grade) ?? { grade, min: '' })
    : [],
})

const payloadOf = (exam: ExamValues) => ({
  ...pickGradeExamPayload(asSaved(exam)),
  lesson_ids: exam.lesson_ids,
})

const valuesOf = (exam: GradeExam): ExamValues => ({
  ...pickGradeExamPayload(exam),
  lesson_ids: [...(exam.lesson_ids ?? [])],
})

function refusalOf({ can_manage, source_id, state }: GradeExam) {
  if (!can_manage) return '시험 담당자 또는 관리자만 변경할 수 있습니다.'
  if (source_id) return '연결된 원본 시험에서 수정해 주세요.'
  return state === 'open' ? '' : '입력 중인 시험만 수정할 수 있습니다. 시험 정보에서 다시 열어 주세요.'
}
