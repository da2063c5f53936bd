/*
 * Runs the exam form against the simulated local server, operating it through its Korean labels
 * and then reading the server's rows. A test signs in and mounts the form at a new or edit
 * address, types and saves, and waits for the exam's detail page before it looks at what was
 * stored. Faults and held requests are set up before the action that triggers them, because they
 * apply to requests sent afterwards. Much of the code covers saves whose outcome the form can't
 * know: a retry must neither create a second exam nor drop what was typed in between.
 */
import { expect, it, vi } from 'vitest'
import { exams, participants, savedQuestions } from '../../../../local-server/tables/exams'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, chooseFiles, field, fill, press, says } from '../../../../tests/page'
import { picture, usePictureDrawing } from '../../../../tests/pictures'
import { hasUnsavedInput } from '@/core/session/unsavedInput'
import { examBuilderApi as api } from '../api'
import { createQuestion } from '../questions'
import ExamForm from './ExamForm.vue'

const server = useLocalServer()
usePictureDrawing()
/**
 * Looks the row up again on each call, so a check after a save sees the current values.
 */
const stored = (id: number) => server.world.rows(exams, 'A1').get(id)
async function open(path: string) {
  await server.signIn()
  server.world.rows(participants, 'A1')
  const opened = await mountApp(ExamForm, {}, `/center/A1/extensions/exam-builder/${path}`)
  await settled()
  return opened
}
const save = () => press('초안 저장')
/**
 * A successful save ends on the detail page. Waiting for that route ensures that the save is
 * complete before the server's rows are compared.
 */
const isLedTo = ({ router }: Awaited<ReturnType<typeof open>>) =>
  vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ExamBuilderDetail'))

it('creates one exam for the current lesson, even if the response is lost', async () => {
  const page = await open('new?lesson_context=2')
  expect(hasUnsavedInput()).toBe(false)
  await save()
  await says('시험명: 이 항목을 입력해 주세요.')
  await fill('시험명', '단어시험')
  await fill('새 과목명', '한자')
  expect(hasUnsavedInput()).toBe(true)
  await press('문제 작성')
  await press('문제 추가')
  await fill('배점', '2.50')
  await says('1문항 · 총 2.5점')
  // Rows that exist beforehand are skipped with this count. The expected array below has one
  // element, and toMatchObject also compares array lengths, so a second exam would fail the test.
  const before = server.world.rows(exams, 'A1').rows.length
  // The server carries out the request but the form gets no response, so the next save has to end
  // with the same exam instead of another one.
  server.world.faults.push({ route: 'POST /exam-builder/exams/', lost: true })
  await save()
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await save()
  await isLedTo(page)
  const made = server.world.rows(exams, 'A1').rows.slice(before)
  expect(made).toMatchObject([{ title: '단어시험', subject_name: '한자', lesson_ids: [2], starts_at: null }])
  expect(made[0]!.paper.questions).toMatchObject([{ type: 'choice', points: '2.50' }])
  const members = server.world.rows(participants, 'A1').rows.filter(({ exam }) => exam === made[0]!.id)
  expect(members.length).toBeGreaterThan(0)
  expect(page.router.currentRoute.value.query.lesson_context).toBe('2')
})

it('keeps Korean times, and does not edit an exam that has been opened', async () => {
  await server.signIn()
  // 00:30 UTC is 09:30 in Korea, nine hours ahead. Only the scope is edited below, so the expected
  // start is the same instant written with the offset +09:00.
  Object.assign(stored(2), { starts_at: '2027-01-07T00:30:00Z', mode: 'paper' })
  const page = await open('2/edit')
  await fill('시험 범위', '4단원')
  await save()
  await isLedTo(page)
  expect(stored(2)).toMatchObject({
    scope: '4단원',
    starts_at: '2027-01-07T09:30:00+09:00',
    ends_at: null,
    subject_id: '1',
  })
  // Removes the first form, so that the search for a save button below can't find the one that
  // belongs to exam 2.
  page.wrapper.unmount()
  await open('1/edit')
  await says('배포한 시험은 수정할 수 없습니다. 시험 상세에서 확인해 주세요.')
  expect(buttons('초안 저장')).toHaveLength(0)
})

it('starts at the first minute of a chosen day and ends at its last', async () => {
  const page = await open('2/edit')
  await press('응시 기간·제한시간 설정')
  // Confirms both pickers without touching the time, so the times that are stored are the
  // defaults: 00:00 for the start and 23:59 for the end.
  for (const name of ['응시 시작 시각', '응시 종료 시각']) {
    await press(`${name} 선택`)
    await press('선택')
  }
  await save()
  await isLedTo(page)
  const { starts_at, ends_at } = stored(2)
  // Characters 11 to 15 of an ISO time are hours and minutes: '2027-01-07T09:30:00+09:00' gives
  // '09:30'.
  expect([starts_at, ends_at].map((time) => time!.slice(11, 16))).toEqual(['00:00', '23:59'])
})

it('saves values changed back or edited after a lost response', async () => {
  const page = await open('2/edit')
  const { title } = stored(2)
  await fill('시험명', '한자 시험')
  server.world.faults.push({ route: 'PATCH /exam-builder/exams/{id}/', lost: true })
  await save()
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  // The server already holds the new title, although the form was never told. Typing the loaded
  // title again must still send it; a comparison with the loaded values alone would find no change
  // and leave '한자 시험' stored.
  await fill('시험명', title)
  await fill('시험 범위', '5단원')
  await save()
  await isLedTo(page)
  expect(stored(2)).toMatchObject({ title, scope: '5단원' })
})

it('merges the edits with what a colleague has saved meanwhile', async () => {
  const page = await open('2/edit')
  const [first, second, ...others] = stored(2).paper.questions
  const { passages } = stored(2).paper
  await fill('시험명', '내 시험')
  await press('문제 작성')
  await fill('배점', '7')
  // The colleague changes the second question's points, which this form leaves alone, and both the
  // points and the explanation of the first. Only the points of the first question are changed on
  // both sides, so only they are reported.
  const theirs = { ...second!, points: '9' }
  const corrected = { ...first!, points: '6', explanation: '동료의 해설' }
  // The higher revision makes the form's next save outdated, which leads to the offer to load the
  // latest data and keep the input.
  Object.assign(stored(2), {
    revision: 2,
    scope: '동료의 범위',
    paper: { questions: [corrected, theirs, ...others, createQuestion('essay')], passages },
  })
  await save()
  await press('최신 정보 확인하고 내 입력 유지')
  await says('최신 정보를 반영했습니다.')
  await says('다른 사람도 바꾼 항목: 1번 문제 배점.')
  // Merging changes only the form. The result counts as unsaved until the second save.
  expect(hasUnsavedInput()).toBe(true)
  expect(field('배점').value).toBe('7')
  await save()
  await isLedTo(page)
  expect(stored(2)).toMatchObject({ title: '내 시험', scope: '동료의 범위' })
  expect(stored(2).paper.questions[0]!.explanation).toBe('동료의 해설')
  // The typed 7 wins over the colleague's 6, the colleague's 9 is taken over, 2, 3 and 5 were
  // changed by nobody, and 1 belongs to the essay question that the colleague appended.
  expect(stored(2).paper.questions.map(({ points }) => points)).toEqual(['7', '9', '2', '3', '5', '1'])
})

it('saves a question for later exams exactly once, even if its unit is changed after a lost response', async () => {
  await open('2/edit')
  await press('문제 작성')
  await press('문제 저장')
  await fill('단원 (선택)', '1단원')
  const saved = () => server.world.rows(savedQuestions, 'A1').rows
  const before = saved().length
  server.world.faults.push({ route: 'POST /exam-builder/questions/', lost: true })
  const dialog = document.querySelector('[role=dialog]')!
  await press('저장', dialog)
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  // The question is already stored with unit 1 at this point. The retry has to change that row,
  // since exactly one new row with unit 2 is expected.
  await fill('단원 (선택)', '2단원')
  await press('저장', dialog)
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  expect(saved().slice(before)).toMatchObject([{ unit: '2단원' }])
})

it('adds pasted and saved questions, up to 100', async () => {
  await server.signIn()
  // With 97 questions there is room for three more, so the four pasted lines below are too many
  // and can't be added.
  const questions = Array.from({ length: 97 }, () => createQuestion())
  stored(2).paper = { questions, passages: [] }
  await open('2/edit')
  await press('문제 작성')
  await press('단답형 붙여넣기')
  await says('추가할 문제 0개 · 오류 0개')
  const paste = (text: string) => fill('문제와 정답', text)
  await paste('a\tb\nc\td\ne\tf\ng\th')
  expect(button('확인한 문제 추가').disabled).toBe(true)
  // The second line has no tab and thus no answer. One faulty line blocks adding, even though the
  // first is valid and previewed.
  await paste('3 < 5\t참\nc')
  await says('1행 · 3 < 5 → 참')
  expect(button('확인한 문제 추가').disabled).toBe(true)
  await press('취소', document.querySelector('[role=dialog]')!)
  await press('계속 작성')
  // Two valid lines bring the exam to 99 questions, and the saved question that follows becomes
  // the 100th, together with its passage.
  await paste('3 < 5\t참\nc\td')
  await press('확인한 문제 추가')
  await says('99문항')
  await press('저장한 문제 가져오기')
  await press(/^When does Mina/)
  await says('100번 문제')
  await press(/공통 지문 관리 \(1개\)/)
  await says('연결된 문제에서 지문 선택을 해제하면 삭제할 수 있습니다.')
  // Moving the question forward clears the message about the limit, so its return proves that the
  // button pressed next was refused too. The two moves take question 100 to position 98, which is
  // the number named when it is deleted.
  for (const more of ['문제 추가', '복사']) {
    await press('앞으로')
    expect(document.body.textContent).not.toContain('최대 100문항')
    await press(more)
    await says('최대 100문항까지 추가할 수 있습니다.')
  }
  // The button in the question's header only asks for confirmation; the second press deletes.
  // Question 97 is then shown and 99 remain.
  await press('삭제', document.querySelector('section header')!)
  await says('현재 초안에서 98번 문제를 삭제합니다.')
  await press('삭제')
  await says('97번 문제')
  await says('99문항')
})

it('uploads a picture while other questions are edited, and reports a failure', async () => {
  const page = await open('2/edit')
  await press('문제 작성')
  await press('문제 이미지 추가')
  const choose = (name: string) => chooseFiles([picture('png', 1200, 900, name)])
  const upload = server.hold('POST /exam-builder/assets/')
  choose('표.png')
  await says('이미지를 올리고 있습니다.')
  // The picture belongs to the question that was open when it was chosen. Visiting other questions
  // and adding two must not redirect it.
  for (const other of [2, 3, 4, 5]) await press(`${other}번 문제 편집`)
  for (const _more of [6, 7]) await press('문제 추가')
  await save()
  await says('업로드가 끝난 뒤 저장해 주세요.')
  await upload.release()
  await settled()

  await press('1번 문제 편집')
  const refused = server.hold('POST /exam-builder/assets/', { status: 500 })
  choose('그림.png')
  await says('이미지를 올리고 있습니다.')
  await press('2번 문제 편집')
  await refused.release()
  await says('그림.png: 이미지를 올리지 못했습니다.')
  // A failed upload is reported but doesn't block saving, unlike one that is still running.
  await save()
  await isLedTo(page)
  expect(stored(2).paper.questions.map(({ images }) => images.length)).toEqual([1, 1, 0, 0, 0, 0, 0])
})

it('saves edits to the exam that a request without a response has created', async () => {
  const update = vi.spyOn(api, 'update')
  const page = await open('new?lesson_context=2')
  await fill('시험명', '단어시험')
  await fill('새 과목명', '한자')
  const before = server.world.rows(exams, 'A1').rows.length
  server.world.faults.push({ route: 'POST /exam-builder/exams/', lost: true })
  await save()
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await press('대상 회원')
  await says('대상자 추가·제외는 초안을 저장한 뒤 시험 상세에서 진행합니다.')
  await fill('시험명', '한자 단어시험')
  await fill('새 과목명', '한문')
  await press('문제 작성')
  await press('문제 추가')
  // No second exam is created if opening its page fails as well.
  server.world.faults.push({ route: 'GET /exam-builder/exams/{id}/', lost: true })
  await save()
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  // The exam has existed since the first save, so this one must only complete the edits and open
  // the page.
  await save()
  await isLedTo(page)
  const made = server.world.rows(exams, 'A1').rows.slice(before)
  expect(made).toMatchObject([{ title: '한자 단어시험', subject_name: '한문', lesson_ids: [2] }])
  expect(made[0]!.paper.questions).toHaveLength(1)
  expect(update.mock.lastCall![2]).toMatchObject({ member_ids: [] })
})

const correct = () => fill('시험명', '한자 단어시험')
// Each case corrects the title and makes one save that can't succeed, in either order. The test
// then saves once more and expects a single exam with the corrected title.
it.each<[string, () => Promise<unknown>]>([
  [
    'a picture was on its way',
    async () => {
      const upload = server.hold('POST /exam-builder/assets/')
      // Starts the upload through the API instead of the form, so the save is held back by an
      // upload that the form didn't start itself.
      const arrival = api.upload('A1', picture('png', 8, 8), {
        signal: new AbortController().signal,
        onPhase: () => {},
      })
      await save()
      await says('업로드가 끝난 뒤 저장해 주세요.')
      await upload.release()
      await arrival
      await correct()
    },
  ],
  [
    'the server was out of reach',
    async () => {
      await correct()
      server.world.faults.push({ route: 'POST /exam-builder/exams/', status: 503 })
      await save()
      await settled()
    },
  ],
])(
  'creates no second exam when %s at the save after a lost response',
  async (_what, correctAndSaveInVain) => {
    const page = await open('new')
    await fill('시험명', '단어시험')
    await fill('새 과목명', '한자')
    const before = server.world.rows(exams, 'A1').rows.length
    server.world.faults.push({ route: 'POST /exam-builder/exams/', lost: true })
    await save()
    await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
    await correctAndSaveInVain()
    await save()
    await isLedTo(page)
    expect(server.world.rows(exams, 'A1').rows.slice(before)).toMatchObject([{ title: '한자 단어시험' }])
  },
)

it('creates the corrected exam if the server has failed to create the first one', async () => {
  const page = await open('new')
  await fill('시험명', '단어시험')
  await fill('새 과목명', '한자')
  const before = server.world.rows(exams, 'A1').rows.length
  // Two creation requests fail before one succeeds, yet the test saves only twice, so a single
  // save can send more than one request. Nothing was created by the failed ones, and only the
  // corrected title may be stored.
  server.world.faults.push({ route: 'POST /exam-builder/exams/', status: 500, times: 2 })
  await save()
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill('시험명', '고친 시험')
  await save()
  await isLedTo(page)
  expect(server.world.rows(exams, 'A1').rows.slice(before)).toMatchObject([{ title: '고친 시험' }])
})
