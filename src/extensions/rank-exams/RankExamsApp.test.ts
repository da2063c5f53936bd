import { beforeAll, expect, it, vi } from 'vitest'
import { employees } from '../../../local-server/tables/employees'
import { members } from '../../../local-server/tables/members'
import { rankEntries, rankExams, rankExamSettings, rubrics } from '../../../local-server/tables/rankExams'
import { tags } from '../../../local-server/tables/tags'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, choose, field, fill, press, says } from '../../../tests/page'
import { rankExamsApi } from './api'
import RankExamsApp from './RankExamsApp.vue'

const server = useLocalServer()
beforeAll(fetchPanels)

const ROOT = '/extensions/rank-exams'
async function open(place = '', account = 'owner', center = 'A1') {
  await server.signIn(account, center)
  const opened = await mountApp(RankExamsApp, {}, `/center/${center}${ROOT}${place}`)
  await settled()
  return opened
}
const examNamed = (title: string) =>
  server.world.rows(rankExams, 'A1').rows.filter((exam) => exam.title === title)
const entriesOf = (exam: number) =>
  server.world.rows(rankEntries, 'A1').rows.filter((row) => row.exam === exam)
/** Selects the first members in the picker. */
async function tickCandidates(count: number) {
  const boxes = () => document.querySelectorAll<HTMLElement>('[role=dialog] [role=checkbox]')
  await vi.waitFor(() => expect(boxes().length).toBeGreaterThan(5))
  for (let at = 0; at < count; at++) {
    boxes()[at]!.click()
    await says(`선택 ${at + 1}명`)
  }
}
const memberOf = (id: number) => server.world.rows(members, 'A1').get(id)

it('creates one rubric from a sample, even if it is renamed after a request without a response', async () => {
  await open('', 'owner', 'B2')
  await says('먼저 평가표를 준비해 주세요.')
  expect(button('심사 등록').disabled).toBe(true)
  await press('평가표 준비')
  await press('점수제 기본 심사 예시 사용')
  await says('평가표 등록')
  server.world.faults.push({ route: 'POST /rank-exams/rubrics/', lost: true })
  await press('저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill('평가표 이름', '우리 평가표')
  await press('저장')
  await vi.waitFor(() => expect(button('심사 등록').disabled).toBe(false))
  expect(server.world.rows(rubrics, 'B2').rows.map(({ name }) => name)).toEqual(['우리 평가표'])
})

it('offers examiners no management actions', async () => {
  await open('', 'teacher')
  expect(buttons(/^(평가표|심사 등록|승급심사 설정)$/)).toEqual([])
  await says('담당 심사')
})

it('shows examiners only their own candidates, even if they don’t get the centre’s tags', async () => {
  await server.signIn('teacher')
  const { tags: _tags, ...body } = await rankExamsApi.settings('A1')
  server.world.faults.push({ route: 'GET /rank-exams/settings/', status: 200, body })
  await open('/1', 'teacher')
  const own = entriesOf(1).filter(({ evaluator_id }) => evaluator_id === 1)
  await says(`/ ${own.length}명`)
  expect(buttons('1. 대상자')).toEqual([])
})

it('creates an exam once, even if the request gets no response or its page doesn’t open', async () => {
  const { router } = await open()
  await press('심사 등록')
  await fill('심사명', '봄 심사')
  server.world.faults.push({ route: 'POST /rank-exams/exams/', lost: true })
  await press('등록')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill('심사명', '이른 봄 심사')
  server.world.faults.push({ route: 'PATCH /rank-exams/exams/{id}/', lost: true })
  await press('등록')
  await vi.waitFor(() => expect(server.world.faults).toHaveLength(0))
  await settled()
  await fill('심사명', '봄 승급심사')
  const refuse = router.beforeEach(() => false)
  await press('등록')
  await says('심사는 등록되었습니다. 다시 눌러 등록한 심사로 이동해 주세요.')
  refuse()
  await press('등록한 심사로 이동')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('RankExamDetail'))
  const [last, ...earlier] = ['봄 승급심사', '이른 봄 심사', '봄 심사'].map((name) => examNamed(name).length)
  expect([last, earlier]).toEqual([1, [0, 0]])
})

it('keeps the grade tracks of two administrators who edit at the same time', async () => {
  await open()
  await press('승급심사 설정')
  await says('기존 태그로 급수 순서를 정하세요')
  await fill('급수 체계 이름', '브라질리언 주짓수')
  const stored = () => server.world.rows(rankExamSettings, 'A1').get(1)
  stored().tracks[0]!.name = '태권도 (품새)'
  stored().revision++
  await press('저장')
  await press('최신 정보 확인하고 내 입력 유지')
  await press('저장')
  await says('설정을 저장했습니다.')
  expect(stored().tracks.map(({ name }) => name)).toEqual(['태권도 (품새)', '브라질리언 주짓수'])
})

it('doesn’t mistake its own save for a colleague’s after a request without a response', async () => {
  await open()
  await press('승급심사 설정')
  await press('추가 설정')
  const SAVE = 'PATCH /rank-exams/settings/'
  const stored = () => server.world.rows(rankExamSettings, 'A1').get(1)
  const phrases = stored().snippets
  await fill('자주 쓰는 지도 문구', [...phrases, '기합을 크게'].join('\n'))
  server.world.faults.push({ route: SAVE, lost: true }, { route: SAVE, status: 409 })
  await press('저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill('자주 쓰는 지도 문구', phrases.join('\n'))
  await press('저장')
  const ask = await vi.waitFor(() => button('최신 정보 확인하고 내 입력 유지'))
  stored().snippets = [...stored().snippets, '시선은 멀리']
  stored().revision++
  ask.click()
  await settled()
  await press('저장')
  await says('설정을 저장했습니다.')
  expect(stored().snippets).toEqual([...phrases, '시선은 멀리'])
})

it('keeps a passing score that a colleague has corrected, and asks before replacing their name of an item', async () => {
  await open()
  await press('평가표')
  const [rubric] = server.world.rows(rubrics, 'A1').rows
  await press('수정', await vi.waitFor(() => button(rubric!.name).closest('tr')!))
  const [item] = rubric!.items
  await fill('1번 항목 이름', '기본 동작 (새)')
  server.world
    .rows(rubrics, 'A1')
    .change(rubric!.id, { threshold: 80, items: [{ ...item!, name: '품새' }, ...rubric!.items.slice(1)] })
  await press('저장')
  await says('그사이 다른 곳에서 변경된 항목이 있습니다:')
  expect(rubric!.items[0]!.name).toBe('품새')
  await press('저장')
  await vi.waitFor(() => expect(rubric!.items[0]!.name).toBe('기본 동작 (새)'))
  expect(rubric!.threshold).toBe(80)
})

it('shows what is missing in a grade track or rubric', async () => {
  await server.signIn()
  const belts = server.world.rows(tags.member, 'A1')
  belts.remove(belts.rows.find(({ name }) => name === '초록띠')!.id)
  await open()
  await press('승급심사 설정')
  await press('저장')
  await says('급수 태그를 선택해 주세요.')
  const [, , green] = document.querySelectorAll('[aria-label="태권도"] li')
  expect(button('3단계 급수 태그', green).textContent).toContain('급수 태그 선택')
  await press('급수 단계 제거', green)
  await fill('급수 체계 이름', '')
  await press('저장')
  await says('급수 체계마다 이름과 급수 단계를 넣어 주세요.')
  await fill('급수 체계 이름', '주짓수')
  await press('1단계 급수 태그')
  await press('블루 벨트', await vi.waitFor(() => document.querySelector('[role=listbox]') ?? expect.fail()))
  await press('저장')
  await says('주짓수: 같은 급수 태그를 두 번 넣을 수 없습니다.')
  await press('취소')
  await press('나가기')
  await settled()

  await press('평가표')
  await press('평가표 등록')
  await fill('평가표 이름', '새 평가표')
  await press('항목 제거')
  await press('저장')
  await says('평가 항목을 하나 이상 넣어 주세요.')
})

it('prints no certificates if nobody has passed', async () => {
  vi.spyOn(window, 'open').mockReturnValue(null)
  for (const entry of entriesOf(4)) entry.result = 'fail'
  await open('/4')
  await press('심사 더보기')
  await press('합격증')
  await says('합격을 확정한 대상자가 없습니다.')
})

it('shows renamed tags even if no other setting was changed', async () => {
  await open()
  await press('승급심사 설정')
  server.world.rows(tags.member, 'A1').rows.find(({ name }) => name === '흰띠')!.name = '하양띠'
  await press(/태그 관리$/)
  await fill('태그 이름', '은띠')
  await press('추가')
  await says('은띠')
  await press('닫기')
  await press('취소')
  await settled()
  await press('승급심사 설정')
  await says('하양띠')
})

it('saves later edits of an exam after a request without a response', async () => {
  await open('/3')
  await press('심사 더보기')
  await press('심사 정보 수정')
  await fill('심사명', '봄 심사')
  server.world.faults.push({ route: 'PATCH /rank-exams/exams/{id}/', lost: true })
  await press('저장')
  await says('처리 결과를 확인하지 못했습니다.')
  await fill('장소', '별관')
  await press('저장')
  await vi.waitFor(() => expect(examNamed('봄 심사')).toMatchObject([{ id: 3, location: '별관' }]))
})

it('removes an error message when the exam is loaded again', async () => {
  await open('/1')
  server.world.faults.push({
    route: 'POST /rank-exams/exams/{id}/export/',
    status: 400,
    body: { detail: '명단이 깁니다.' },
  })
  await press('심사 더보기')
  await press('결과 CSV')
  await says('명단이 깁니다.')
  await press('새로고침')
  await settled()
  expect(document.body.textContent).not.toContain('명단이 깁니다.')
})

it('adds candidates, except those whom a colleague has added meanwhile', async () => {
  await open('/3')
  await press('대상자 추가')
  await says('출석 참고')
  await tickCandidates(3)
  const sheets = server.world.rows(rubrics, 'A1')
  const kept = sheets.rows.splice(0)
  await press('3명 추가')
  await says('평가표를 선택해 주세요.')
  sheets.rows.push(...kept)
  const [other] = entriesOf(2)
  const exam = server.world.rows(rankExams, 'A1').get(3)
  server.world.rows(rankEntries, 'A1').add({ ...other!, exam: 3 })
  exam.revision++
  await press('3명 추가')
  await says('이미 추가된 대상자는 선택에서 뺐습니다.')
  await press('2명 추가')
  await says('대상자 3명')
  expect(entriesOf(3).map(({ member_id }) => member_id)).toEqual([1, 2, 3])
  // By default the target is the next higher grade, with that grade's own rubric.
  expect(entriesOf(3)[1]).toMatchObject({
    grade: { from_name: '초록띠', to_name: '파란띠' },
    rubric: { name: '태권도 기본 심사' },
    evaluator_id: 900,
  })
})

it('adds candidates with the rubric chosen for all if that of their grade was deleted', async () => {
  await server.signIn()
  server.world.rows(rubrics, 'A1').remove(1)
  await open('/3')
  await press('대상자 추가')
  await tickCandidates(1)
  await press('1명 추가')
  await says('대상자 1명')
  expect(entriesOf(3)[0]!.rubric.name).toBe('주짓수 기술 확인')
})

it('sets the current grade only for members without one, unless the others are included', async () => {
  await server.signIn()
  const [without, graded, namesake] = [1, 2, 3].map(memberOf)
  without!.tags = []
  namesake!.name = graded!.name
  const before = [graded!, namesake!].map(({ tags: held }) => [...held])
  await open('/3')
  await press('대상자 추가')
  await tickCandidates(3)
  // The selected members are now on another page.
  await fill(document.querySelector<HTMLInputElement>('[placeholder="이름 또는 번호 검색"]')!, '황소율')
  await press(/현재 급수 일괄 지정$/)
  await press('현재 급수 지정')
  await press('흰띠', await vi.waitFor(() => document.querySelector('[role=listbox]') ?? expect.fail()))
  await press('급수 지정')
  await says('선택한 1명의 태권도 급수를 ‘흰띠’로 변경합니다.')
  await says(`${graded!.name}(${graded!.member_id})`)
  await press('변경 적용')
  await vi.waitFor(() => expect(without!.tags).toHaveLength(1))
  expect([graded!, namesake!].map(({ tags: held }) => held)).toEqual(before)

  await press('급수 지정')
  await says('3명은 제외합니다.')
  expect(button('변경 적용').disabled).toBe(true)
  await press('3명도 함께 처리')
  await press('변경 적용')
  await vi.waitFor(() => expect(new Set([1, 2, 3].map((id) => memberOf(id).tags.at(-1)))).toHaveLength(1))
})

it('keeps a grade that a colleague has set since the members were listed', async () => {
  await server.signIn()
  const [first, second] = [1, 2].map(memberOf)
  const [white, yellow] = server.world
    .rows(rankExamSettings, 'A1')
    .get(1)
    .tracks[0]!.levels.map(({ tag_id }) => tag_id!)
  first!.tags = second!.tags = []
  await open('/3')
  await press('대상자 추가')
  await tickCandidates(2)
  await press(/현재 급수 일괄 지정$/)
  await press('현재 급수 지정')
  await press('흰띠', await vi.waitFor(() => document.querySelector('[role=listbox]') ?? expect.fail()))
  await press('급수 지정')
  second!.tags = [yellow!]
  await press('변경 적용')
  await says(`현재 노란띠 1명: ${second!.name}`)
  await press('변경 적용')
  await vi.waitFor(() => expect([first!.tags, second!.tags]).toEqual([[white], [yellow]]))
})

it('replaces the grade of a single selected member without asking again', async () => {
  await server.signIn()
  const belts = server.world
    .rows(rankExamSettings, 'A1')
    .get(1)
    .tracks[0]!.levels.map(({ tag_id }) => tag_id)
  memberOf(1).tags = [belts[1]!, belts[2]!]
  await open('/3')
  await press('대상자 추가')
  await tickCandidates(1)
  await press(/현재 급수 일괄 지정$/)
  await press('현재 급수 지정')
  await press('흰띠', await vi.waitFor(() => document.querySelector('[role=listbox]') ?? expect.fail()))
  await press('급수 지정')
  // Nobody can be left out, so saving doesn't wait for the member's latest grade.
  const reading = server.hold('GET /member/{id}/')
  await press('변경 적용')
  await vi.waitFor(() => expect(memberOf(1).tags).toEqual([belts[0]]))
  reading.release()
})

it('warns before scoring about candidates without a target grade, and names a former employee as examiner', async () => {
  await server.signIn()
  const teacher = server.world.rows(employees, 'A1').change(1, { status: '퇴사' })
  const [entry] = entriesOf(2)
  const DELETED = 999
  Object.assign(entry!, { evaluator_id: 1, grade: { ...entry!.grade, to_tag_id: DELETED, to_name: '' } })
  const { name } = entry!.member_snapshot
  await open('/2')
  await press('수정', await vi.waitFor(() => document.querySelector('tbody tr')!))
  await vi.waitFor(() => expect(field('담당 심사위원').value).toBe(teacher.name))
  expect(field('목표 급수').textContent).toBe('목표 급수 선택')
  await press('취소')
  await press('채점 시작')
  const aimless = entriesOf(2).filter(({ grade }) => [null, DELETED].includes(grade.to_tag_id))
  await says(`목표 급수가 없어 합격해도 급수가 바뀌지 않는 ${aimless.length}명: ${name}`)
})

it('distinguishes candidates with the same name when results are finalized', async () => {
  await server.signIn()
  const [first, second] = entriesOf(1).filter(({ submitted_at }) => submitted_at)
  second!.member_snapshot = { ...second!.member_snapshot, name: first!.member_snapshot.name }
  await open('/1')
  await press('결과 확인')
  await press('결과 확정 · 10명')
  await says('자동 판정: 합격')
  const { name, member_id } = second!.member_snapshot
  expect(document.querySelector(`[aria-label="${name}(${member_id}) 최종 결과"]`)).not.toBeNull()
})

it('shows how many pass for a grade whose tag was deleted, marks them, and keeps their current grade', async () => {
  await server.signIn()
  const [passed] = entriesOf(1).filter(({ grade }) => grade.to_tag_id !== null)
  const { to_tag_id, to_name } = passed!.grade
  for (const { grade, submitted_at } of entriesOf(1))
    if (submitted_at) Object.assign(grade, { to_tag_id, to_name })
  server.world.rows(tags.member, 'A1').remove(to_tag_id)
  await open('/1')
  await press('결과 확인')
  const before = [...memberOf(passed!.member_id).tags]
  await press('결과 확정 · 10명')
  await says('새 급수의 태그가 삭제되어 급수를 자동으로 바꿀 수 없습니다.')
  const passing = document.body.textContent.split('새 급수의 태그가 삭제되었습니다.').length - 1
  expect(passing).toBeGreaterThan(3)
  await says(`${to_name} ${passing}명: ${passed!.member_snapshot.name}`)
  await says(`외 ${passing - 3}명`)
  await press('결과 확정·승급 반영')
  await says('확정 10명 · 공개 0명')
  expect(memberOf(passed!.member_id).tags).toEqual(before)
})

it('gives the new grade to candidates who pass, shows it to the family, and corrects it without changing a later grade', async () => {
  await open('/1')
  await press('결과 확인')
  await press('결과 확정 · 10명')
  await says('자동 판정: 합격')
  const [select] = document.querySelectorAll<HTMLSelectElement>('[aria-label$="최종 결과"]')
  select!.value = 'hold'
  select!.dispatchEvent(new Event('change', { bubbles: true }))
  await press('결과 확정·승급 반영')
  await says('결과 조정 사유를 입력해 주세요.')
  await fill(
    document.querySelector<HTMLInputElement>('[aria-label$="결과 조정 사유"]')!,
    '다음 달에 다시 봅니다.',
  )
  await press('결과 확정·승급 반영')
  await says('확정 10명 · 공개 0명')
  await says('점 · 판정 조정')
  const [held, passed] = entriesOf(1)
  expect([held!.result, passed!.result]).toEqual(['hold', 'pass'])
  expect(memberOf(held!.member_id).tags).toContain(held!.from_tag_id)
  expect(memberOf(passed!.member_id).tags).toContain(passed!.grade.to_tag_id)

  await press('결과 공개 · 10명')
  await press('합격 여부')
  await press('선택 10명에게 결과 공개')
  await says('확정 10명 · 공개 10명')
  expect(entriesOf(1)[1]!.published).toMatchObject({ result: null, praise: passed!.praise })

  // The member has passed another exam since then.
  const tags = memberOf(passed!.member_id).tags as number[]
  const later = tags.map((tag) => (tag === passed!.grade.to_tag_id ? tag + 1 : tag))
  memberOf(passed!.member_id).tags = later
  await press(`${passed!.member_snapshot.name} 추가 작업`)
  await press('결과 정정')
  await fill('정정 사유', '점수를 잘못 옮겼습니다.')
  await fill(document.querySelector<HTMLInputElement>('[aria-label="품새 점수"]')!, '10')
  await press('정정 내용 확인')
  await press('정정 확정')
  await says('확정 10명 · 공개 9명')
  expect(entriesOf(1)[1]).toMatchObject({ result: 'fail', needs_publish: true })
  expect(memberOf(passed!.member_id).tags).toEqual(later)

  // The correction has hidden the result from the family. Publishing again must send only the parts that the user ticks.
  await press('결과 공개 · 1명')
  await says('이미 결과를 공개한 1명')
  expect(button('선택 1명에게 결과 공개').disabled).toBe(true)
  await press('지도 의견')
  await press('선택 1명에게 결과 공개')
  await says('확정 10명 · 공개 10명')
  expect(entriesOf(1)[1]!.published).toMatchObject({ result: null, rubric: null, praise: passed!.praise })
})

it('keeps a grade that a colleague has given since, unless the user confirms replacing it', async () => {
  await open('/1')
  await press('결과 확인')
  const passing = entriesOf(1).filter((entry) => entry.submitted_at && entry.grade.to_tag_id)
  const [first, second] = passing
  second!.member_snapshot = { ...second!.member_snapshot, name: first!.member_snapshot.name }
  const [mine, other] = [first!, second!].map((entry) => memberOf(entry.member_id))
  mine!.tags = [12]
  other!.tags = [12]
  // The colleague has also finalized one result.
  Object.assign(passing.at(-1)!, { finalized_at: '2026-01-01T00:00:00Z', result: 'pass', revision: 99 })
  await press('결과 확정 · 10명')
  await says('선택한 7명 결과 확정')
  await says('심사 준비 후 급수가 바뀐 2명은 제외합니다.')
  await press('결과 확정·승급 반영')
  await says('확정 8명 · 공개 0명')
  expect([mine!.tags, other!.tags]).toEqual([[12], [12]])
  // The seven candidates whose result has just been finalized stay selected for the next step.
  await vi.waitFor(() => button('결과 공개 · 7명'))

  await press('심사 더보기')
  await press('새로고침')
  await press('결과 확인')
  // Eight results can be published although the two others aren't final yet.
  await press('결과 공개 · 8명')
  await press('선택 8명에게 결과 공개')
  await press(/^선택 해제/)
  await press('결과 확정 · 2명')
  await says('심사 준비 후 급수가 바뀐 2명은 제외합니다.')
  expect(button('결과 확정·승급 반영').disabled).toBe(true)
  const { name, member_id } = second!.member_snapshot
  await press(`${name}(${member_id})`)
  await says('선택한 1명 결과 확정')
  await press('모두 선택')
  await says('선택한 2명 결과 확정')
  await press(`${name}(${first!.member_snapshot.member_id})`)
  await press('결과 확정·승급 반영')
  await says('확정 9명 · 공개 8명')
  expect([mine!.tags, other!.tags]).toEqual([[12], [second!.grade.to_tag_id]])
})

it('stays on the results when a colleague has finalized some of them first', async () => {
  await open('/1')
  await press('결과 확인')
  await press('결과 확정 · 10명')
  await says('선택한 10명 결과 확정')
  const [first] = entriesOf(1).filter(({ submitted_at }) => submitted_at)
  Object.assign(first!, { finalized_at: '2026-01-01T00:00:00Z', result: 'pass', revision: 99 })
  await press('결과 확정·승급 반영')
  await says('최신 내용을 확인해 주세요.')
  await press('취소')
  await press('결과 확정 · 9명')
  await press('결과 확정·승급 반영')
  await says('확정 10명 · 공개 0명')
})

it('keeps adjusted results and their reasons when an examiner corrects scores before they are finalized', async () => {
  await open('/1')
  await press('결과 확인')
  await press('결과 확정 · 10명')
  await says('자동 판정: 합격')
  const [corrected, held, gone, failed] = entriesOf(1).filter(({ submitted_at }) => submitted_at)
  const adjust = async (name: string, result: string, reason: string) => {
    await choose(document.querySelector(`[aria-label="${name} 최종 결과"]`)!, result)
    await fill(`${name} 결과 조정 사유`, reason)
  }
  await adjust(held!.member_snapshot.name, '판정 보류로 조정', '다음 달에 다시 봅니다.')
  await adjust(failed!.member_snapshot.name, '불합격으로 조정', '규정을 어겼습니다.')
  const passing = failed!.scores
  for (const entry of [corrected!, failed!]) {
    const scores = Object.fromEntries(entry.rubric.items.map(({ id }) => [id, 1]))
    Object.assign(entry, { scores, revision: 98 })
  }
  held!.revision = 98
  Object.assign(gone!, { finalized_at: '2026-01-01T00:00:00Z', result: 'pass', revision: 98 })
  await press('결과 확정·승급 반영')
  await press('최신 정보 확인하고 내 입력 유지')
  await says('선택한 9명 결과 확정')
  await says(`다른 사람도 바꾼 항목: ${held!.member_snapshot.name}.`)
  const latest = ({ id }: { id: number }) => entriesOf(1).find((entry) => entry.id === id)!
  Object.assign(latest(failed!), { scores: passing, revision: 99 })
  await press('결과 확정·승급 반영')
  await press('최신 정보 확인하고 내 입력 유지')
  await says(`다른 사람도 바꾼 항목: ${failed!.member_snapshot.name}.`)
  await press('결과 확정·승급 반영')
  await says('확정 10명 · 공개 0명')
  expect([corrected!, held!, failed!].map((entry) => latest(entry).result)).toEqual(['fail', 'hold', 'fail'])
})

it('keeps an adjusted result when a score is corrected, until it is cancelled', async () => {
  await open('/4')
  const entry = entriesOf(4).find(({ result }) => result === 'fail')!
  entry.result = 'pass'
  memberOf(entry.member_id).tags = [entry.grade.to_tag_id!] as number[]
  await press('심사 더보기')
  await press('새로고침')
  await settled()
  const correct = async (change?: () => Promise<unknown>) => {
    await press(`${entry.member_snapshot.name} 추가 작업`)
    await press('결과 정정')
    await says('정정 사유')
    await fill('정정 사유', '점수를 잘못 옮겼습니다.')
    await change?.()
    await press('정정 내용 확인')
  }

  await correct(() => fill(document.querySelector<HTMLInputElement>('[aria-label="품새 점수"]')!, '11'))
  await says('현재 판정은 합격입니다. 자동 판정을 관리자가 조정한 결과이며, 정정해도 그대로 유지합니다.')
  await press('정정 확정')
  await says('정정했습니다. 판정: 합격')
  expect(entry.result).toBe('pass')

  await correct(async () => {
    const enter = () => new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })
    field('평가 진행').dispatchEvent(enter())
    ;(await vi.waitFor(() => button('판정 보류'))).dispatchEvent(enter())
    await settled()
  })
  await says('이번 정정으로 조정이 풀리고 다시 판정합니다.')
  await press('정정 확정')
  await says('정정했습니다. 판정: 합격 → 판정 보류')
  expect(memberOf(entry.member_id).tags).toEqual([entry.from_tag_id])
  await press('심사 더보기')
  await press('변경 이력')
  await says('판정: 합격 → 판정 보류')
})

it('clears the selection when reloading leads to another stage', async () => {
  await open('/1')
  await press('결과 확인')
  await press('결과 확정 · 10명')
  await says('자동 판정: 합격')
  await press('취소')
  await says('선택한 10명 중')
  await press('심사 더보기')
  await press('새로고침')
  await says('채점 완료 10 /')
  await press('심사 더보기')
  await says('전체 대상 출력')
})

it('repeats an exam for candidates who haven’t passed', async () => {
  const { router } = await open('/4')
  const failed = entriesOf(4).filter(({ result }) => ['fail', 'absent', 'hold'].includes(result))
  await press('심사 더보기')
  await press('복사·재심사 만들기')
  await press(`불합격·결시·판정 보류 ${failed.length}명만`)
  await press('새 심사 만들기')
  await vi.waitFor(() => expect(router.currentRoute.value.params.examId).not.toBe('4'))
  const copied = entriesOf(Number(router.currentRoute.value.params.examId))
  expect(copied.map(({ member_id }) => member_id)).toEqual(failed.map(({ member_id }) => member_id))
})

it('shows earlier notices before results are sent again', async () => {
  await open('/4')
  await press('심사 더보기')
  await press('보호자 결과 안내')
  await says('문자 · 접수·저장 완료 010-2345-6789')
})

it('copies an exam without keeping candidates’ current grades as their target', async () => {
  const { router } = await open('/4')
  await press('심사 더보기')
  await press('복사·재심사 만들기')
  await press('새 심사 만들기')
  await vi.waitFor(() => expect(router.currentRoute.value.params.examId).not.toBe('4'))
  const copied = entriesOf(Number(router.currentRoute.value.params.examId)).map(({ grade }) => grade)
  expect(copied).toHaveLength(entriesOf(4).length)
  expect(copied.filter(({ from_name, to_name }) => from_name && from_name === to_name)).toEqual([])
})
