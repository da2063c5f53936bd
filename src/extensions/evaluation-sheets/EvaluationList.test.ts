import { beforeAll, expect, it, vi } from 'vitest'
import { evaluationSettings, templates } from '../../../local-server/tables/evaluations'
import { fetchPanels } from '@/components/common/panelOnDemand'
import BaseTable from '@/components/common/table/BaseTable.vue'
import type { Table } from '@/composables/table/useTable'
import { rowCells } from '@/utils/tableCells'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../tests/page'
import EvaluationList from './EvaluationList.vue'

const server = useLocalServer()
beforeAll(fetchPanels)
const open = async (account = 'owner') => {
  await server.signIn(account)
  const opened = await mountApp(EvaluationList, {}, '/center/A1/extensions/evaluation-sheets')
  await says('성장 평가')
  return opened
}
const stored = () => server.world.rows(templates, 'A1').rows

it('shows no total before the list has loaded', async () => {
  const list = server.hold('GET /evaluation-sheets/evaluations/')
  await server.signIn()
  await mountApp(EvaluationList, {}, '/center/A1/extensions/evaluation-sheets')
  await list.asked
  await settled()
  await says('불러오는 중…')
  expect(document.querySelector('[data-list-header]')!.textContent).not.toContain('총')
  list.release()
  await says('총')
})

it('edits a template, and creates a copy only when it is saved', async () => {
  await open()
  await press('양식 관리')
  await press('월간 성장 평가')
  await says('버전 1 · 수정 내용은 새로 등록하는 평가부터 적용합니다.')
  await press('복사')
  await says('양식 등록')
  expect(stored()).toHaveLength(3)
  server.world.faults.push({ route: 'POST /evaluation-sheets/templates/', lost: true })
  await press('저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await press('저장')
  await says('양식을 저장했습니다.')
  await settled()
  expect(stored().map(({ schema }) => schema.name)).toContain('월간 성장 평가 (복사)')
  expect(stored()).toHaveLength(4)
})

it.each([
  ['양식 등록', 'POST /evaluation-sheets/templates/', 4],
  ['월간 성장 평가', 'PATCH /evaluation-sheets/templates/{id}/', 3],
])('%s: saves one template, including text typed after a lost response', async (begin, route, count) => {
  await open()
  await press('양식 관리')
  await press(begin)
  await fill('양식 이름', '첫 양식')
  server.world.faults.push({ route, lost: true })
  await press('저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill('양식 이름', '고친 양식')
  await press('저장')
  await says('양식을 저장했습니다.')
  const names = stored().map(({ schema }) => schema.name)
  expect(names).toHaveLength(count)
  expect(names).toContain('고친 양식')
  expect(names).not.toContain('첫 양식')
})

it("exports the date of a template's last change as the list shows it", async () => {
  stored().forEach((template) => (template.updated_at = '2026-03-04T23:30:00Z'))
  const { wrapper } = await open()
  await press('양식 관리')
  await says('2026. 3. 5.')
  const { rows, columns } = (wrapper.getComponent(BaseTable).props() as { list: Table }).list
  expect(rowCells(rows.value[0], columns.value)).toContainEqual(new Date('2026-03-05'))
})

it('keeps phrases typed after a lost response', async () => {
  await open()
  await press('평가표 설정')
  await fill('자주 쓰는 문구', '잘했어요\n'.repeat(31))
  await press('저장')
  await says('문구는 30개까지 등록할 수 있습니다.')
  await fill('자주 쓰는 문구', '잘했어요')
  server.world.faults.push({ route: 'PATCH /evaluation-sheets/settings/', lost: true })
  await press('저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill('자주 쓰는 문구', '잘했어요\n멋져요')
  await press('저장')
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  expect(server.world.rows(evaluationSettings, 'A1').get(1).snippets).toEqual(['잘했어요', '멋져요'])
})

it('keeps typed phrases and templates together with what colleagues have added', async () => {
  await open()
  const settings = server.world.rows(evaluationSettings, 'A1')
  const before = settings.get(1).snippets
  await press('평가표 설정')
  await fill('자주 쓰는 문구', [...before, '멋져요'].join('\n'))
  settings.change(1, { snippets: [...before, '잘했어요'] })
  await press('저장')
  await press('최신 정보 확인하고 내 입력 유지')
  await press('저장')
  await vi.waitFor(() => expect(settings.get(1).revision).toBe(3))
  expect(settings.get(1).snippets.toSorted()).toEqual([...before, '멋져요', '잘했어요'].toSorted())

  await press('양식 관리')
  await press('월간 성장 평가')
  await says('버전 1 ·')
  const { schema } = stored()[0]!
  const items = schema.items.map((item, at) => (at ? item : { ...item, description: '동료의 기준' }))
  server.world.rows(templates, 'A1').change(1, { schema: { ...schema, name: '동료의 양식', items } })
  await fill('양식 이름', '내 양식')
  await press('저장')
  await press('최신 정보 확인하고 내 입력 유지')
  await says('다른 사람도 바꾼 항목: 양식 이름.')
  await press('저장')
  await vi.waitFor(() => expect(stored()[0]!.schema.name).toBe('내 양식'))
  expect(stored()[0]!.schema.items[0]!.description).toBe('동료의 기준')
})

it('shows the latest template after a colleague has saved it first', async () => {
  await open()
  await press('양식 관리')
  await press('월간 성장 평가')
  await says('버전 1 ·')
  server.world.rows(templates, 'A1').change(1, { schema: { ...stored()[0]!.schema, name: '동료의 양식' } })
  await fill('양식 이름', '내 양식')
  await press('저장')
  await says('다른 곳에서 정보가 변경되었습니다.')
  await press('취소')
  await press('나가기')
  await press('동료의 양식')
  await says('버전 2 ·')
})

it('archives a template after a confirmation, and offers only active templates for evaluations', async () => {
  const { router } = await open()
  await press('양식 관리')
  await press('월간 성장 평가')
  await press('보관')
  await says('양식을 보관할까요? 기존 평가 내역은 유지됩니다.')
  await press('보관')
  await vi.waitFor(() => expect(stored()[0]!.archived).toBe(true))
  await settled()
  expect(buttons('월간 성장 평가')).toEqual([])
  await press('승급 준비 점검')
  await press('이 양식으로 평가')
  await vi.waitFor(() => expect(router.currentRoute.value.query.template).toBe('2'))
})

it('offers only what the user has the right to do', async () => {
  await open('teacher')
  expect(buttons('평가표 설정')).toEqual([])
  expect(button('평가 등록')).toBeTruthy()
})
