import { beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { staffAccess } from '../../../local-server/tables/centers'
import { plans, rides, vehicles } from '../../../local-server/tables/transport'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, choose, press, says } from '../../../tests/page'
import { WEEKDAYS } from '@/utils/dates'
import PlanMultiFormModal from './PlanMultiFormModal.vue'

const server = useLocalServer()
/** Everybody is home: while riders are on the way, changing today's bus asks a question. */
beforeEach(() => {
  for (const ride of server.world.rows(rides, 'A1').rows) ride.off_time ??= ride.boarding_time
})
/** A member who rides on all seven days, and one who doesn't ride. */
const [RIDER, NOBODY] = [1, 2]
const SAVE = 'POST /transport/plan/save_member/'

const rows = () => server.world.rows(plans, 'A1').rows
const weekOf = (member: number) =>
  Object.fromEntries(rows().flatMap((plan) => (plan.member_id === member ? [[plan.day, plan]] : [])))
const named = (label: string) => document.querySelector<HTMLInputElement>(`[aria-label="${label}"]`)!
const shown = (label: string) => {
  const found = named(label) as HTMLInputElement | HTMLSelectElement
  return 'options' in found ? found.selectedOptions[0]!.text.trim() : found.value
}

async function open(
  props: InstanceType<typeof PlanMultiFormModal>['$props'],
  prepare = () => {},
  account = 'owner',
) {
  await server.signIn(account)
  prepare()
  const isOpen = ref(true)
  const events: string[] = []
  const Owner = defineComponent({
    render: () =>
      h(PlanMultiFormModal, {
        ...props,
        modelValue: isOpen.value,
        'onUpdate:modelValue': (value: boolean) => (isOpen.value = value),
        onDone: () => events.push('refresh'),
        'onAfter:leave': () => events.push('gone'),
      }),
  })
  await mountApp(Owner, {}, '/center/A1/transport/plans')
  await settled()
  return events
}
async function type(label: string, text: string) {
  named(label).value = text
  named(label).dispatchEvent(new Event('input', { bubbles: true }))
  await settled()
}
async function chooseMember(number: number) {
  named('회원 선택').click()
  await press(new RegExp(`${1000 + number}$`))
  await settled()
}

it('copies a Monday, and keeps the days that a colleague has changed meanwhile', async () => {
  const events = await open({ editMemberId: RIDER })
  await says('탑승자 수정')
  expect(shown('월요일 탑승 시간대')).toBe('탑승 14:20 (14:20)')
  await press('적용')
  await says('적용 요일 선택')
  await type('월요일 탑승 위치', '시청 앞')
  named('월요일 탑승 차량').focus()
  await choose(named('월요일 탑승 차량'), '2호차')
  expect(shown('월요일 탑승 시간대')).toBe('미지정')
  await choose(named('월요일 탑승 시간대'), '탑승 14:40 (14:40)')
  for (const day of ['화', '수']) await press(day)
  await press('적용')
  await says('복사 완료')

  Object.assign(weekOf(RIDER).목!, { get_on_place: '새 정문', session_id: 9 })
  rows().splice(rows().indexOf(weekOf(RIDER).일!), 1)
  await press('수정')
  await press('수정').catch(() => {})
  await says('수정 완료')
  await vi.waitFor(() => expect(events).toEqual(['refresh', 'gone']))
  const week = weekOf(RIDER)
  const copied = { vehicle: 2, session_id: 7, get_on_place: '시청 앞', boarding_time: '14:20' }
  for (const day of ['월', '화', '수']) expect(week[day]).toMatchObject(copied)
  expect(week.목).toMatchObject({ vehicle: 1, session_id: 9, get_on_place: '새 정문' })
  expect(Object.keys(week).join('')).toBe('월화수목금토')
})

it("asks before it overwrites a colleague's change, and keeps a run that no longer exists", async () => {
  await open({ editMemberId: RIDER }, () => {
    weekOf(RIDER).화!.session_id = 99
  })
  await type('월요일 탑승 위치', '시청 앞')
  await type('화요일 탑승 위치', '시청 앞')
  weekOf(RIDER).월!.get_on_place = '새 정문'
  await press('수정')
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 월요일.')
  expect(weekOf(RIDER).월!.get_on_place).toBe('새 정문')
  await press('수정')
  await says('수정 완료')
  expect([weekOf(RIDER).월!.get_on_place, weekOf(RIDER).화!.session_id]).toEqual(['시청 앞', 99])
})

it.each([
  ['runs', 'GET /transport/sessions/', () => []],
  [
    'half of each plan',
    'GET /transport/plan/',
    () =>
      rows().flatMap(({ id, day, member_id, get_on_place }) =>
        member_id === RIDER ? [{ id, day, member_id, get_on_place }] : [],
      ),
  ],
])(
  "changes one place and nothing else for an employee who doesn't receive the %s",
  async (_what, route, answer) => {
    await open({ editMemberId: RIDER }, () =>
      server.world.faults.push({ route, status: 200, body: answer(), times: 99 }),
    )
    const now = () => rows().map((plan) => ({ ...plan, boarding_time: plan.boarding_time?.slice(0, 5) }))
    const before = now()
    await type('월요일 탑승 위치', '시청 앞')
    await press('수정')
    await says('수정 완료')
    before.find(({ member_id, day }) => member_id === RIDER && day === '월')!.get_on_place = '시청 앞'
    expect(now()).toEqual(before)
  },
)

it('refuses to replace a week whose days on another bus are hidden', async () => {
  const { resources } = server.world.rows(staffAccess, 'A1').get(2)
  Object.assign(
    resources.find(({ key }) => key === 'transport')!,
    { scope: 'assigned' },
  )
  const body = rows().filter(({ member_id, day }) => member_id === RIDER && day !== '수')
  await open(
    { editMemberId: RIDER },
    () => server.world.faults.push({ route: 'GET /transport/plan/', status: 200, body, times: 99 }),
    'staff',
  )
  await says('수요일에는 담당하지 않는 차량의 탑승 계획이 있어 여기서 바꿀 수 없습니다.')
  expect(button('수정').disabled).toBe(true)
})

it("warns a driver who can't see members that hidden days on another bus would be deleted", async () => {
  const refuse = () => void server.world.faults.push({ route: 'GET /member/{id}/', status: 403, times: 9 })
  await open({ editMemberId: RIDER }, refuse, 'driver')
  await type('월요일 탑승 위치', '시청 앞')
  await press('수정')
  await says('저장하면 보이지 않는 요일의 계획은 없어집니다.')
  expect(weekOf(RIDER).월!.get_on_place).not.toBe('시청 앞')
  await press('확인하고 저장')
  await says('수정 완료')
})

it('keeps the ride of a day that was switched off by mistake and on again', async () => {
  await open({ editMemberId: RIDER })
  const before = { ...weekOf(RIDER).월, boarding_time: '14:20' }
  await type('화요일 탑승 위치', '시청 앞')
  for (const day of ['월', '화']) {
    const toggle = document.querySelector<HTMLElement>(`[role=switch][aria-label^="${day}"]`)!
    toggle.click()
    await settled()
    expect(shown(`${day}요일 탑승 위치`)).toBe('')
    toggle.click()
  }
  await press('수정')
  await says('수정 완료')
  expect(weekOf(RIDER)).toMatchObject({ 월: before, 화: { vehicle: 1, get_on_place: '시청 앞' } })
})

it('keeps the runs of a day whose bus was changed by mistake and back', async () => {
  await open({ editMemberId: RIDER })
  const before = { ...weekOf(RIDER).월, boarding_time: '14:20' }
  const runs = () => ['탑승', '하차'].map((ride) => shown(`월요일 ${ride} 시간대`))
  const stored = runs()
  await choose(named('월요일 탑승 차량'), '2호차')
  expect(runs()).toEqual(['미지정', '미지정'])
  await choose(named('월요일 탑승 차량'), '1호차')
  expect(runs()).toEqual(stored)
  await choose(named('월요일 탑승 시간대'), '미지정')
  for (const bus of ['2호차', '1호차']) await choose(named('월요일 탑승 차량'), bus)
  await choose(named('월요일 하차 차량'), '2호차')
  await choose(named('월요일 하차 차량'), '탑승 차량 동일')
  expect(runs()).toEqual(['미지정', stored[1]])
  await press('수정')
  await says('수정 완료')
  expect(weekOf(RIDER).월).toMatchObject({ ...before, session_id: null })
})

it('removes a rider from all days after a question, and sends nothing for a member who never rode', async () => {
  await open({ editMemberId: RIDER })
  for (const day of WEEKDAYS)
    document.querySelector<HTMLElement>(`[role=switch][aria-label^="${day}"]`)!.click()
  await press('수정')
  await says('님을 모든 요일의 차량에서 뺄까요?')
  await press('빼기')
  await says('수정 완료')
  expect(weekOf(RIDER)).toEqual({})
})

it.each([
  ['switched off', () => press('월요일'), '빼기', [undefined, undefined]],
  ['moved to another bus', () => choose(named('월요일 탑승 차량'), '2호차'), '변경', [2, null]],
  ['given another bus home', () => choose(named('월요일 하차 차량'), '2호차'), '변경', [1, 2]],
])('asks before today is %s for a rider who is on the way', async (_how, change, confirm, buses) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T15:00+09:00') })
  await open({ editMemberId: RIDER }, () => {
    const ride = { date: '2026-03-02', boarding_time: '2026-03-02T05:20:00Z', off_time: null }
    const today = server.world.rows(rides, 'A1')
    today.rows.splice(0, Infinity, { ...today.rows[0]!, ...ride, plan_id: weekOf(RIDER).월!.id })
  })
  await change()
  await press('수정')
  await says('아직 하차 전이라 지금 차량의 기사 명단에서 사라집니다')
  expect(weekOf(RIDER).월).toMatchObject({ vehicle: 1, off_vehicle: null })
  // A colleague's change while the question is open is kept.
  weekOf(RIDER).수!.get_on_place = '새 정문'
  await press(confirm)
  await says('수정 완료')
  const { 월: today, 수: other } = weekOf(RIDER)
  expect([today?.vehicle, today?.off_vehicle, other!.get_on_place]).toEqual([...buses, '새 정문'])
})

it("keeps input typed before the member was chosen, and never mixes two riders' weeks", async () => {
  await open({ vehicleId: 2, defaultDay: '화' })
  await press('등록')
  await says('회원 선택 필요')
  await type('화요일 탑승 위치', '시청 앞')
  await chooseMember(NOBODY)
  expect([shown('화요일 탑승 위치'), shown('수요일 탑승 차량')]).toEqual(['시청 앞', '2호차'])
  await chooseMember(5)
  expect(shown('화요일 탑승 위치')).toBe('새솔중 정문')
  await chooseMember(NOBODY)
  expect([shown('화요일 탑승 위치'), shown('화요일 탑승 차량')]).toEqual(['', '2호차'])

  server.world.faults.push({ route: SAVE, lost: true })
  await press('등록')
  await says('저장 결과를 확인하지 못했습니다. 탑승자 목록에서 반영 여부를 확인해 주세요.')
  await press('등록')
  await says('등록 완료')
  expect(Object.keys(weekOf(NOBODY))).toEqual(['화'])
  expect(weekOf(NOBODY).화).toMatchObject({ vehicle: 2, off_vehicle: null })
})

it('keeps the input while the runs of a vehicle are loaded again', async () => {
  await open({ editMemberId: RIDER })
  await type('월요일 하차 위치', '도서관')
  server.world.faults.push({ route: 'GET /transport/sessions/', status: 500, times: 1 })
  await choose(named('월요일 하차 차량'), '2호차')
  await says('차량 시간대를 불러오지 못했습니다.')
  expect(button('수정').disabled).toBe(true)
  await press('다시 시도')
  await settled()
  expect([shown('월요일 하차 위치'), shown('월요일 하차 차량')]).toEqual(['도서관', '2호차'])
  await press('취소')
  await says('저장하지 않은')
})

it('shows that the vehicle of a day no longer exists', async () => {
  await open({ editMemberId: 41 }, () => server.world.rows(vehicles, 'A1').remove(2))
  expect(Object.keys(weekOf(41))).toContain('월')
  expect([shown('월요일 탑승 차량'), shown('월요일 탑승 시간대')]).toEqual([
    '목록에 없음',
    '탑승 14:40 (14:40)',
  ])
})

it.each([
  ['GET /transport/vehicle/', '차량 스케줄 입력 정보를 불러오지 못했습니다.'],
  ['GET /transport/plan/', '기존 차량 스케줄을 불러오지 못했습니다.'],
])('reports that %s failed, and sends nothing without the current week', async (route, sentence) => {
  await open({ editMemberId: RIDER }, () => server.world.faults.push({ route, status: 500, times: 1 }))
  await says(sentence)
  await press('다시 시도')
  await settled()
  await press('월요일')
  await settled()
  const before = JSON.stringify(rows())
  server.world.faults.push({ route: 'GET /transport/plan/', status: 500, times: 1 })
  await press('수정')
  await says('기존 차량 스케줄을 불러오지 못했습니다.')
  expect(JSON.stringify(rows())).toBe(before)
})
