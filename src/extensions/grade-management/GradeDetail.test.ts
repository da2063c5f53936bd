import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { gradeEntries, gradeExams } from '../../../local-server/tables/grades'
import { members } from '../../../local-server/tables/members'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import { gradeManagementApi as api } from './api'
import GradeDetail from './GradeDetail.vue'
import { earnedGrade } from './scoreEntry'

const server = useLocalServer()
beforeAll(fetchPanels)
afterEach(() => vi.restoreAllMocks())

const SAVE = 'PATCH /grade-management/exams/{id}/entries/'
const open = async (exam = 1, query = '') => {
  await server.signIn()
  const opened = await mountApp(GradeDetail, {}, `/center/A1/extensions/grade-management/${exam}${query}`)
  await says('대상')
  await settled()
  return opened
}
const named = (label: string) => document.querySelector<HTMLInputElement>(`[aria-label="${label}"]`)!
const choose = async (label: string, value: string) => {
  const list = named(label)
  list.value = value
  list.dispatchEvent(new Event('change', { bubbles: true }))
  await settled()
}
const key = async (name: string, more: KeyboardEventInit = {}) => {
  const target = document.activeElement!
  target.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true, ...more }))
  await settled()
  return document.activeElement?.getAttribute('aria-label')
}
const rowsOf = (exam: number) => server.world.rows(gradeEntries, 'A1').rows.filter((row) => row.exam === exam)
const [MATHS, KOREAN] = ['2', '3']

it('enters a column with Enter, marks a member absent by keyboard, and saves everything in one request', async () => {
  await open()
  const save = vi.spyOn(api, 'saveEntries')
  named('황소율 수학 점수').focus()
  await fill(named('황소율 수학 점수'), '88')
  expect(await key('Enter', { isComposing: true })).toBe('황소율 수학 점수')
  expect(await key('Enter')).toBe('한하은 수학 점수')
  await fill(named('한하은 수학 점수'), '91')
  expect(await key('Enter')).toBe('임지우 수학 점수')
  expect(await key('F2')).toBe('임지우 수학 응시 상태')
  await choose('임지우 수학 응시 상태', 'absent')
  await says('결시로 바꾸면 이 과목에 입력한 점수와 등급을 지웁니다.')
  await press('취소')
  expect(named('임지우 수학 응시 상태').value).toBe('scored')
  await choose('임지우 수학 응시 상태', 'absent')
  await press('지우고 변경')
  await says('3명 변경 · 아직 저장하지 않았습니다.')

  server.world.faults.push({ route: SAVE, lost: true })
  await press('저장 (3명)')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await press('저장 (3명)')
  await says('변경 내용을 저장했습니다.')
  await says('저장 완료')
  expect(save.mock.calls[1]).toEqual(save.mock.calls[0])
  const [first, second, third] = rowsOf(1)
  expect([first, second].map((row) => [row!.revision, row!.answers[MATHS]!.score])).toEqual([
    [2, '88'],
    [2, '91'],
  ])
  expect(third!.answers[MATHS]).toMatchObject({ status: 'absent', score: null, reason: '' })
})

it('shows the title and the actions of an exam whose source is null', async () => {
  const exam = server.world.rows(gradeExams, 'A1').get(1)
  exam.source_id = null
  await open()
  await says(exam.title)
  expect(buttons('시험 더보기')).toHaveLength(1)
})

it('saves later or reverted input after a request without a response', async () => {
  await open()
  const before = named('한하은 수학 점수').value
  await fill(named('황소율 수학 점수'), '88')
  await fill(named('한하은 수학 점수'), '99')
  server.world.faults.push({ route: SAVE, lost: true })
  await press('저장 (2명)')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill(named('황소율 수학 점수'), '89')
  await fill(named('한하은 수학 점수'), before)
  await press('저장 (1명)')
  await says('변경 내용을 저장했습니다.')
  const [first, second] = rowsOf(1).map(({ answers }) => answers[MATHS]!.score ?? '')
  expect([first, second]).toEqual(['89', before])
})

it('corrects a published score together with one whose save got no response', async () => {
  await open()
  await fill(named('황소율 수학 점수'), '88')
  server.world.faults.push({ route: SAVE, lost: true })
  await press('저장 (1명)')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill(named('황소율 수학 점수'), '89')
  await fill(named('알렉산드라 마리아 김 로드리게스 수학 점수'), '40')
  await press('저장 (2명)')
  await says('정정 사유')
  await fill(named('처리 사유'), '재채점')
  await press('저장', document.querySelector('[role=dialog]')!)
  await says('변경 내용을 저장했습니다.')
  const scores = rowsOf(1).map(({ answers }) => answers[MATHS]!.score)
  expect([scores[0], scores[4]]).toEqual(['89', '40'])
})

it('distinguishes members with the same name in the score table', async () => {
  await server.signIn()
  const people = server.world.rows(members, 'A1').rows
  const [first, second] = rowsOf(1).map(({ member_id }) => people.find(({ id }) => id === member_id)!)
  second!.name = first!.name
  await open()
  for (const { name, member_id } of [first!, second!])
    expect(named(`${name}(${member_id}) 수학 점수`)).not.toBeNull()
})

it('counts a reverted score as unchanged', async () => {
  await open()
  const score = named('황소율 영어 점수')
  const before = score.value
  await fill(score, '99')
  await says('1명 변경')
  await fill(score, before)
  await says('입력한 내용을 확인하고 저장해 주세요.')
})

it('shows both values after a colleague has saved, and overwrites nothing unseen', async () => {
  await open()
  await fill(named('황소율 수학 점수'), '88')
  await fill(named('한하은 수학 점수'), '91')
  const [first, second] = rowsOf(1)
  first!.answers = { ...first!.answers, [MATHS]: { ...first!.answers[MATHS]!, score: '55' } }
  second!.answers = { ...second!.answers, [KOREAN]: { ...second!.answers[KOREAN]!, status: 'exempt' } }
  first!.revision++
  second!.revision++
  await press('저장 (2명)')
  await says('다른 화면에서 성적이나 시험 정보가 변경되었습니다. 현재 입력은 유지했습니다.')
  await press('최신 내용 확인')
  await says('황소율 · 수학: 내 입력 88 / 100점 / 최신 55 / 100점')
  await press('내 입력 유지')
  await says('최신 정보를 반영하고 내 입력을 유지했습니다.')
  await press('저장 (2명)')
  await says('변경 내용을 저장했습니다.')
  const [mine, both] = rowsOf(1).map(({ answers }) => answers)
  expect(mine![MATHS]!.score).toBe('88')
  expect([both![MATHS]!.score, both![KOREAN]!.status]).toEqual(['91', 'exempt'])
})

it('asks for a reason before it saves a corrected published score', async () => {
  await open()
  const save = vi.spyOn(api, 'saveEntries')
  const published = '알렉산드라 마리아 김 로드리게스 수학 점수'
  await fill(named(published), '40')
  await fill(named('황소율 수학 점수'), '88')
  await press('저장 (2명)')
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeTruthy())
  expect(save).not.toHaveBeenCalled()
  expect(named(published).value).toBe('40')
  await says('정정 사유')
  await fill(named('처리 사유'), '재채점')
  await press('취소')
  await says('저장하지 않고 나갈까요?')
  await press('계속 작성')
  expect(named('처리 사유').value).toBe('재채점')
  await press('저장')
  await says('저장 완료')
})

it('shows a conflict when confirming edited scores is refused after a colleague’s change', async () => {
  await open()
  await fill(named('황소율 수학 점수'), '88')
  named('황소율 성적 선택').click()
  await settled()
  const [first] = rowsOf(1)
  first!.answers = { ...first!.answers, [MATHS]: { ...first!.answers[MATHS]!, score: '55' } }
  first!.revision++
  await press('일괄 처리')
  await press('성적 확정')
  await press('선택한 성적 확정')
  await says('다른 곳에서 성적이나 시험 정보가 변경되었습니다.')
  await press('취소')
  await press('최신 내용 확인')
  await says('황소율 · 수학: 내 입력 88 / 100점 / 최신 55 / 100점')
  await press('최신 내용으로 교체')
  await says('최신 성적을 불러왔습니다.')
  expect(named('황소율 수학 점수').value).toBe('55')
})

it('shows grades by the current bands, saves them with the next save, and asks nothing when the user only reads', async () => {
  await server.signIn()
  const ENGLISH = '1'
  const exam = server.world.rows(gradeExams, 'A1').get(1)
  const [first] = rowsOf(1)
  first!.answers = { ...first!.answers, [ENGLISH]: { ...first!.answers[ENGLISH]!, score: '65', grade: 'C' } }
  const others = rowsOf(1).map(({ answers }) => answers[ENGLISH]!.grade)
  exam.subjects = exam.subjects.map((one) =>
    one.id === ENGLISH
      ? { ...one, bands: one.bands.map((band) => (band.grade === 'B' ? { ...band, min: '65' } : band)) }
      : one,
  )
  await open()
  await says('등급 기준이 바뀌어')
  expect(named('황소율 영어 점수').closest('td')!.textContent).toContain('등급 B')
  // Nothing was typed, so the other tab opens without a warning about unsaved scores.
  await press('시험 정보')
  await says('담당자')
  await press('성적 입력')
  await settled()

  named('황소율 성적 선택').click()
  await settled()
  await press('일괄 처리')
  await press('성적 확정')
  await says('황소율 영어 C → B')
  await press('선택한 성적 확정')
  await says('변경 내용을 저장했습니다.')
  const now = rowsOf(1).map(({ answers }) => answers[ENGLISH]!.grade)
  expect(now).toEqual(['B', ...others.slice(1)])
  expect(rowsOf(1)[0]!.state).toBe('confirmed')
})

/** Hides 황소율, who has a score in each subject. */
async function showOnlyMissing() {
  await press('필터')
  await says('미입력만 보기')
  document.querySelector<HTMLElement>('[role=checkbox]')!.click()
  await vi.waitFor(() => expect(named('황소율 수학 점수')).toBeNull())
  await settled()
}

it.each([
  ['a page shows it', [0, -1], ''],
  ['only another page is concerned', [-1], '?bands=changed'],
  ['a filter hides the only member concerned', [0], '?bands=changed'],
])('saves new grades for the whole exam, with typed scores, when %s', async (name, places, query) => {
  await server.signIn()
  const ENGLISH = '1'
  const { bands } = server.world
    .rows(gradeExams, 'A1')
    .get(1)
    .subjects.find(({ id }) => id === ENGLISH)!
  const all = rowsOf(1)
  expect(all.length).toBeGreaterThan(20)
  const concerned = places.map((at) => all.at(at)!)
  for (const row of all) {
    const [score, grade] = concerned.includes(row) ? ['100', 'C'] : ['0', earnedGrade(bands, '0')]
    row.answers = { ...row.answers, [ENGLISH]: { ...row.answers[ENGLISH]!, status: 'scored', score, grade } }
  }
  await open(1, query)
  if (name.includes('filter')) await showOnlyMissing()
  await says('저장하면 시험 전체에 반영합니다.')
  await fill(named('한하은 수학 점수'), '91')
  await press('저장')
  await says('변경 내용을 저장했습니다.')
  const now = concerned.map(({ answers }) => answers[ENGLISH]!.grade)
  expect(now).toEqual(concerned.map(() => bands[0]!.grade))
  expect(all[1]!.answers[MATHS]!.score).toBe('91')
  expect(document.body.textContent).not.toContain('저장하면 시험 전체에 반영합니다.')
})

it('hides the note about changed bands once all grades match them', async () => {
  await open(1, '?bands=changed')
  expect(document.body.textContent).not.toContain('등급 기준이 바뀌어')
})

it('shows no note about changed bands in a filtered list after the only page was saved', async () => {
  await server.signIn()
  for (const { id } of rowsOf(1).slice(5)) server.world.rows(gradeEntries, 'A1').remove(id)
  Object.assign(rowsOf(1)[0]!.answers['1']!, { status: 'scored', score: '100', grade: 'C' })
  await open(1, '?bands=changed')
  await press('저장 (1명)')
  await says('변경 내용을 저장했습니다.')
  await showOnlyMissing()
  expect(document.body.textContent).not.toContain('등급 기준이 바뀌어')
})

it('confirms only members with scores when a whole page is chosen, and names the others', async () => {
  await open()
  named('현재 페이지 전체 선택').click()
  await settled()
  const before = rowsOf(1).map(({ state }) => state)
  await press('일괄 처리')
  await press('성적 확정')
  await says('성적 미입력 15명')
  await says('이미 확정 4명')
  expect(button('선택한 성적 확정').disabled).toBe(true)
  await press('취소')
  await fill(named('한하은 국어 점수') ?? named('한하은 수학 점수'), '91')
  await choose('한하은 국어 등급', 'A')
  await press('일괄 처리')
  await press('성적 확정')
  await press('선택한 성적 확정')
  await says('변경 내용을 저장했습니다.')
  const after = rowsOf(1).map(({ state }) => state)
  expect(after.filter((state, at) => state !== before[at])).toEqual(['confirmed'])
})

it('removes the scores of a removed subject once, and keeps them hidden while the exam is on screen', async () => {
  const { answers } = await server.signIn().then(() => rowsOf(1)[0]!)
  answers['77'] = { ...answers[MATHS]!, score: '64', grade: '' }
  await open()
  await says('황소율 · 64')
  await fill(named('한하은 수학 점수'), '91')
  expect(button('저장 (1명)').disabled).toBe(true)
  await press('삭제된 과목 입력만 제외')
  await press('저장 (1명)')
  await says('변경 내용을 저장했습니다.')
  await fill(named('한하은 수학 점수'), '92')
  expect(button('저장 (1명)').disabled).toBe(false)
})

/** Simulates a phone. Returns a function that turns it, upright or not. */
function onPhone() {
  const real = window.matchMedia.bind(window)
  const narrow = Object.assign(new EventTarget(), { matches: true })
  vi.spyOn(window, 'matchMedia').mockImplementation((media) =>
    media.includes('max-width') ? (narrow as unknown as MediaQueryList) : real(media),
  )
  return async (isUpright: boolean) => {
    narrow.matches = isUpright
    narrow.dispatchEvent(new Event('change'))
    await settled()
  }
}

it('shows on a phone why a member can’t be saved yet', async () => {
  const { answers } = await server.signIn().then(() => rowsOf(1)[0]!)
  answers['77'] = { ...answers[MATHS]!, score: '64', grade: '' }
  onPhone()
  await open()
  await fill(named('황소율 수학 점수'), '91')
  await press('저장하고 다음')
  await says('삭제된 과목 입력을 먼저 제외해 주세요.')
  await press('삭제된 과목 입력만 제외')
  expect(document.querySelector('[role=alert]')).toBeNull()
  await press('저장하고 다음')
  await says('변경 내용을 저장했습니다.')
})

it('moves to the next member on a phone, even if the saved one leaves the list', async () => {
  onPhone()
  await open()
  const list = () => document.querySelector('select')!
  const names = () => [...list().options].map(({ text }) => text.split(/\s·/)[0])
  const shown = () => list().selectedOptions[0]!.text.split(/\s·/)[0]
  await press('필터')
  await says('미입력만 보기')
  document.querySelector<HTMLElement>('[role=checkbox]')!.click()
  await settled()
  const [first, second, third] = names()
  expect(shown()).toBe(first)
  for (const subject of ['영어', '수학']) await fill(named(`${first} ${subject} 점수`), '70')
  await choose(`${first} 국어 등급`, 'A')
  await press('저장하고 다음')
  await vi.waitFor(() => expect(shown()).toBe(second))
  expect(names()).not.toContain(first)
  await press('저장하고 다음')
  expect(shown()).toBe(third)
})

it('shows the same member after a phone was turned', async () => {
  const turn = onPhone()
  await open()
  const shown = () => document.querySelector('select')!.selectedOptions[0]!.text.split(/\s·/)[0]
  await press('저장하고 다음')
  expect(shown()).toBe('한하은')
  await turn(false)
  await turn(true)
  expect(shown()).toBe('한하은')
})

it('allows notes, but no scores, when the scores come from another extension', async () => {
  await open(3)
  await press('성적 입력')
  expect(named('황소율 영어 점수').disabled).toBe(true)
  expect(buttons('회원 추가')).toHaveLength(0)
  await press('개인 의견·메모')
  await says('보호자에게 공개하지 않습니다.')
  await fill('내부 메모', '보충 수업')
  await press('입력표에 적용')
  await says('1명 변경')
})

it('filters by confirmed scores after the user agrees to discard typed ones', async () => {
  await open()
  const names = () => [...document.querySelectorAll('tbody th b')].map(({ textContent }) => textContent)
  const narrow = async () => {
    const list = await vi.waitFor(() => field('진행 상태'))
    list.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    const choice = await vi.waitFor(() => button('확정'))
    choice.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    await settled()
  }
  await fill(named('황소율 수학 점수'), '88')
  await press('필터')
  await narrow()
  await press('계속 작성')
  expect(names()).toHaveLength(20)
  await narrow()
  await press('나가기')
  const confirmed = rowsOf(1).filter(({ state }) => state === 'confirmed')
  await vi.waitFor(() => expect(names()).toHaveLength(confirmed.length))
})

it('applies a filter that was chosen during a save', async () => {
  await open()
  await press('필터')
  await says('미입력만 보기')
  await fill(named('황소율 수학 점수'), '88')
  const saving = server.hold(SAVE)
  await press('저장 (1명)')
  const onlyMissing = () => document.querySelector<HTMLElement>('[role=checkbox]')!
  onlyMissing().click()
  await settled()
  saving.release()
  await settled()
  await vi.waitFor(() => expect(onlyMissing().getAttribute('aria-checked')).toBe('true'))
  expect(rowsOf(1)[0]!.answers[MATHS]!.score).toBe('88')
})

it('loads the exam with the next page, so that a colleague’s new subject causes no conflict', async () => {
  await open()
  const exam = server.world.rows(gradeExams, 'A1').get(1)
  exam.subjects = [...exam.subjects, { ...exam.subjects[1]!, id: '4', name: '과학' }]
  for (const row of rowsOf(1)) row.answers['4'] = { ...row.answers[MATHS]!, status: 'scored', score: '64' }
  exam.revision++
  await press('다음')
  await says('2 / 5')
  await settled()
  expect(document.body.textContent).not.toContain('삭제된 과목')
  const science = document.querySelector<HTMLInputElement>('[aria-label$="과학 점수"]')!
  await fill(science, '70')
  await press('저장 (1명)')
  await says('변경 내용을 저장했습니다.')
})

it('keeps the list when the user decides to continue typing', async () => {
  await open()
  await fill(named('황소율 수학 점수'), '88')
  await press('다음')
  await press('계속 작성')
  expect(named('황소율 수학 점수').value).toBe('88')
  await press('다음')
  await press('나가기')
  await says('2 / 5')
  await press('이전')
  await settled()
  expect(named('황소율 수학 점수').value).not.toBe('88')
})
