import { beforeAll, expect, it, vi } from 'vitest'
import { staffAccess } from '../../../../local-server/tables/centers'
import { exams, participants } from '../../../../local-server/tables/exams'
import { gradeEntries, gradeExams } from '../../../../local-server/tables/grades'
import { batches } from '../../../../local-server/tables/memberReports'
import { members } from '../../../../local-server/tables/members'
import { fetchPanels } from '@/components/common/panelOnDemand'
import * as download from '@/utils/download'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../../tests/page'
import { examBuilderApi as api, type ExamReviewBody } from '../api'
import ActionDialog from './ActionDialog.vue'
import ExamDetail from './ExamDetail.vue'
import ReviewStep from './ReviewStep.vue'

const server = useLocalServer()
beforeAll(fetchPanels)

async function open(exam: number, account = 'owner') {
  await server.signIn(account)
  const opened = await mountApp(ExamDetail, {}, `/center/A1/extensions/exam-builder/${exam}`)
  await says('현재 페이지 선택')
  await settled()
  return opened
}
const examOf = (id: number) => server.world.rows(exams, 'A1').get(id)
const peopleOf = (id: number) => server.world.rows(participants, 'A1').rows.filter(({ exam }) => exam === id)
const choose = async (...names: string[]) => {
  for (const name of names) document.querySelector<HTMLInputElement>(`[aria-label="${name} 선택"]`)!.click()
  await says(`선택 ${names.length}명`)
}
const task = async (name: string) => {
  await press('일괄 처리')
  await press(name)
}

it('shows members who have started since the list was loaded, and closes the exam only after a new confirmation', async () => {
  await open(1)
  await press('응시 마감')
  await says('응시 중 12명:')
  const late = peopleOf(1).find(({ state }) => state === 'assigned')!
  late.state = 'active'
  await press('마감하기')
  await says('응시 중 13명:')
  expect(examOf(1).state).toBe('open')
  await press('마감하기')
  await says('처리했습니다.')
  expect(examOf(1).state).toBe('closed')
  expect(peopleOf(1).some(({ state }) => state === 'active')).toBe(false)
})

it('names questions without an accepted answer, and an end that has passed, before the exam is opened', async () => {
  await server.signIn()
  const { questions } = examOf(2).paper
  questions[1]!.solutions = ['']
  examOf(2).ends_at = '2020-01-01T00:00:00Z'
  await open(2)
  await press('응시 열기')
  await says('정답을 입력하지 않은 문제가 있습니다: 2번')
  await says('응시 종료 시각이 이미 지났습니다: 2020. 01. 01. 09:00')
})

it('copies an exam exactly once, even if the response is lost', async () => {
  await open(2)
  await choose('황소율')
  const before = server.world.rows(exams, 'A1').rows.length
  await press('시험 복사')
  await says('선택한 1명도 새 시험에 추가')
  server.world.faults.push({ route: 'POST /exam-builder/exams/{id}/action/', lost: true })
  const copy = async () => press('시험 복사', document.querySelector('[role=dialog]')!)
  await copy()
  await says('다시 눌러도 한 번만 처리됩니다.')
  // The option is locked: changing it would create a second exam.
  expect(field('선택한 1명도 새 시험에 추가').closest('fieldset')!.disabled).toBe(true)
  await copy()
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  expect(server.world.rows(exams, 'A1').rows).toHaveLength(before + 1)
})

it('gives one member more time, in Korean time, while answers keep coming in', async () => {
  await server.signIn('member')
  const { results: attempts } = await api.attempts('A1', { page_size: 100 })
  const { id } = attempts.find(({ title, state }) => title === examOf(1).title && state === 'assigned')!
  const { revision } = await api.start('A1', id)
  await server.signIn()
  const [settings, exam, { results: rows }] = await Promise.all([
    api.settings('A1'),
    api.exam('A1', '1'),
    api.participants('A1', '1', { participant: id }),
  ])
  await server.signIn('member')
  const answers = { [exam.paper.questions[0]!.id]: 'c1' }
  await api.saveAttempt('A1', id, { action: 'save', revision, answers, flags: [], request_id: 'first' })
  await server.signIn()
  const given = { code: 'A1', exam, settings, rows, action: 'extend', deadline: '2031-05-01T18:30' }
  await mountApp(ActionDialog, { modelValue: true, ...given }, '/center/A1/extensions/exam-builder/1')
  await says('1명')
  expect(button('응시 시간 연장').disabled).toBe(true)
  await fill('사유', '접속 장애')
  await press('응시 시간 연장')
  await settled()
  const extended = peopleOf(1).filter(({ deadline }) => deadline === '2031-05-01T09:30:00.000Z')
  expect(extended).toMatchObject([{ member_id: rows[0]!.member_id, answers }])
  // Solutions can't be published while somebody is still writing.
  examOf(1).ends_at = '2020-01-01T00:00:00Z'
  expect((await api.exam('A1', '1')).closed).toBe(false)
})

it.each([
  ['시험 복사', 'ExamBuilderEdit', 2],
  ['초안 삭제', 'ExamBuilder', 7],
])('opens the next page after "%s", once the dialog has closed', async (name, route, exam) => {
  const { router } = await open(exam)
  if (exam === 7) {
    await press('시험 정보')
    await press('빈 초안 삭제')
  } else {
    await choose('황소율', '한하은')
    await press(name)
    await says('선택한 2명도 새 시험에 추가')
  }
  await press(name, await vi.waitFor(() => document.querySelector('[role=dialog]')!))
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe(route))
  if (exam === 2) expect(peopleOf(Number(router.currentRoute.value.params.examId))).toHaveLength(2)
})

it('names the affected members, and readmits somebody who was marked absent by mistake', async () => {
  await open(1)
  const row = peopleOf(1).find(({ state }) => state === 'assigned')!
  const { name } = server.world.rows(members, 'A1').get(row.member_id)
  await choose(name)
  await task('결시 처리')
  await says(`1명: ${name}`)
  await fill('사유', '착오')
  await press('결시 처리', document.querySelector('[role=dialog]')!)
  await says('처리했습니다.')
  expect(row.state).toBe('absent')
  await settled()
  await choose(name)
  await task('결시·면제 취소')
  await says(`1명: ${name}`)
  await press('새 종료 시각 (한국 표준시) 선택')
  await press('선택')
  await fill('사유', '출석 확인')
  await press('결시·면제 취소', document.querySelector('[role=dialog]')!)
  await vi.waitFor(() => expect(row.state).toBe('assigned'))
})

it("leaves out members that an action doesn't fit, unless the user includes them", async () => {
  await server.signIn()
  const [settings, exam, { results }] = await Promise.all([
    api.settings('A1'),
    api.exam('A1', '1'),
    api.participants('A1', '1', { page_size: 100 }),
  ])
  const states = ['assigned', 'active', 'submitted', 'exempt'] as const
  const rows = states.map((state, at) => ({ ...results[at]!, name: `회원${at}`, state }))
  const send = vi.spyOn(api, 'actOnParticipants').mockResolvedValue(undefined)
  const show = (action: string, those = rows) => {
    const given = { code: 'A1', exam, settings, rows: those, action, deadline: '2031-05-01T18:30' }
    return mountApp(ActionDialog, { modelValue: true, ...given }, '/center/A1/extensions/exam-builder/1')
  }
  const sent = () =>
    send.mock.lastCall![2].participants.map(({ id }) => rows.findIndex((row) => row.id === id))

  const absent = await show('absent')
  await says('1명: 회원0')
  await says('제출 완료 1명: 회원2')
  await says('응시 중 1명: 회원1면제 1명: 회원3')
  await fill('사유', '결석')
  await press('결시 처리')
  expect(sent()).toEqual([0])
  absent.wrapper.unmount()

  const extend = await show('extend')
  await says('2명: 회원0, 회원1')
  await press('2명도 함께 처리')
  await says('제출한 답안은 시간을 늘려도 다시 열리지 않을 수 있습니다.')
  await fill('사유', '접속 장애')
  await press('응시 시간 연장')
  expect(sent()).toEqual([0, 1, 2, 3])
  extend.wrapper.unmount()

  const back = await show('paper-submit', rows.slice(3))
  await press('제출 처리')
  expect(sent()).toEqual([3])
  back.wrapper.unmount()

  await show('assign')
  await says('새 담당자')
  expect(button('담당자 변경').disabled).toBe(true)
  field('담당자 없음으로 변경').click()
  await press('담당자 변경')
  expect(send.mock.lastCall![2]).toMatchObject({ evaluator_id: '' })
  send.mockRestore()
})

it('shows where the old result still appears after a corrected one was published', async () => {
  await server.signIn()
  peopleOf(3)[1]!.needs_publish = true
  await open(3)
  const { date } = examOf(3)
  const reports = server.world.rows(batches, 'A1').rows
  for (const report of reports)
    Object.assign(report, { start: date, end: date, title: `리포트 ${report.id}` })
  // Open the cancellation, but don't cancel the exam.
  for (const name of ['시험 정보', '시험 취소', '돌아가기', '대상·채점']) await press(name)
  await choose('한하은')
  await task('결과 공개')
  await says('정답·해설도 계속 보이게 하려면 함께 선택해 주세요.')
  await press('대상·내용 미리보기')
  await vi.waitFor(() => expect(button('확인하고 적용').disabled).toBe(false))
  await press('확인하고 적용')
  await says('아래에는 이전 결과가 남아 있을 수 있습니다.')
  await says('성적 관리: 점수를 다시 반영하고 공개해 주세요.')
  await says('’: 최신 기록을 가져오고, 이미 공개했다면 다시 공개해 주세요.')
})

it('shows where families may still read a result after it was withdrawn', async () => {
  await open(3)
  await choose('한하은')
  await task('결과 공개')
  await vi.waitFor(() => field('공개 취소').click())
  await press('대상·내용 미리보기')
  await vi.waitFor(() => expect(button('확인하고 적용').disabled).toBe(false))
  await press('확인하고 적용')
  await says('아래에서는 아직 공개되어 있을 수 있습니다.')
  await says('성적 관리: 그곳의 공개도 확인해 주세요.')
})

it('extends to the end of the chosen day, and applies a typed time before the field loses focus', async () => {
  await server.signIn()
  const [settings, exam] = await Promise.all([api.settings('A1'), api.exam('A1', '1')])
  const chosen = vi.fn()
  const given = { code: 'A1', exam, settings, rows: [], action: 'extend', 'onUpdate:deadline': chosen }
  await mountApp(ActionDialog, { modelValue: true, ...given }, '/center/A1/extensions/exam-builder/1')
  await press('새 종료 시각 (한국 표준시) 선택')
  await press('선택')
  expect(chosen).toHaveBeenCalledWith(expect.stringMatching(/T23:59$/))

  for (const [unit, keys] of Object.entries({ 연도: '2031', 월: '05', 일: '01', 시: '18', 분: '30' }))
    for (const key of keys)
      document
        .querySelector(`[role=dialog] [role=spinbutton][aria-label="${unit}"]`)!
        .dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  await settled()
  expect(chosen).toHaveBeenLastCalledWith('2031-05-01T18:30')
})

it('leaves out members without a result when publishing, and shows what families would lose', async () => {
  await server.signIn()
  const [first, second, third] = peopleOf(3)
  Object.assign(second!, { state: 'absent', confirmed: false, published: null })
  Object.assign(first!, { published: { review: true }, published_at: server.world.now.toISOString() })
  // The exam has ended for the others, but isn't closed.
  Object.assign(third!, { state: 'assigned', deadline: '2099-01-01T00:00:00Z' })
  await open(3)
  await choose('황소율', '한하은')
  await task('결과 공개')
  await says('한하은')
  await says('지금 다시 공개하면 이미 공개한 정답·해설은 보이지 않게 됩니다.')
  await press('대상·내용 미리보기')
  await press('확인하고 적용')
  await says('처리했습니다.')
  expect([first!.published, second!.published]).toEqual([{ review: false }, null])
})

it('publishes only what the preview showed, and requires a new one after a change', async () => {
  await open(3)
  await choose('황소율', '조하은')
  await task('결과 공개')
  await press('대상·내용 미리보기')
  await says('황소율 · 10 / 20점')
  expect(button('확인하고 적용').disabled).toBe(false)
  document.querySelectorAll<HTMLElement>('[role=dialog] [role=checkbox]')[0]!.click()
  await vi.waitFor(() => expect(button('확인하고 적용').disabled).toBe(true))
  await press('대상·내용 미리보기')
  await says('정답·해설 포함')
  await press('확인하고 적용')
  await says('처리했습니다.')
  expect(peopleOf(3)[0]!.published).toEqual({ review: true })
})

it('reloads after a colleague was faster, so that the next attempt succeeds', async () => {
  await open(3)
  await choose('황소율')
  await task('결과 공개')
  await press('대상·내용 미리보기')
  await says('황소율 · 10 / 20점')
  peopleOf(3)[0]!.revision++
  await press('확인하고 적용')
  await vi.waitFor(() => expect(button('확인하고 적용').disabled).toBe(true))
  await press('취소')
  await says('선택 0명')
  await settled()
  await choose('황소율')
  await task('결과 공개')
  await press('대상·내용 미리보기')
  await press('확인하고 적용')
  await says('처리했습니다.')
})

it('corrects an accepted answer, and transfers the scores to the grades', async () => {
  await open(3)
  await press('결과')
  await press('정답 정정')
  await fill('새 정답', '3')
  await fill('변경·반영 사유', '정답 오류')
  await press('대상·내용 미리보기')
  await says('황소율 · 0 → 5점')
  await press('확인하고 적용')
  await says('처리했습니다.')
  expect(examOf(3).paper.questions[0]!.solutions).toEqual(['c3'])

  await press('대상·채점')
  await settled()
  await choose('황소율')
  await task('성적 관리에 반영')
  await fill('변경·반영 사유', '정정 반영')
  await press('대상·내용 미리보기')
  await says('→ 15')
  await press('확인하고 적용')
  await says('처리했습니다.')
  const target = server.world.rows(gradeExams, 'A1').get(Number(examOf(3).grade_exam_id))
  const entry = server.world
    .rows(gradeEntries, 'A1')
    .rows.find((row) => row.exam === target.id && row.member_id === peopleOf(3)[0]!.member_id)!
  expect(Object.values(entry.answers).some(({ score }) => String(score) === '15')).toBe(true)
})

it('does not carry the answer typed for one question over to another', async () => {
  await server.signIn()
  const [exam, question] = [await api.exam('A1', '3'), examOf(3).paper.questions[0]!]
  exam.paper = { ...exam.paper, questions: [question, { ...question, id: 'twin' }] }
  const given = { code: 'A1', exam, rows: [], action: 'correction' }
  await mountApp(ReviewStep, { modelValue: true, ...given }, '/center/A1/extensions/exam-builder/3')
  await fill('새 정답', '3')
  await press('1번 · 객관식')
  await press('2번 · 객관식')
  expect(field('새 정답').value).toBe('2')
})

it('distinguishes members with the same name when a correction changes their scores', async () => {
  await server.signIn()
  server.world.rows(members, 'A1').change(4, { name: '황소율' })
  const given = { code: 'A1', exam: await api.exam('A1', '1'), rows: [], action: 'correction' }
  await mountApp(ReviewStep, { modelValue: true, ...given }, '/center/A1/extensions/exam-builder/1')
  await press('대상·내용 미리보기')
  await says('황소율(1001) · ')
  await says('황소율(1004) · ')
})

it('sends a notice of an exam exactly once, even if the response is lost', async () => {
  await open(1)
  // One member has already submitted, the other hasn't started.
  await choose('황소율')
  await choose('한하은')
  await task('안내 보내기')
  await says('제출 완료 1명: 황소율')
  await says('알림 수신 계정 ')
  const send = vi.spyOn(api, 'review')
  server.world.faults.push({ route: 'POST /exam-builder/exams/{id}/notifications/', lost: true })
  await press('확인하고 알림 보내기')
  await says('같은 안내는 한 번만 발송됩니다.')
  await press('확인하고 알림 보내기')
  await says('처리했습니다.')
  expect(send.mock.calls[1]).toEqual(send.mock.calls[0])
  const sent = send.mock.calls[0]![3] as ExamReviewBody
  expect(sent).toMatchObject({ kind: 'exam', confirm: true, send: true })
  expect(sent.participants).toHaveLength(1)
  send.mockRestore()
})

it('saves a result under the names of the member and the exam', async () => {
  const save = vi.spyOn(download, 'saveFile').mockResolvedValue(undefined)
  await open(3)
  await press('결과 PDF')
  await vi.waitFor(() => expect(save).toHaveBeenCalled())
  expect(save.mock.calls[0]![1]).toMatch(/-온라인 단어시험\.pdf$/)
  save.mockRestore()
})

it("offers only actions that the user's rights and the exam's state allow", async () => {
  const tasks = async () => {
    await choose('황소율')
    await press('일괄 처리')
    const found = await vi.waitFor(() => {
      const items = [...document.querySelectorAll('[role=menuitem]')]
      expect(items.length).toBeGreaterThan(0)
      return items
    })
    return found.map(({ textContent }) => textContent.trim()).join(', ')
  }
  const { wrapper } = await open(2)
  expect(buttons('응시 열기')).toHaveLength(1)
  expect(buttons('회원 추가')).toHaveLength(1)
  expect(await tasks()).toBe(
    '답안 채점, 채점 확정, 결시 처리, 면제 처리, 시간 연장, 담당자 변경, 결과 공개, 안내 보내기, 성적 관리에 반영, 문자 보내기, 대상 제외',
  )
  wrapper.unmount()
  const resource = server.world
    .rows(staffAccess, 'A1')
    .get(2)
    .resources.find(({ key }) => key === 'exam-builder')!
  Object.assign(resource.permissions, { publish: false })
  await open(4, 'staff')
  expect(buttons('회원 추가')).toHaveLength(0)
  expect(await tasks()).toBe(
    '답안 채점, 채점 확정, 종이 답안 제출 처리, 결시 처리, 면제 처리, 성적 관리에 반영, 문자 보내기',
  )
})
