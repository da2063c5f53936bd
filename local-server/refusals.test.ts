import { beforeEach, expect, it } from 'vitest'
import { uuidOf } from './core/uuid'
import { createLocalServer } from './index'
import { entries } from './tables/evaluations'
import { exams, participants, type ParticipantRow } from './tables/exams'
import { gradeEntries } from './tables/grades'
import { client, refused } from './testClient'

const server = createLocalServer()
const { world } = server
const { http, signIn } = client(server)
beforeEach(async () => {
  world.reset()
  await signIn('owner')
})
const examOf = (id: number) => world.rows(exams, 'A1').get(id)
const peopleIn = (exam: number, state?: string) =>
  world.rows(participants, 'A1').rows.filter((row) => row.exam === exam && (!state || row.state === state))
const refs = (rows: { id: number; revision: number }[]) =>
  rows.map(({ id, revision }) => ({ id: uuidOf(id), revision }))
/** Returns a new idempotency key for each write. */
const key = () => ({ request_id: crypto.randomUUID() })
const bodyOf = (exam: number, action: string) => ({
  action,
  revision: examOf(exam).revision,
  reason: '',
  copy_members: false,
  deadline: null,
  evaluator_id: '',
  participants: [],
  ...key(),
})
const act = (exam: number, action: string, rows: ParticipantRow[], more = {}) =>
  http.patch(`/exam-builder/exams/${exam}/participants/`, {
    ...bodyOf(exam, action),
    participants: refs(rows),
    ...more,
  })
const grade = (exam: number, row: ParticipantRow, grades: object, reason = '') =>
  http.patch(`/exam-builder/exams/${exam}/participants/`, {
    action: 'grade',
    participants: [{ ...refs([row])[0], comment: '', grades }],
    reason,
    ...key(),
  })
const publication = (exam: number, rows: ParticipantRow[]) => ({
  exam_revision: examOf(exam).revision,
  participants: refs(rows),
  review: false,
  unpublish: false,
  kind: 'result',
  question_id: '',
  solutions: [],
  all_correct: false,
  recheck_manual: false,
  reason: '',
})
const sentence = async (request: Promise<unknown>) => {
  const [status, body] = await refused(request)
  return [status, Object.values(body)[0]]
}

// Input that a screen can send, but that the server must refuse.
it.each<[string, () => Promise<unknown>, string]>([
  [
    'more time that ends in the past',
    () => act(1, 'extend', peopleIn(1, 'active'), { deadline: '2020-01-01T00:00:00Z' }),
    '종료 시각은 현재보다 이후여야 합니다.',
  ],
  [
    'somebody missing who has handed in',
    () => act(1, 'absent', peopleIn(1, 'submitted').slice(0, 1)),
    '이미 답안을 제출한 회원이 있습니다: ',
  ],
  [
    'ungraded answers as final',
    () => act(1, 'confirm', peopleIn(1, 'active').slice(0, 1)),
    '채점하지 않은 회원이 있습니다: ',
  ],
  [
    '99 of 5 points',
    () => {
      const [row] = peopleIn(1, 'submitted')
      const grades = { [examOf(1).paper.questions[0]!.id]: { score: '99', comment: '' } }
      return grade(1, row!, grades)
    },
    '1번 점수는 0점에서 5점 사이로 입력해 주세요.',
  ],
  ['an exam without questions', () => open(7), '문제를 추가해 주세요.'],
  [
    'an exam that nobody sits',
    () => ((world.rows(participants, 'A1').rows.length = 0), open(2)),
    '응시할 회원을 추가해 주세요.',
  ],
  [
    'a question of −3 points',
    () => ((examOf(2).paper.questions[1]!.points = '-3'), open(2)),
    '2번 문제의 내용과 배점을 확인해 주세요.',
  ],
  [
    'results of somebody who is still writing',
    () => http.post('/exam-builder/exams/1/publish/', publication(1, peopleIn(1, 'active').slice(0, 1))),
    '채점을 확정하지 않은 회원이 있습니다: ',
  ],
  [
    'an evaluation that is still being written',
    () => {
      const row = world.rows(entries, 'A1').rows.find(({ state }) => state === 'draft')!
      const body = { entries: [{ id: row.id, revision: row.revision }], visibility: {}, ...key() }
      return http.post(`/evaluation-sheets/evaluations/${row.evaluation}/publish/`, body)
    },
    '작성을 마치지 않은 평가가 있습니다: ',
  ],
  ...['850', '-5', 'abc'].map((score): [string, () => Promise<unknown>, string] => [
    `${score} of 100 points`,
    () => {
      const [row] = world.rows(gradeEntries, 'A1').rows
      const entries = [{ ...refs([row!])[0], answers: { 1: { status: 'scored', score } } }]
      return http.patch('/grade-management/exams/1/entries/', { exam_revision: 1, entries, ...key() })
    },
    '영어: 0점에서 100점 사이로 입력해 주세요.',
  ]),
])('refuses %s with a message', async (_what, send, text) => {
  expect(await sentence(send())).toEqual([400, expect.stringContaining(text)])
})
const open = (exam: number) => http.post(`/exam-builder/exams/${exam}/action/`, bodyOf(exam, 'open'))

it('confirms the results of a whole class although somebody was absent', async () => {
  const rows = peopleIn(3)
  expect(rows.some(({ state }) => state === 'absent')).toBe(true)
  await act(3, 'confirm', rows)
  expect(
    peopleIn(3)
      .filter(({ confirmed }) => !confirmed)
      .map(({ state }) => state),
  ).toEqual(['absent'])
})

it('shows a family the old result until its correction is published', async () => {
  const row = peopleIn(9).find(({ member_id, published }) => member_id === 12 && published)!
  const family = client(server)
  await family.signIn('member')
  const read = async () =>
    (await family.http.get(`/exam-builder/attempts/${uuidOf(row.id)}/`)).data.result.score
  const before = await read()
  const question = examOf(9).paper.questions.find(({ id }) => Number(row.grades[id]!.score) > 0)!.id
  const grades = { [question]: { score: '0', comment: '' } }
  await grade(9, row, grades, '다시 확인')
  expect(await read()).toBe(before)

  await act(9, 'confirm', [row])
  const preview = (await http.post('/exam-builder/exams/9/publish/', publication(9, [row]))).data
  const confirmed = { ...publication(9, [row]), token: preview.token, confirm: true, send: false, ...key() }
  await http.post('/exam-builder/exams/9/publish/', confirmed)
  expect(await read()).toBeLessThan(before)
})
