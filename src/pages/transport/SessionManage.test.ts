import { expect, it, vi } from 'vitest'
import { members } from '../../../local-server/tables/members'
import { plans, runs } from '../../../local-server/tables/transport'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../tests/page'
import SessionManage from './SessionManage.vue'

const server = useLocalServer()
const kept = () => server.world.rows(runs, 'A1').rows
const ofVehicle = () => kept().filter(({ vehicle }) => vehicle === 2)
async function open(id = 2) {
  await server.signIn()
  await mountApp(SessionManage, {}, `/center/A1/transport/vehicles/${id}/sessions`)
  await settled()
}
/** Fills the parts of a time field. */
async function typeTime(hour: string, minute: string) {
  const parts = [...document.querySelectorAll<HTMLElement>('[role=dialog] [role=spinbutton]')]
  for (const [index, text] of [hour, minute].entries())
    for (const key of text) {
      parts[index]!.focus()
      parts[index]!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
      await settled()
    }
}

it('adds a run once, also without a response', async () => {
  await open()
  await says('총 1개')
  await press('탑승 추가')
  await says('기준 시각을 선택하세요.')
  expect(button('추가').disabled).toBe(true)
  await typeTime('08', '30')
  await says('08:30 ~ 08:30')
  server.world.faults.push({ route: 'POST /transport/sessions/', lost: true })
  await press('추가')
  await says('저장 결과를 확인하지 못했습니다. 회차 목록에서 반영 여부를 확인해 주세요.')
  await press('추가')
  await press('등록된 내용 보기')
  await says('총 2개')
  expect(ofVehicle().filter(({ name }) => name === '탑승 08:30')).toHaveLength(1)
})

it('changes and deletes a run, but not its pair', async () => {
  await open(1)
  await says('하차 있음')
  await press('수정', document.querySelectorAll('tbody tr')[2]!)
  await press('수정', document.querySelector('[role=dialog]')!)
  await says('수정 완료')
  await settled()
  await vi.waitFor(() =>
    expect(document.activeElement).toBe(buttons('수정', document.querySelectorAll('tbody tr')[2]!)[0]),
  )
  expect(kept().find(({ id }) => id === 2)).toMatchObject({ name: '탑승 16:00', kind: 'boarding' })

  await press('삭제', document.querySelectorAll('tbody tr')[2]!)
  await press('삭제')
  await says('삭제 완료')
  await vi.waitFor(() => expect(document.activeElement).toBe(button('탑승 추가')))
  await press('하차')
  await says('16:00')
  expect(kept().filter(({ start_time }) => start_time === '16:00:00')).toEqual([
    expect.objectContaining({ id: 3, kind: 'off' }),
  ])
})

it('keeps what a colleague has changed meanwhile, and asks before typed values are lost', async () => {
  await open(1)
  const dialog = () => document.querySelector('[role=dialog]')!
  await press('수정', document.querySelectorAll('tbody tr')[2]!)
  await fill('이후(분)', '25')
  Object.assign(
    kept().find(({ id }) => id === 2)!,
    { start_time: '16:10:00', window_before_min: 40 },
  )
  await press('취소', dialog())
  await press('계속 작성')
  await press('수정', dialog())
  await says('수정 완료')
  expect(kept().find(({ id }) => id === 2)).toMatchObject({
    name: '탑승 16:10',
    window_before_min: 40,
    window_after_min: 25,
  })
})

it('names the riders whose time no longer fits a run, and keeps those assigned to it by time only', async () => {
  await server.signIn()
  const riders = server.world.rows(plans, 'A1').rows.filter(({ vehicle }) => vehicle === 1)
  for (const plan of riders) Object.assign(plan, { session_id: 2, boarding_time: '16:00:00' })
  const [own, byTime] = riders
  Object.assign(own!, { session_id: 1, boarding_time: '14:20:00' })
  Object.assign(byTime!, { session_id: null, boarding_time: '14:05:00' })
  const nameOf = (plan: typeof own) => server.world.rows(members, 'A1').get(plan!.member_id).name
  await open(1)
  await press('수정', document.querySelectorAll('tbody tr')[1]!)
  expect(document.body.textContent).not.toContain('맞지 않는')
  await typeTime('15', '10')
  for (const plan of [own, byTime]) await says(nameOf(plan))
  await press('수정', document.querySelector('[role=dialog]')!)
  await says('수정 완료')
  expect(kept().find(({ id }) => id === 1)).toMatchObject({ name: '탑승 15:10' })
  expect(riders.map(({ session_id }) => session_id).slice(0, 3)).toEqual([1, 1, 2])
})

it('says which of the two could not be loaded, and loads both again', async () => {
  await server.signIn()
  server.world.faults.push({ route: 'GET /transport/vehicle/{id}/', status: 500 })
  await mountApp(SessionManage, {}, '/center/A1/transport/vehicles/2/sessions')
  await says('차량 정보를 불러오지 못했습니다.')
  expect(button('탑승 추가').disabled).toBe(true)
  await press('다시 시도')
  await says('2호차')
})
