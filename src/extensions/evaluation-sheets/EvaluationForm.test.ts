import { expect, it, vi } from 'vitest'
import { employees } from '../../../local-server/tables/employees'
import { entries, evaluations, templates } from '../../../local-server/tables/evaluations'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, choose, field, fill, press, says } from '../../../tests/page'
import EvaluationForm from './EvaluationForm.vue'

const server = useLocalServer()
const open = async (query: string) => {
  await server.signIn()
  server.world.rows(entries, 'A1')
  const opened = await mountApp(EvaluationForm, {}, `/center/A1/extensions/evaluation-sheets/new?${query}`)
  await says('평가명')
  await settled()
  return opened
}
/** Ticks the box that also saves the custom criteria as a template. */
const tickTemplate = () =>
  document.querySelectorAll<HTMLElement>('[role=checkbox]').forEach((box) => {
    if (document.querySelector(`label[for="${box.id}"]`)?.textContent.includes('양식으로 저장')) box.click()
  })
const entriesOf = (id: number) =>
  server.world.rows(entries, 'A1').rows.filter(({ evaluation }) => evaluation === id)
const made = () => server.world.rows(evaluations, 'A1').rows.filter(({ id }) => id > 26)

it('creates one evaluation for a member, even if the response is lost', async () => {
  const { router } = await open('member=12&template=2')
  await says('선택 회원·담당자 확인 (1명)')
  await press('등록')
  await says('평가명과 평가 기준일을 입력해 주세요.')
  await fill('평가명', '가을 평가')
  server.world.faults.push({ route: 'POST /evaluation-sheets/evaluations/', lost: true })
  await press('등록')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await press('등록')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('EvaluationDetail'))
  expect(made()).toMatchObject([{ title: '가을 평가', template_id: 2 }])
})

it('reports that a colleague has changed the template, and lets the user choose it again', async () => {
  await open('member=12&template=2')
  await fill('평가명', '가을 평가')
  server.world.rows(templates, 'A1').get(2).revision++
  await press('등록')
  await says('양식이 변경되었습니다. 다시 선택해 주세요.')
})

it('saves a new title after a lost response to the evaluation that was created, whose criteria stay locked', async () => {
  const { router } = await open('member=12')
  await fill('평가명', '가을 평가')
  server.world.faults.push({ route: 'POST /evaluation-sheets/evaluations/', lost: true })
  await press('등록')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  expect(button('이 양식으로 직접 구성').closest('[inert]')).not.toBeNull()
  await fill('평가명', '가을 성장 평가')
  await press('등록')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('EvaluationDetail'))
  expect(made()).toMatchObject([{ title: '가을 성장 평가' }])
})

it('saves a custom template once, even if it was edited after a lost response and creating the evaluation failed', async () => {
  await open('member=12')
  await fill('평가명', '우리 평가')
  await press('이 양식으로 직접 구성')
  await says('항목 추가 (5/30)')
  tickTemplate()
  server.world.faults.push({ route: 'POST /evaluation-sheets/templates/', lost: true })
  await press('등록')
  await says('다시 저장해 주세요.')
  await fill('양식 이름', '우리 양식')
  server.world.faults.push({ route: 'POST /evaluation-sheets/evaluations/', status: 500 })
  await press('등록')
  await says('다시 저장해 주세요.')
  await press('등록')
  await vi.waitFor(() => expect(made()).toHaveLength(1))
  expect(server.world.rows(templates, 'A1').rows).toHaveLength(4)
  expect(made()[0]).toMatchObject({ template_id: 4, template_name: '우리 양식' })
})

it('edits criteria further without a question after they were saved as a template, but the evaluation was refused', async () => {
  await open('member=12')
  await fill('평가명', '우리 평가')
  await press('이 양식으로 직접 구성')
  await fill('양식 이름', '우리 양식')
  tickTemplate()
  server.world.faults.push({ route: 'POST /evaluation-sheets/evaluations/', status: 400 })
  await press('등록')
  await press('이 양식으로 직접 구성')
  await vi.waitFor(() => expect(field('양식 이름').value).toBe('우리 양식'))
})

it('asks before a template replaces criteria that the user has written', async () => {
  await open('member=12&template=2')
  await press('이 양식으로 직접 구성')
  const template = field('양식 이름').value
  await fill('양식 이름', '우리 양식')
  await choose(field('양식 선택'), template)
  await press('이 양식으로 직접 구성')
  await says('작성한 내용을 이 양식으로 바꿀까요?')
  await press('취소')
  await choose(field('양식 선택'), '직접 구성')
  await vi.waitFor(() => expect(field('양식 이름').value).toBe('우리 양식'))
})

it('copies an earlier evaluation with its members and evaluators, except those who have left', async () => {
  await server.signIn()
  server.world.rows(employees, 'A1').change(1, { status: '퇴사' })
  entriesOf(2)[0]!.evaluator_id = 2
  await open('copy=2')
  await says('기준과 대상자를 가져왔습니다.')
  await says('선택 회원·담당자 확인 (60명)')
  expect(button('등록').disabled).toBe(false)
  await press('등록')
  await vi.waitFor(() => expect(made()).toHaveLength(1))
  expect(made()[0]!.title).toContain('(새 평가)')
  const evaluators = entriesOf(made()[0]!.id).map(({ evaluator_id }) => evaluator_id)
  expect(evaluators).toEqual([2, ...Array(59).fill(900)])
})

it('lists all employees only in the select that is in use', async () => {
  await open('copy=2')
  await says('선택 회원·담당자 확인 (60명)')
  const lists = [...document.querySelectorAll<HTMLSelectElement>('details select')]
  expect(lists).toHaveLength(60)
  expect(lists.flatMap(({ options }) => [...options]).length).toBeLessThanOrEqual(2 * lists.length)

  const third = lists[2]!
  third.focus()
  await vi.waitFor(() => expect([...third.options].map(({ text }) => text)).toContain('이직원'))
  third.value = '2'
  third.dispatchEvent(new Event('change'))
  lists[3]!.focus()
  await settled()
  expect(third.selectedOptions[0]?.text).toBe('이직원')
  await press('등록')
  await vi.waitFor(() => expect(made()).toHaveLength(1))
  expect(entriesOf(made()[0]!.id)[2]!.evaluator_id).toBe(2)
})
