/*
 * Collects a member's wrong answers in the review tab and turns selected ones into a new draft
 * exam on the simulated server. One helper mounts the tab and picks a member, and another, which
 * needs that state, selects two questions across pages and opens the dialog for the exam. The
 * tests then vary what happens around the creation: a lost response, questions changed meanwhile,
 * a blocked page change or a new day.
 */
import { reactive } from 'vue'
import { beforeAll, expect, it, vi } from 'vitest'
import { exams, participants } from '../../../../local-server/tables/exams'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../../tests/page'
import { daysLater } from '@/utils/dates'
import { examBuilderApi } from '../api'
import { reviewStart } from '../useMistakes'
import MistakeReview from './MistakeReview.vue'

const server = useLocalServer()
beforeAll(fetchPanels)

const table = () => server.world.rows(exams, 'A1')
const boxes = () => [...document.querySelectorAll<HTMLInputElement>('tbody input[type=checkbox]')]
/**
 * Removes the suffix from the checkbox label, so '3 < 5 선택' becomes '3 < 5', the question's text.
 */
const nameOf = (box: HTMLElement) => box.getAttribute('aria-label')!.replace(/ 선택$/, '')
const search = () => document.querySelector<HTMLInputElement>('input[aria-label="문제·시험명 검색"]')!

async function open({ write = true } = {}) {
  await server.signIn()
  const settings = await examBuilderApi.settings('A1')
  // The props are reactive so that a test can change the settings after mounting. The settings
  // returned below are that reactive object; changing a plain copy would not update the page.
  const props = reactive({ code: 'A1', settings: { ...settings, permissions: { write } } })
  const opened = await mountApp(MistakeReview, props, '/center/A1/extensions/exam-builder?tab=review')
  await says('회원을 선택하면 시험별 오답을 한곳에서 확인할 수 있습니다.')
  document.querySelector<HTMLInputElement>('input[aria-label="회원 검색"]')!.click()
  await press(/^정하린/)
  await says('기간 전체')
  await settled()
  return { ...opened, settings: props.settings }
}

/** Selects two questions on two pages, the later one first, and opens the dialog for a new exam. */
async function draft() {
  await press('2')
  // The number of boxes tells which page has loaded: 4 on the second, 20 on the first. Clicking
  // earlier could select a question of the previous page.
  await vi.waitFor(() => expect(boxes()).toHaveLength(4))
  const later = boxes()[3]!
  // The name is read before paging back, because the row is then no longer shown.
  const names = [nameOf(later)]
  later.click()
  await press('1')
  await vi.waitFor(() => expect(boxes()).toHaveLength(20))
  names.push(nameOf(boxes()[5]!))
  boxes()[5]!.click()
  await press('일괄 처리')
  await press('보충시험 만들기')
  await says('정하린 · 2문제')
  await vi.waitFor(() => expect(button('초안 만들기').disabled).toBe(false))
  return names
}

it('creates exactly one exam from questions on several pages, in the order of selection', async () => {
  const { router } = await open()
  const names = await draft()
  const before = table().rows.length
  server.world.faults.push({ route: 'POST /exam-builder/review/draft/', lost: true })
  await press('초안 만들기')
  await says('다시 눌러도 한 번만 처리됩니다.')
  // The title is locked while the outcome is unknown, so the retry asks for the same exam.
  expect(field('시험명').closest('fieldset')!.disabled).toBe(true)
  await press('초안 만들기')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ExamBuilderEdit'))

  const made = table().get(router.currentRoute.value.params.examId)
  expect(table().rows).toHaveLength(before + 1)
  expect(made).toMatchObject({ title: '정하린 보충시험', state: 'draft', mode: 'online' })
  // The question from page 2 was selected first and has to come first, although it is later in the
  // list.
  expect(made.paper.questions.map(({ body }) => body)).toEqual(names.map((name) => `<p>${name}</p>`))
  const sitting = server.world.rows(participants, 'A1').rows.filter(({ exam }) => exam === made.id)
  expect(sitting.map(({ member_id }) => member_id)).toEqual([12])
})

it('creates the exam for the current lesson, and moves the period to the new day overnight', async () => {
  const { router, settings } = await open()
  const period = () => /([\d-]+) ~ ([\d-]+) · 시험일 기준/.exec(document.body.textContent)!.slice(1)
  const [start, end] = period()
  expect(end).toBe(settings.today)
  // Simulates midnight passing while the page is open. Both ends of the period must move by one
  // day.
  settings.today = daysLater(end!, 1)
  await settled()
  expect(period()).toEqual([daysLater(start!, 1), daysLater(end!, 1)])

  // Keeps the other query values and adds the lesson, which the creation request must then carry
  // as the string '2'.
  await router.replace({ query: { ...router.currentRoute.value.query, lesson_context: '2' } })
  await settled()
  const send = vi.spyOn(examBuilderApi, 'draftFromMistakes')
  await draft()
  await press('초안 만들기')
  expect(send).toHaveBeenCalledWith('A1', expect.objectContaining({ lesson_context: '2', member: 12 }))
})

it('reloads questions that have changed since they were selected', async () => {
  const { router } = await open()
  await draft()
  // Raises the revision of all exams, so both selected questions are outdated, whichever exams
  // they come from.
  for (const exam of table().rows) exam.revision++
  await press('초안 만들기')
  await says('선택한 뒤 변경된 문제가 있습니다.')
  await press('목록 다시 조회')
  await vi.waitFor(() => expect(buttons('초안 만들기')).toHaveLength(0))
  await settled()
  expect(boxes().filter(({ checked }) => checked)).toEqual([])
  expect(router.currentRoute.value.query.tab).toBe('review')
  // A new selection works because the reloaded list carries the current revisions.
  await draft()
  await press('초안 만들기')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ExamBuilderEdit'))
})

it("reports that the draft was created even if its page can't be opened", async () => {
  const { router } = await open()
  await draft()
  // The guard cancels every later navigation. It is added after the selection, so only the move to
  // the new exam is stopped; the draft itself has been stored by then.
  router.beforeEach(() => false)
  await press('초안 만들기')
  await says('초안은 저장했지만 화면을 이동하지 못했습니다. 시험 목록에서 확인해 주세요.')
})

it('clears the selection when the search changes, and shows special characters in questions correctly', async () => {
  const { paper } = table().get(3)
  // The entities must be decoded for display: the list shows '3 < 5 & 7'. The change is made
  // before the page opens, so the first load includes it.
  const changed = { ...paper.questions[1]!, body: '<p>3 &lt; 5 &amp; 7</p>' }
  table().get(3).paper = { ...paper, questions: paper.questions.with(1, changed) }
  await open()
  boxes()[0]!.click()
  await vi.waitFor(() => expect(buttons('일괄 처리')).toHaveLength(1))
  await fill(search(), '온라인')
  await says('총 2문제')
  expect(buttons('일괄 처리')).toHaveLength(0)
  await press('3 < 5 & 7')
  await says('처음 결과 · ')
  await says('답안: apple')
})

it('offers no selection without the right to write', async () => {
  await open({ write: false })
  expect(boxes()).toEqual([])
})

// The period covers three months including its last day. The day after 31 March is 1 April, and
// three months earlier is 1 January; 28 May 2024 leads through 29 May to 29 February, which exists
// in that leap year.
it.each([
  ['2026-03-31', '2026-01-01'],
  ['2024-05-28', '2024-02-29'],
])('starts the period that ends on %s at %s', (today, start) => expect(reviewStart(today)).toBe(start))
