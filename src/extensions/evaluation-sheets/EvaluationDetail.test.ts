import { beforeAll, expect, it, vi } from 'vitest'
import { entries, evaluations } from '../../../local-server/tables/evaluations'
import { members } from '../../../local-server/tables/members'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, fill, press, says } from '../../../tests/page'
import EvaluationDetail from './EvaluationDetail.vue'

const ENTRY = 'GET /evaluation-sheets/evaluations/{id}/entries/{entry}/'
const server = useLocalServer()
beforeAll(fetchPanels)
const open = async (id = 1, query = '') => {
  await server.signIn()
  const opened = await mountApp(EvaluationDetail, {}, `/center/A1/extensions/evaluation-sheets/${id}${query}`)
  await says('완료하고 다음')
  await settled()
  return opened
}
const name = () => document.querySelector('form')!.parentElement!.querySelector('h2')!.textContent.trim()
const type = async (label: string, text: string) => {
  const input = document.querySelector<HTMLInputElement>(`[aria-label="${label}"]`)!
  input.value = text
  input.dispatchEvent(new Event('input', { bubbles: true }))
  await settled()
}
const rows = () => server.world.rows(entries, 'A1').rows.filter(({ evaluation }) => evaluation === 1)

it('shows missing answers, saves, and opens the next member', async () => {
  await open()
  const first = name()
  await press('완료하고 다음')
  await says('필수 항목을 평가해 주세요: 기본 동작, 품새, 수업 태도')
  await type('기본 동작 점수', '8')
  await type('품새 점수', '15')
  await says('작성 중 합계 23 / 30점 · 환산 76.67점')
  server.world.faults.push({
    route: 'PATCH /evaluation-sheets/evaluations/{id}/entries/{entry}/',
    lost: true,
  })
  await press('임시 저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await press('임시 저장')
  await says('임시 저장했습니다.')
  expect(rows()[0]).toMatchObject({ state: 'draft', revision: 2 })
  await press('평가 제외')
  await says('제외하면 항목별 평가와 의견이 지워집니다.')
  await type('평가 사유', '결석')
  await press('제외 저장')
  await vi.waitFor(() => expect(name()).not.toBe(first))
  expect(rows()[0]).toMatchObject({ state: 'skipped', answers: {} })
})

it('says that an exclusion deletes answers only if there are some', async () => {
  await open()
  await press('평가 제외')
  await says('평가에서 제외하는 이유를 입력해 주세요.')
  expect(document.body.textContent).not.toContain('지워집니다')
  await type('기본 동작 점수', '8')
  await says('제외하면 항목별 평가와 의견이 지워집니다.')
})

it('says before a member is excluded that families may keep reading the published result', async () => {
  const { member_id } = rows().find(({ published_at }) => published_at)!
  await open(1, `?member=${member_id}`)
  await press('평가 제외')
  await says('이미 공개한 결과는 계속 보일 수 있으니')
})

it('stays with the current member if the user types again before the next one has loaded', async () => {
  await open()
  const first = name()
  await press('평가 제외')
  await type('평가 사유', '결석')
  const list = server.hold('GET /evaluation-sheets/evaluations/{id}/entries/')
  await press('제외 저장')
  await says('평가에서 제외했습니다.')
  await type('기본 동작 점수', '9')
  list.release()
  await settled()
  expect(name()).toBe(first)
  expect(document.querySelector<HTMLInputElement>('[aria-label="기본 동작 점수"]')!.value).toBe('9')
})

it('distinguishes members with the same name among the results', async () => {
  const [one, other] = rows().map(({ member_id }) => server.world.rows(members, 'A1').get(member_id))
  other!.name = one!.name
  await open()
  await press('결과')
  for (const { name, member_id } of [one!, other!])
    await vi.waitFor(() => expect(button(`${name}(${member_id})`).closest('tr')).toBeTruthy())
})

it('publishes exactly the selected results, and requires a new selection after one has changed', async () => {
  await open()
  await press('결과')
  await press('완료 회원 모두 선택')
  const completed = rows().filter(({ state }) => state === 'completed')
  await says(`${completed.length}명 선택`)
  await press('일괄 처리')
  await press('결과 공개')
  await says('내부 메모는 공개하지 않습니다.')
  await vi.waitFor(() => expect(button(`${completed.length}명 공개`).disabled).toBe(false))
  completed[1]!.revision++
  await press(`${completed.length}명 공개`)
  await says('선택한 뒤 변경된 평가가 있습니다.')
  await press('취소')
  await says('0명 선택')
  await press('완료 회원 모두 선택')
  await says(`${completed.length}명 선택`)
  await press('일괄 처리')
  await press('결과 공개')
  await vi.waitFor(() => expect(button(`${completed.length}명 공개`).disabled).toBe(false))
  await press(`${completed.length}명 공개`)
  await says(`${completed.length}명의 결과를 공개했습니다.`)
  // The button that opened the dialog disappears with the selection.
  await vi.waitFor(() => expect(document.activeElement).toBe(button('필터')))
})

it('preselects the parts that families already have, and names those affected by a different choice', async () => {
  await open()
  const [first] = rows().filter(({ state }) => state === 'completed')
  await press('결과')
  const publish = async () => {
    document.querySelector<HTMLElement>('[aria-label$="결과 선택"]:not(:disabled)')!.click()
    await settled()
    await press('일괄 처리')
    await press('결과 공개')
    await vi.waitFor(() => expect(button('1명 공개').disabled).toBe(false))
  }
  Object.assign(first!, { summary: '많이 늘었습니다.' })
  await publish()
  await press('종합 의견·잘한 점·다음 목표')
  await press('1명 공개')
  await says('1명의 결과를 공개했습니다.')
  expect(first!.published!.summary).toBe('')

  await publish()
  await says('지난번에 공개하지 않아 이번에도 공개하지 않습니다')
  await press('항목별 결과')
  await says('지금 공개된 내용이 사라집니다')
  await press('항목별 결과')
  await press('1명 공개')
  await says('보낼 수 있습니다. 공개하지 않은 내용: 종합 의견·잘한 점·다음 목표')
  expect(first!.published).toMatchObject({ summary: '' })
  expect(Object.keys(first!.published!.answers).length).toBeGreaterThan(0)
})

it("preselects no part, and lists the omitted ones, if the published results can't be loaded", async () => {
  await open()
  await press('결과')
  const shared = rows().find(({ published }) => published)!
  const name = server.world.rows(members, 'A1').get(shared.member_id).name
  document.querySelector<HTMLElement>(`[aria-label="${name} 결과 선택"]`)!.click()
  await settled()
  const preview = async () => {}
  server.world.faults.push({ route: ENTRY, pass: preview }, { route: ENTRY, status: 500 })
  await press('일괄 처리')
  await press('결과 공개')
  await says('지난번에 공개했는지 확인하지 못했습니다.')
  expect(button('1명 공개').disabled).toBe(true)
  await press('항목별 결과')
  await press('1명 공개')
  await says('공개하지 않은 내용: 항목별 의견, 종합 의견·잘한 점·다음 목표')
})

it('uses the results loaded so far if the entries of a large class load slowly', async () => {
  const patience = new AbortController()
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(patience.signal)
  await open(2)
  const completed = server.world
    .rows(entries, 'A1')
    .rows.filter(({ evaluation, state }) => evaluation === 2 && state === 'completed')
  const copy = completed.find(({ published }) => published)!.published!
  for (const row of completed)
    Object.assign(row, { published_at: '2026-07-01T09:00:00Z', published: { ...copy, answers: {} } })
  await press('결과')
  await press('완료 회원 모두 선택')
  await says(`${completed.length}명 선택`)
  await press('일괄 처리')
  const preview = server.hold(ENTRY)
  const silent = server.hold(ENTRY)
  await press('결과 공개')
  preview.release()
  await settled()
  patience.abort()
  await says(`이미 공개한 회원 ${completed.length}명 중 19명의 공개 내용을 확인했습니다.`)
  silent.release()
  await vi.waitFor(() => expect(button(`${completed.length}명 공개`).disabled).toBe(false))
  await press(`${completed.length}명 공개`)
  await says('공개하지 않은 내용: 항목별 결과, 항목별 의견')
  for (const { published } of completed)
    expect(published).toMatchObject({ answers: {}, summary: copy.summary })
})

it('opens the member in the address', async () => {
  await open(2, '?member=12')
  expect(name()).toBe('정하린')
})

it("keeps all text typed after a lost response, and does not mistake it for a colleague's", async () => {
  await open()
  const route = 'PATCH /evaluation-sheets/evaluations/{id}/entries/{entry}/'
  await type('기본 동작 점수', '7')
  server.world.faults.push({ route, lost: true })
  await press('임시 저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await type('기본 동작 점수', '8')
  await press('임시 저장')
  await says('임시 저장했습니다.')
  expect(Object.values(rows()[0]!.answers)[0]!.value).toBe('8')

  rows()[0]!.revision++
  await type('기본 동작 점수', '9')
  await press('임시 저장')
  await says('현재 입력은 유지됩니다.')
  expect(document.querySelector<HTMLInputElement>('[aria-label="기본 동작 점수"]')!.value).toBe('9')
  expect(Object.values(rows()[0]!.answers)[0]!.value).toBe('8')
})

it('edits the title and evaluator after a lost response without a conflict with its own change', async () => {
  await open()
  const sheet = () => server.world.rows(evaluations, 'A1').get(1)
  await press('관리')
  await press('기본 정보 수정')
  server.world.faults.push({ route: 'PATCH /evaluation-sheets/evaluations/{id}/', lost: true })
  await type('수정 평가명', '가을 심가')
  await press('저장')
  await says('다시 눌러도 한 번만 처리됩니다.')
  await type('수정 평가명', '가을 심사')
  await press('저장')
  await says('변경 내용을 저장했습니다.')
  expect(sheet().title).toBe('가을 심사')

  rows()[0]!.state = 'draft'
  await press('담당자 변경')
  await press('저장')
  await says('담당자를 바꾸는 이유를 입력해 주세요.')
  const route = 'PATCH /evaluation-sheets/evaluations/{id}/entries/{entry}/'
  server.world.faults.push({ route, lost: true })
  await fill('담당자 변경 사유', '휴가')
  await press('저장')
  await says('다시 눌러도 한 번만 처리됩니다.')
  await fill('담당자 변경 사유', '휴직')
  await press('저장')
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  expect(rows()[0]!.revision).toBe(3)
})

it('continues after a second save that came while the next member was loading', async () => {
  const { router } = await open()
  const first = name()
  await press('평가 제외')
  await type('평가 사유', '결석')
  const list = server.hold('GET /evaluation-sheets/evaluations/{id}/entries/')
  await press('제외 저장')
  await says('평가에서 제외했습니다.')
  const save = server.hold('PATCH /evaluation-sheets/evaluations/{id}/entries/{entry}/')
  await press('임시 저장')
  list.release()
  await settled()
  expect(name()).toBe(first)
  save.release()
  await says('임시 저장했습니다.')
  await router.push('/center/A1/extensions/evaluation-sheets')
  expect(router.currentRoute.value.name).toBe('EvaluationSheets')
})

it("shows an error if the members can't be loaded, and opens the first one after a retry", async () => {
  const route = 'GET /evaluation-sheets/evaluations/{id}/entries/'
  await server.signIn()
  server.world.faults.push({ route, status: 500 })
  await mountApp(EvaluationDetail, {}, '/center/A1/extensions/evaluation-sheets/1')
  await says('다시 시도')
  expect(document.body.textContent).not.toContain('조건에 맞는')
  await press('다시 시도')
  await says('완료하고 다음')
})
