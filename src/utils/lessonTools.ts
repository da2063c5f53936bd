import type { LocationQuery } from 'vue-router'

/** The extensions whose records belong to lessons, in the order of their buttons; each can be opened for one lesson alone. */
export const lessonTools = [
  { id: 'assignments', title: '과제', route: 'Assignments', icon: 'i-lucide-list-checks' },
  { id: 'exam-builder', title: '시험', route: 'ExamBuilder', icon: 'i-lucide-file-question-mark' },
  { id: 'grade-management', title: '성적', route: 'GradeManagement', icon: 'i-lucide-chart-column' },
  { id: 'evaluation-sheets', title: '평가', route: 'EvaluationSheets', icon: 'i-lucide-square-check' },
  { id: 'lesson-notes', title: '수업 기록', route: 'LessonNotes', icon: 'i-lucide-book-open-text' },
  { id: 'portfolios', title: '작품', route: 'Portfolios', icon: 'i-lucide-images' },
  { id: 'member-reports', title: '리포트', route: 'MemberReports', icon: 'i-lucide-file-text' },
] as const
export const lessonToolIds: ReadonlySet<string> = new Set(lessonTools.map(({ id }) => id))

/** The query after a save: the tool stays with the lesson on screen as long as the record belongs to it. */
export function carryLessonContext(
  { query }: { query: LocationQuery },
  lessonIds: readonly (number | string)[],
) {
  const context = String(query.lesson_context ?? '')
  return { lesson_context: lessonIds.some((id) => String(id) === context) ? context : '' }
}
