/*
 * Runs the form for new and existing assignments against the local server and compares what it
 * shows with the rows stored there. Several cases lose a response after the server has done its
 * work, then press save again: the form must neither create a second assignment nor take its own
 * change for somebody else's. Others cover the Enter key, text that looks like markup and a real
 * conflict with a colleague.
 */
import { expect, it, vi } from 'vitest'
import { assignments } from '../../../local-server/tables/assignments'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, field, fill, press, says } from '../../../tests/page'
import AssignmentForm from './AssignmentForm.vue'

const server = useLocalServer()
/**
 * Reads the rows anew at each call. Tests note the length first and later look only at what was
 * added behind it.
 */
const stored = () => server.world.rows(assignments, 'A1').rows
/**
 * Waits until the title can be edited, since the form keeps it disabled at first and a test would
 * otherwise type too early.
 */
async function open(path: string) {
  await server.signIn()
  const opened = await mountApp(AssignmentForm, {}, `/center/A1/extensions/assignments/${path}`)
  await vi.waitFor(() => expect(field('과제명').matches(':disabled')).toBe(false))
  return opened
}
const tick = (label: string) =>
  [...document.querySelectorAll('[role=dialog] label')].find((one) => one.textContent.trim() === label)!
/**
 * The event bubbles so that a listener on an element around the field receives it too, and it can
 * be cancelled like a real key press.
 */
const typeEnter = (more: KeyboardEventInit = {}) =>
  field('과제명').dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true, ...more }),
  )

it('creates an assignment for each of three lessons exactly once, even if the response is lost', async () => {
  const { router } = await open('new')
  const before = stored().length
  await press('수업 선택')
  await says('0개 선택')
  for (const lesson of ['유아부', '초등부', '품새반']) (tick(lesson) as HTMLElement).click()
  await press('적용')
  await says('유아부 외 2개')
  await vi.waitFor(() => expect(button('등록').disabled).toBe(false))
  // The title is still empty, so this press must end in a message and create nothing.
  await press('등록')
  await says('과제명을 입력해 주세요.')
  await fill('과제명', '겨울 방학 줄넘기')
  server.world.faults.push({ route: 'POST /tools/assignments/', lost: true })
  await press('등록')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  // With three lessons the input is locked after the lost response, so the next press repeats the
  // same request. The following test shows that a single lesson stays editable.
  expect(field('과제명').closest('[inert]')).not.toBeNull()
  await press('등록')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('Assignments'))
  // For arrays `toMatchObject` also compares the length, so a fourth row from a repeated creation
  // would fail here.
  expect(stored().slice(before)).toMatchObject(
    [1, 2, 3].map((lesson) => ({ lesson, title: '겨울 방학 줄넘기', due_date: null })),
  )
})

it('saves edits made after a lost response to the assignment that was created', async () => {
  const { router } = await open('new?lesson_context=2')
  const before = stored().length
  await fill('과제명', '품새 복습')
  server.world.faults.push({ route: 'POST /tools/assignments/', lost: true })
  await press('등록')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill('과제명', '품새 복습 영상')
  await press('등록')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('AssignmentRecord'))
  expect(router.currentRoute.value.params.assignmentId).toBe(String(stored().at(-1)!.id))
  // Exactly one new row with the later title proves that the second press changed the assignment
  // already created instead of adding another.
  expect(stored().slice(before)).toMatchObject([{ title: '품새 복습 영상', lesson: 2 }])
})

it('preselects the current lesson, and saves by Enter unless the key completes a Korean syllable', async () => {
  const { router } = await open('new?lesson_context=2')
  const before = stored().length
  await fill('과제명', '품새 복습')
  typeEnter({ isComposing: true })
  // Key code 229 marks a key that an input method has handled. Some browsers send it for the key
  // that ends a syllable without setting `isComposing`, so the form has to check both.
  typeEnter({ keyCode: 229 })
  // Gives a mistaken save time to reach the server; otherwise the unchanged count would prove
  // nothing.
  await settled()
  expect(stored()).toHaveLength(before)
  typeEnter()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('AssignmentRecord'))
  expect(router.currentRoute.value.query.lesson_context).toBe('2')
  expect(stored().at(-1)).toMatchObject({ lesson: 2, title: '품새 복습' })
})

it("does not mistake its own save without a response for a colleague's change", async () => {
  const { router } = await open('3/edit')
  await fill('과제명', '줄넘기')
  server.world.faults.push({ route: 'PATCH /tools/assignments/{id}/', lost: true })
  await press('저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  // The server already holds "줄넘기", which differs from what the form loaded. The second save has
  // to recognise that as its own work and go through.
  await fill('과제명', '줄넘기 100번')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('AssignmentRecord'))
  expect(server.world.rows(assignments, 'A1').get(3).title).toBe('줄넘기 100번')
})

it('saves text in angle brackets unchanged', async () => {
  const row = () => server.world.rows(assignments, 'A1').get(3)
  // Handling the description as HTML would drop `<A>` and `<B>` as tags. Only the title is edited,
  // so the description must come back exactly as it was.
  row().description = '지문 <A>와 <B>를 비교해 오세요.'
  await open('3/edit')
  await fill('과제명', '지문 비교')
  await press('저장')
  await vi.waitFor(() => expect(row().title).toBe('지문 비교'))
  expect(row().description).toBe('지문 <A>와 <B>를 비교해 오세요.')
})

it("keeps a colleague's changes, and loads them into the form only on request", async () => {
  await open('3/edit')
  await says('초등부 · 대상 45명')
  const row = () => server.world.rows(assignments, 'A1').get(3)
  const due = row().due_date
  Object.assign(row(), { title: '동료의 제목', updated_at: '2026-01-01T00:00:00Z' })
  await fill('과제명', '내 제목')
  await press('저장')
  await says('다른 곳에서 과제가 변경되었습니다.')
  // The refused save leaves both sides alone: the server keeps the colleague's title and the field
  // keeps the typed one.
  expect([row().title, field('과제명').value]).toEqual(['동료의 제목', '내 제목'])
  await press('최신 내용 불러오기')
  await vi.waitFor(() => expect(field('과제명').value).toBe('동료의 제목'))
  await fill('과제명', '함께 정한 제목')
  await press('저장')
  await vi.waitFor(() => expect(row().title).toBe('함께 정한 제목'))
  // Compares points in time, not strings, since the same due date may be written differently after
  // passing through the form.
  expect(Date.parse(row().due_date!)).toBe(Date.parse(due!))
})
