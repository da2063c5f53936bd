/*
 * Checks the conversion of practice minutes directly, and the form, detail and list pages by
 * mounting them against a local server. The page tests sign in before mounting, then act through
 * visible labels and compare the server's rows. A colleague's change is made by writing to the
 * table while a page is open, and a lost response by adding a fault before the request.
 */
import { expect, it, vi } from 'vitest'
import { lessonNotes } from '../../../local-server/tables/lessonNotes'
import { portfolioWorks } from '../../../local-server/tables/portfolios'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import LessonNoteDetail from './LessonNoteDetail.vue'
import LessonNoteForm from './LessonNoteForm.vue'
import LessonNoteList from './LessonNoteList.vue'
import { formatPracticeMinutes, parsePracticeMinutes } from './records'

const server = useLocalServer()
const PATH = '/center/A1/extensions/lesson-notes'
/**
 * Reads the table anew at each call, so a check after saving sees the current rows.
 */
const notes = () => server.world.rows(lessonNotes, 'A1').rows
const first = () => notes()[0]!

// 1440 is the greatest allowed value. `Number` would read '1e3' as 1000, so this case makes sure
// that only digits are accepted.
it.each([
  ['', null],
  ['0', 0],
  ['1440', 1440],
  ['1441', undefined],
  ['-1', undefined],
  ['1.5', undefined],
  ['1e3', undefined],
])('parses "%s" as %s minutes', (text, minutes) => expect(parsePracticeMinutes(text)).toBe(minutes))

// Zero minutes and no entry must read differently, and thousands are grouped.
it('formats minutes', () => {
  expect([formatPracticeMinutes(0), formatPracticeMinutes(1200), formatPracticeMinutes(null)]).toEqual([
    '0분',
    '1,200분',
    '미입력',
  ])
})

it('copies an earlier note, and saves the next one once even if the request gets no response', async () => {
  await server.signIn()
  const { router } = await mountApp(LessonNoteForm, {}, `${PATH}/new?member=12&from=${first().key}`)
  await says(`${first().date} 기록을 불러왔습니다.`)
  expect(field('오늘 배운 내용').value).toBe(first().content)
  const before = notes().length
  server.world.faults.push({ route: 'POST /lesson-notes/notes/', lost: true })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  // Changing a text between the attempts shows that the second request updates the note stored by
  // the first: one row is added, and it holds the new goal.
  await fill('다음 목표', '왼발 더 높이')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('LessonNoteDetail'))
  expect(notes()).toHaveLength(before + 1)
  expect(notes().at(-1)).toMatchObject({ member: 12, next_goal: '왼발 더 높이' })
})

it('creates a separate note for another member after a request without a response', async () => {
  await server.signIn()
  const { router } = await mountApp(LessonNoteForm, {}, `${PATH}/new?member=12`)
  await settled()
  const before = notes().length
  await fill('오늘 배운 내용', '태극 1장')
  // The server stores this note although its response is lost, as the rows at the end show.
  server.world.faults.push({ route: 'POST /lesson-notes/notes/', lost: true })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  const member = document.querySelector<HTMLInputElement>('[aria-label$="회원 선택"]')!
  member.click()
  // Until the list of options has appeared, `find` returns nothing and the click throws, which
  // makes `waitFor` try again.
  await vi.waitFor(() =>
    [...document.querySelectorAll<HTMLElement>('[role=option]')]
      .find(({ textContent }) => textContent.trim().startsWith('정도윤'))!
      .click(),
  )
  await press('회원 변경')
  await settled()
  // The error belonged to the previous member's note and must not stay with the new one.
  expect(document.querySelector('form [role=alert]')).toBeNull()
  await fill('오늘 배운 내용', '태극 2장')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('LessonNoteDetail'))
  // The form was opened with member 12 in the address; the page after saving must name the member
  // actually chosen.
  expect(router.currentRoute.value.query.member).toBe('15')
  expect(notes().slice(before)).toMatchObject([
    { member: 12, content: '태극 1장' },
    { member: 15, content: '태극 2장' },
  ])
})

it('copies an earlier note after asking, and links chosen works', async () => {
  await server.signIn()
  const { router } = await mountApp(LessonNoteForm, {}, `${PATH}/new?member=12`)
  await settled()
  await press('이전 기록 불러오기')
  await press(first().topic)
  await says('이전 기록을 불러올까요?')
  await press('불러오기')
  await vi.waitFor(() => expect(field('오늘 배운 내용').value).toBe(first().content))
  await press('연습 기록·작품 연결')
  // The work has to belong to the same member as the note.
  const work = server.world.rows(portfolioWorks, 'A1').rows.find(({ member }) => member === 12)!
  await press('작품 연결')
  await press(work.title)
  await vi.waitFor(() => expect(buttons(`${work.title} 연결 해제`)).toHaveLength(1))
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('LessonNoteDetail'))
  // Copying takes over texts only, so the work chosen here is the only link.
  expect(notes().at(-1)).toMatchObject({ content: first().content, work_ids: [work.key] })
})

// The address names no member, while the date is filled in by the form, so just the member and the
// content are missing.
it('shows errors at incomplete fields, and sends nothing', async () => {
  await server.signIn()
  await mountApp(LessonNoteForm, {}, `${PATH}/new`)
  await settled()
  const before = notes().length
  await press('저장')
  await says('회원을 선택해 주세요.')
  await says('오늘 배운 내용을 입력해 주세요.')
  expect(notes()).toHaveLength(before)
})

it('prevents overwriting a colleague’s note, and continues with the latest version', async () => {
  await server.signIn()
  await mountApp(LessonNoteForm, {}, `${PATH}/${first().key}/edit`)
  await settled()
  // The form has already loaded, so it now holds an older revision than the table.
  server.world.rows(lessonNotes, 'A1').change(first().id, { feedback: '다음 주에 심사' })
  await fill('수업 주제', '새 주제')
  await press('저장')
  await vi.waitFor(() => expect(button('저장').disabled).toBe(true))
  expect(first().topic).not.toBe('새 주제')
  await press('최신 내용으로 다시 작성')
  await press('최신 내용 불러오기')
  await vi.waitFor(() => expect(field('선생님 의견').value).toBe('다음 주에 심사'))
  // Loading the latest version replaced the typed topic, so it is entered again.
  await fill('수업 주제', '새 주제')
  await press('저장')
  await vi.waitFor(() => expect(first()).toMatchObject({ topic: '새 주제', feedback: '다음 주에 심사' }))
  // Both links outlast the edit, though one of the note's works can't be seen by the user.
  expect(first().work_ids).toHaveLength(2)
})

it('lists a member’s notes with the practice time, and deletes one after asking', async () => {
  await server.signIn()
  await mountApp(LessonNoteList, {}, `${PATH}?member=12`)
  await says('정하린의 기록')
  await says('조회된 연습')
  const { router } = await mountApp(LessonNoteDetail, {}, `${PATH}/${first().key}`)
  await says('지금 확인할 수 없는 작품 1개의 연결은 유지됩니다.')
  const before = notes().length
  await press('수업 기록 더보기')
  // The first press chooses the menu entry, the second one confirms.
  await press('삭제')
  await press('삭제')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(`${PATH}?member=12`))
  expect(notes()).toHaveLength(before - 1)
  expect(buttons('다음 기록 등록')).toHaveLength(0)
  // Going back must not lead to the page of the deleted note.
  router.back()
  await settled()
  expect(router.currentRoute.value.name).not.toBe('LessonNoteDetail')
})

it('stops showing a note that a colleague has deleted', async () => {
  await server.signIn()
  await mountApp(LessonNoteDetail, {}, `${PATH}/${first().key}`)
  await says('오늘 배운 내용')
  // The open page keeps the older revision, so the deletion below is refused. Cancelling then
  // shows the colleague's text.
  server.world.rows(lessonNotes, 'A1').change(first().id, { feedback: '다음 주에 심사' })
  await press('수업 기록 더보기')
  await press('삭제')
  await press('삭제')
  await says('다른 곳에서 수업 기록이 변경되었습니다.')
  await press('취소')
  await says('다음 주에 심사')
  // Now the note is gone altogether, so deleting it fails differently, and the page must drop its
  // menu.
  server.world.rows(lessonNotes, 'A1').remove(first().id)
  await press('수업 기록 더보기')
  await press('삭제')
  await press('삭제')
  await says('찾을 수 없습니다. 그사이 삭제되었을 수 있으니')
  await press('취소')
  await vi.waitFor(() => expect(buttons('수업 기록 더보기')).toHaveLength(0))
  await says('수업 기록을 찾을 수 없습니다.')
})
