import type { LessonAssignments, MemberAssignment } from '@/api/assignments'
import type { TableColumn } from '@/core/tableTypes'
import { dottedDate, dottedTime, timestampOf } from '@/utils/dates'
import { fieldText } from '@/utils/plainText'

const LONGEST_PREVIEW = 20
const STATES: Partial<Record<string, { label: string; color: 'success' | 'warning' }>> = {
  submitted: { label: '제출 완료', color: 'success' },
  late: { label: '지각 제출', color: 'warning' },
}
const MISSING = { label: '미제출', color: 'neutral' } as const

/**
 * Returns one row for each assignment of each lesson. Rows hold the displayed texts, so that the list's
 * search finds them.
 */
export const assignmentRows = (lessons: LessonAssignments[]) =>
  lessons.flatMap((lesson) => lesson.assignments.map((assignment) => assignmentRow(lesson, assignment)))
export type AssignmentRow = ReturnType<typeof assignmentRow>

function assignmentRow({ id, title }: LessonAssignments, assignment: MemberAssignment) {
  const { due_date: due, submission_id, status } = assignment
  const text = fieldText(submittedText(assignment)).trim()
  const description = assignment.description ?? assignment.content ?? assignment.body ?? assignment.detail
  return {
    row_key: `${id}_${assignment.id}_${submission_id || 'missing'}`,
    lesson_id: id,
    lesson: title,
    title: assignment.title,
    due_date: due && due.length > 'YYYY-MM-DD'.length ? dottedTime(due).slice(0, 10) : dottedDate(due),
    status: STATES[status ?? ''] ?? MISSING,
    submitted_at: dottedTime(assignment.submitted_at),
    preview: preview(text.replace(/\s+/g, ' ')),
    file_name: assignment.submitted_file_name,
    text,
    description: fieldText(description ?? '').trim(),
    assignment,
  }
}

/** Returns the submitted text as the server stores it: plain or HTML. */
export const submittedText = ({
  comment,
  submission_comment,
  submitted_comment,
  text,
  content,
}: MemberAssignment) => comment ?? submission_comment ?? submitted_comment ?? text ?? content ?? ''
const preview = (text: string) =>
  text.length > LONGEST_PREVIEW ? `${text.slice(0, LONGEST_PREVIEW - 1)}…` : text

/** Sorts by date; rows without one come last. */
const byMoment = (key: 'due_date' | 'submitted_at') => (one: AssignmentRow, other: AssignmentRow) => {
  const [a, b] = [one, other].map(({ assignment }) => timestampOf(assignment[key]) || Infinity)
  return a === b ? 0 : a! - b!
}

export const assignmentColumns: TableColumn<AssignmentRow>[] = [
  { accessorKey: 'lesson', header: '수업명', sortable: true },
  { accessorKey: 'title', header: '과제명', cellType: 'title', sortable: true },
  { accessorKey: 'due_date', header: '마감일', sortable: true, sortFunction: byMoment('due_date') },
  { accessorKey: 'status', header: '상태', cellType: 'status' },
  { accessorKey: 'submitted_at', header: '제출일', sortable: true, sortFunction: byMoment('submitted_at') },
  { accessorKey: 'preview', header: '제출내용', exportValue: ({ text }) => text },
  { accessorKey: 'file_name', header: '파일명', sortable: true, fullSpan: true },
]
export const actionColumn: TableColumn<AssignmentRow> = {
  accessorKey: 'actions',
  header: '관리',
  cellType: 'actions',
}
