import { expect, it } from 'vitest'
import type { MemberAssignment } from '@/api/assignments'
import { rowCells } from '@/utils/tableCells'
import { sortTableRows } from '@/utils/tableRows'
import { assignmentColumns, assignmentRows } from './memberAssignments'

const rowsOf = (...assignments: Partial<MemberAssignment>[]) =>
  assignmentRows([
    { id: 1, title: '유아부', assignments: [] },
    { id: 2, title: '초등부', assignments: assignments.map((one, id) => ({ id, title: '과제', ...one })) },
  ])

it.each<[Partial<MemberAssignment>, object]>([
  [{}, { row_key: '2_0_missing', due_date: '', submitted_at: '', preview: '', status: { label: '미제출' } }],
  [
    { submission_id: 7, status: 'late' },
    { row_key: '2_0_7', status: { label: '지각 제출', color: 'warning' } },
  ],
  [{ due_date: '2026-03-02' }, { due_date: '2026.03.02' }],
  [{ due_date: '2026-03-02T23:30:00' }, { due_date: '2026.03.02' }],
  [{ submitted_at: '2026-03-02T09:05:10' }, { submitted_at: '2026.03.02 09:05' }],
  [
    { comment: ` <p>${'가'.repeat(10)}</p><p><b>${'나'.repeat(9)}</b></p>` },
    { preview: `${'가'.repeat(10)} ${'나'.repeat(9)}` },
  ],
  [{ submitted_comment: '가'.repeat(21) }, { preview: `${'가'.repeat(19)}…` }],
  [{ comment: 'x<y 이고\na>b' }, { text: 'x<y 이고\na>b', preview: 'x<y 이고 a>b' }],
  [{ comment: '', text: '다른 글' }, { text: '' }],
  [{ description: '<p><br></p>' }, { description: '' }],
  [{ body: '설명' }, { description: '설명' }],
])('reads %j', (assignment, row) => expect(rowsOf(assignment)).toMatchObject([row]))

it('sorts assignments without a deadline last', () => {
  const rows = rowsOf({}, { due_date: '2026-03-03' }, {}, { due_date: '2026-03-02T10:00:00Z' })
  const column = assignmentColumns.find(({ accessorKey }) => accessorKey === 'due_date')!
  expect(sortTableRows(rows, column, false).map(({ assignment }) => assignment.id)).toEqual([3, 1, 0, 2])
})

it('exports the full text of a submission, not only its preview', () => {
  const text = '가'.repeat(30)
  const column = assignmentColumns.find(({ accessorKey }) => accessorKey === 'preview')!
  expect(rowCells(rowsOf({ comment: text })[0], [column])).toEqual([text])
})
