import { expect, test } from 'vitest'
import { lessons } from '../../../local-server/tables/lessons'
import { toolUsage } from '../../../local-server/tables/tools'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import LessonBoard from './list/LessonBoard.vue'

const server = useLocalServer()
const lesson = () => server.world.rows(lessons, 'A1').get(1)
const card = () => document.querySelector('article[aria-label=유아부]')!
const dialog = () => document.querySelector('[role=dialog]')!

async function open(username = 'owner') {
  const { activeRole: role } = await server.signIn(username)
  await mountApp(LessonBoard, { role }, '/center/A1/lesson')
  await settled()
  await press('수업 기능 설정', card())
  await says('수업 운영')
  await settled()
}
const tool = (title: string) =>
  [...dialog().querySelectorAll<HTMLButtonElement>('[role=checkbox]')].find((box) =>
    box.closest('label, [data-slot=root]')?.textContent.trim().startsWith(title),
  )!
const toggle = (name: string) => press(name, dialog())
async function save() {
  await press('저장', dialog())
  await settled()
}

test('selecting a tool that the centre has switched off switches it on and shows its button on the card', async () => {
  const usage = server.world.rows(toolUsage, 'A1').rows.find((row) => row.tool === 'portfolios')!
  usage.enabled = false
  await open()
  tool('작품').click()
  await says('선택한 미사용 기능은 기관에서도 사용을 시작합니다.')
  await save()
  expect(buttons('작품', card())).toHaveLength(1)
  expect(usage.enabled).toBe(true)
  expect(lesson().operations.reservation.revision).toBe(1)
})

test("a colleague's selection is kept, and nothing is sent if the latest one can't be loaded", async () => {
  await open()
  tool('과제').click()
  lesson().tools.push('grade-management')
  server.world.faults = [{ route: 'GET /tools/lesson-tools/', status: 503 }]
  await save()
  await says('최신 학습 기능을 확인하지 못해 저장하지 않았습니다.')
  expect(lesson().tools).toContain('assignments')
  await save()
  expect(lesson().tools).toEqual(['grade-management', 'lesson-notes'])
})

test('a change that got no response can be undone on the server', async () => {
  await open()
  const tools = [...lesson().tools]
  await toggle('수업 예약')
  tool('과제').click()
  server.world.faults = [{ route: 'PATCH /tools/lesson-tools/', lost: true, times: 1 }]
  await save()
  expect(lesson().operations.reservation.enabled).toBe(true)
  expect(lesson().tools).not.toContain('assignments')

  await toggle('수업 예약')
  tool('과제').click()
  await save()
  expect(lesson().operations.reservation.enabled).toBe(false)
  expect(lesson().tools).toEqual(tools)
})

test('settings changed by a colleague block saving, and the input is kept until they are loaded', async () => {
  await open()
  await toggle('수업 예약')
  tool('과제').click()
  Object.assign(lesson().operations.reservation, { cancel_hours: 48, revision: 5 })
  await save()
  await says('다른 곳에서 수업 운영 설정이 변경되었습니다.')
  expect(button('저장', dialog()).disabled).toBe(true)
  expect(lesson().tools).toContain('assignments')
  await press('다시 불러오기', dialog())
  await settled()
  await save()
  expect(lesson().operations.reservation).toMatchObject({ enabled: true, cancel_hours: 48, revision: 6 })
  expect(lesson().tools).toEqual(['lesson-notes'])
  await settled()
  expect(buttons('예약 관리', card())).toHaveLength(1)
})

test("staff who manage lessons but aren't administrators can change the operation settings only", async () => {
  await open('staff')
  await says('학습 기능은 기관 관리자가 설정할 수 있습니다.')
  expect(tool('과제').disabled).toBe(true)
  await toggle('보강')
  await save()
  expect(lesson().operations.makeup.enabled).toBe(true)
})

test('closing with changes asks first', async () => {
  await open()
  tool('과제').click()
  await press('취소', dialog())
  await says('저장하지 않고 나갈까요?')
  await press('계속 작성')
  expect(tool('과제').getAttribute('aria-checked')).toBe('false')
})
