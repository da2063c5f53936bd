/*
 * Grades submitted answers in the dialog of the exam's detail page and checks the scores that
 * arrive in the server's participant rows. Opening it selects all participants of exam 1 and waits
 * for the first score field, after which scores are typed by participant or by question.
 * Colleagues are simulated by changing a row directly and raising its revision, so the dialog's
 * next save is outdated and has to be preceded by a reload. Other tests lose the response of a
 * save and expect the retry to store the latest text.
 */
import { beforeAll, expect, it, vi } from 'vitest'
import { exams, participants } from '../../../../local-server/tables/exams'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, fill, press, says } from '../../../../tests/page'
import { examBuilderApi as api } from '../api'
import ExamDetail from './ExamDetail.vue'

const SAVE = 'PATCH /exam-builder/exams/{id}/participants/'
const server = useLocalServer()
beforeAll(fetchPanels)

const rows = () =>
  server.world.rows(participants, 'A1').rows.filter(({ exam, state }) => exam === 1 && state === 'submitted')
/**
 * The essay is the last question, number 5 in the dialog. Replacing its grade through a spread
 * keeps the key's position, so this still finds it after a colleague's change.
 */
const essayOf = ({ grades }: { grades: object }) => Object.keys(grades).at(-1)!
/**
 * The throw makes waitFor try again until the field is there, as it appears only once the dialog
 * has loaded its answers.
 */
const named = (label: string) =>
  vi.waitFor(() => {
    const found = document.querySelector<HTMLInputElement>(`[role=dialog] [aria-label="${label}"]`)
    if (!found) throw new Error(`There is no field ${label}`)
    return found
  })
/** Opens the submitted answers of all participants: 황소율, 조하은, 안가온 and others. */
async function open() {
  await server.signIn()
  const opened = await mountApp(ExamDetail, {}, '/center/A1/extensions/exam-builder/1')
  await press('검색 결과 전체 선택')
  await says('선택 60명')
  await press('일괄 처리')
  await press('답안 채점')
  await named('황소율 5번 점수')
  await settled()
  return opened
}

it('opens the next participant immediately, and keeps typed text while the others reload', async () => {
  await open()
  const save = vi.spyOn(api, 'actOnParticipants')
  const field = await named('황소율 5번 점수')
  const card = field.closest('section')
  await fill(field, '4')
  // Holds back the reload of the participants that follows the save, so the next score is typed
  // while old data is still on its way. Releasing it must not overwrite the 2.5.
  const reading = server.hold('GET /exam-builder/exams/{id}/participants/')
  await press('저장 후 다음')
  // The card is reused, so that the question and its pictures aren't loaded again.
  expect((await named('조하은 5번 점수')).closest('section')).toBe(card)
  await fill(await named('조하은 5번 점수'), '2.5')
  reading.release()
  await settled()
  expect((await named('조하은 5번 점수')).value).toBe('2.5')
  await press('저장')
  await says('저장 완료')
  await settled()
  const [first, second] = rows()
  expect([first, second].map((row) => String(row!.grades[essayOf(row!)]!.score))).toEqual(['4', '2.5'])
  // Each save sends only the participant who was graded, not all 60 selected.
  expect(save.mock.calls.map(([, , { participants: sent }]) => sent.length)).toEqual([1, 1])
  save.mockRestore()
})

it('grades one question for all participants while a colleague grades another', async () => {
  await open()
  await press('문항별 채점')
  await fill(await named('황소율 1번 점수'), '1')
  await fill(await named('조하은 1번 점수'), '2')
  // The colleague grades the essay while question 1 is being graded here. The raised revision
  // causes the refusal, but as different questions are concerned, the typed scores survive the
  // reload.
  const [row] = rows()
  row!.grades = { ...row!.grades, [essayOf(row!)]: { score: '3', comment: '동료' } }
  row!.revision++
  await press('저장')
  await says('입력한 점수를 확인한 후 불러와 주세요.')
  expect(button('저장').disabled).toBe(true)
  await press('최신 답안으로 다시 불러오기')
  await vi.waitFor(() => expect(button('저장').disabled).toBe(false))
  expect((await named('황소율 1번 점수')).value).toBe('1')
  await press('저장')
  await settled()
  const [first, second] = rows().map(({ grades }) => Object.values(grades).map(({ score }) => score))
  // In order: the first participant's typed score for question 1, the colleague's essay score, and
  // the second participant's typed score.
  expect([first![0], first!.at(-1), second![0]]).toEqual(['1', '3', '2'])
})

it("asks before a typed score is replaced by a colleague's", async () => {
  await open()
  await fill(await named('황소율 5번 점수'), '1')
  const [row] = rows()
  row!.grades = { ...row!.grades, [essayOf(row!)]: { score: '3', comment: '' } }
  row!.revision++
  await press('저장')
  await press('최신 답안으로 다시 불러오기')
  // Declining keeps the typed 1, but saving stays disabled because the dialog still holds the
  // outdated revision.
  await press('계속 작성')
  expect((await named('황소율 5번 점수')).value).toBe('1')
  expect(button('저장').disabled).toBe(true)
  await press('최신 답안으로 다시 불러오기')
  // Agreeing discards the typed score, so the field shows the colleague's 3.
  await press('나가기')
  await vi.waitFor(async () => expect((await named('황소율 5번 점수')).value).toBe('3'))
  expect(row!.grades[essayOf(row!)]!.score).toBe('3')
})

it('shows a corrected answer key while grading', async () => {
  await open()
  await says('정답: apple, an apple')
  await fill(await named('황소율 5번 점수'), '1')
  const exam = server.world.rows(exams, 'A1').get(1)
  const questions = exam.paper.questions.map((one) =>
    one.type === 'short' ? { ...one, solutions: ['apples'] } : one,
  )
  // The exam gets the new answer key, and the participant's row needs a raised revision as well,
  // so that the save is refused and a reload is offered.
  Object.assign(exam, { paper: { ...exam.paper, questions }, revision: exam.revision + 1 })
  rows()[0]!.revision++
  await press('저장')
  await press('최신 답안으로 다시 불러오기')
  await says('정답: apples')
  expect((await named('황소율 5번 점수')).value).toBe('1')
})

it('saves once after a lost response, including text typed afterwards', async () => {
  await open()
  await fill(await named('황소율 5번 점수'), '1')
  server.world.faults.push({ route: SAVE, lost: true })
  await press('저장')
  await says('다시 눌러도 한 번만 저장됩니다.')
  await fill(await named('황소율 5번 점수'), '1.5')
  await press('저장')
  await settled()
  // The exact revision shows that the lost save and the retry led to no additional write.
  expect(rows()[0]).toMatchObject({ revision: 4 })
  expect(rows()[0]!.grades[essayOf(rows()[0]!)]!.score).toBe('1.5')
})

it('restores a score that was changed back after a lost response', async () => {
  await open()
  const field = await named('황소율 5번 점수')
  const before = field.value
  await fill(field, '1')
  server.world.faults.push({ route: SAVE, lost: true })
  await press('저장')
  await says('다시 눌러도 한 번만 저장됩니다.')
  // The field shows its loaded value again while the server already holds 1. The retry has to send
  // it all the same, or the 1 would remain.
  await fill(field, before)
  await press('저장')
  await says('저장 완료')
  await settled()
  expect(rows()[0]!.grades[essayOf(rows()[0]!)]!.score).toBe(before)
})

it('requires a reason after a result was published', async () => {
  await server.signIn()
  await mountApp(ExamDetail, {}, '/center/A1/extensions/exam-builder/3')
  // Exam 3 already has published results. A single participant is opened here, and the first save
  // is refused until a reason is given.
  await press('한하은')
  await fill(await named('한하은 5번 점수'), '5')
  await press('저장')
  await says('공개 후 정정 사유를 입력해 주세요.')
  await fill('공개 후 정정 사유', '서술형 재확인')
  await press('저장')
  await says('재공개 필요')
})
