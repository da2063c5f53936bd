import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { consultations } from '../../../local-server/tables/consultations'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, fill, press, says } from '../../../tests/page'
import ConsultationForm from './ConsultationForm.vue'

const server = useLocalServer()
const kept = () => server.world.rows(consultations, 'A1').rows
const blank = {
  member: null,
  prospect: null,
  homepage_inquiry: null,
  status: 'done' as const,
  scheduled_at: '2026-03-02T14:05',
  content: '',
  tag_ids: [],
}

async function open(address: string, record?: object) {
  await server.signIn()
  kept().splice(0, Infinity, ...(record ? [{ ...blank, ...record, id: 1 }] : []))
  const { router } = await mountApp(ConsultationForm, {}, `/center/A1/consultation/${address}`)
  await vi.waitFor(() => expect(button(/^(저장|수정)$/).disabled).toBe(false))
  return router
}
const person = () => document.querySelector<HTMLInputElement>('input[role=combobox]')!
async function search(text: string) {
  person().focus()
  await fill(person(), text)
}

test('a member’s consultation is recorded once, however often the button is pressed', async () => {
  const router = await open('create?member=5')
  expect(person().value).toMatch(/ · \d+$/)
  button('저장').click()
  button('저장').click()
  await vi.waitFor(() =>
    expect(router.currentRoute.value.fullPath).toBe('/center/A1/consultation?consultation=1'),
  )
  expect(kept()).toEqual([
    expect.objectContaining({ member: 5, prospect: null, status: 'reserved', content: '', tag_ids: [] }),
  ])
  expect(kept()[0]!.scheduled_at).toMatch(/^\d{4}-\d\d-\d\d \d\d:\d\d$/)
})

test('asks for the missing person without opening the list, from which the next Enter would choose', async () => {
  await open('create')
  button('저장').click()
  await says('상담 대상자를 선택해 주세요.')
  expect(document.activeElement).toBe(person())
  await flushPromises()
  expect(person().getAttribute('aria-expanded')).toBe('false')
  person().click()
  await vi.waitFor(() => expect(person().getAttribute('aria-expanded')).toBe('true'))
})

test('does not record a consultation again when only its list could not be opened', async () => {
  const router = await open('create?member=5')
  const stay = router.beforeEach(() => false)
  button('저장').click()
  await says('상담 등록 완료')
  await vi.waitFor(() => expect(button('저장').disabled).toBe(false))
  stay()
  button('저장').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ConsultationList'))
  expect(kept()).toHaveLength(1)
})

test.each([
  ['was carried out', { lost: true }, 1],
  ['failed', { status: 503 }, 0],
])(
  'a save without a clear answer that %s keeps the input and is not repeated',
  async (_case, fault, count) => {
    const router = await open('create?member=5')
    server.world.faults = [{ route: 'POST /consultation/', ...fault }]
    button('저장').click()
    await says('저장 결과를 확인하지 못했습니다. 이미 반영되었을 수 있습니다.')
    await says('목록에서 등록 여부를 먼저 확인해 주세요.')
    expect([button('저장').disabled, kept().length]).toEqual([true, count])
    const list = [...document.querySelectorAll('a')].find(
      (link) => link.textContent?.trim() === '상담 목록 확인',
    )
    expect(list?.getAttribute('href')).toBe('/center/A1/consultation')
    expect(router.currentRoute.value.name).toBe('ConsultationCreate')
  },
)

test('a refused save says why and can be repeated', async () => {
  const router = await open('create?member=5')
  server.world.faults = [{ route: 'POST /consultation/', status: 400, body: { detail: '지난 상담입니다.' } }]
  button('저장').click()
  await says('지난 상담입니다.')
  button('저장').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ConsultationList'))
})

test('sends nothing until somebody is chosen', async () => {
  await open('create')
  button('저장').click()
  await says('상담 대상자를 선택해 주세요.')
  expect(kept()).toEqual([])
})

test('an inquiry may stay without a person and without a time', async () => {
  const inquiry = { name: '윤하늘', phone: '01055501234' }
  const router = await open('1/edit', {
    homepage_inquiry: inquiry,
    scheduled_at: null,
    content: '<p>문의</p>',
    tag_ids: [1],
  })
  await says('홈페이지 문의 · 윤하늘')
  button('수정').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ConsultationList'))
  expect(kept()[0]).toMatchObject({
    member: null,
    prospect: null,
    homepage_inquiry: inquiry,
    scheduled_at: null,
    content: '<p>문의</p>',
    tag_ids: [1],
  })
})

test('keeps person and time when editing, also in records of an older form and when the search finds others', async () => {
  const read = {
    member: null,
    prospect: 99,
    status: 'done',
    memo: '<p>옛 기록</p>',
    scheduled_at: '2026-03-02T20:05:00Z',
    id: 1,
  }
  server.world.faults = [1, 2].map(() => ({ route: 'GET /consultation/{id}/', status: 200, body: read }))
  const router = await open('1/edit', { prospect: 99 })
  expect(person().value).toBe('선택된 대상')
  await search('없는 사람')
  await vi.waitFor(() => expect(document.querySelectorAll('[role=option]')).toHaveLength(1))
  button('수정').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ConsultationList'))
  expect(kept()[0]).toMatchObject({
    prospect: 99,
    content: '<p>옛 기록</p>',
    scheduled_at: '2026-03-03 05:05',
  })
})

test('an edit keeps what somebody else has saved meanwhile', async () => {
  const router = await open('1/edit', { member: 5, content: '<p>처음</p>' })
  Object.assign(kept()[0]!, { content: '<p>다른 직원의 기록</p>', tag_ids: [2] })
  document.querySelector<HTMLElement>('[role=radio][value=cancelled]')!.click()
  server.world.faults = [{ route: 'GET /consultation/{id}/', status: 500 }]
  button('수정').click()
  await says('기존 상담 정보를 불러오지 못했습니다. 다시 시도해 주세요.')
  button('수정').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ConsultationList'))
  expect(kept()[0]).toMatchObject({
    member: 5,
    status: 'cancelled',
    content: '<p>다른 직원의 기록</p>',
    tag_ids: [2],
  })
})

test('shows that a date was rejected before the old one is saved', async () => {
  const router = await open('1/edit', { member: 5 })
  const day = document.querySelector('[role=spinbutton][aria-label="일"]')!
  day.dispatchEvent(new KeyboardEvent('keydown', { key: 'Backspace', bubbles: true }))
  await flushPromises()
  day.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
  button('수정').click()
  await says('이전 값을 유지합니다.')
  expect(router.currentRoute.value.name).toBe('ConsultationEdit')
  button('수정').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ConsultationList'))
  expect(kept()[0]!.scheduled_at).toBe('2026-03-02 14:05')
})

test('says each time that a chosen day needs to be confirmed before the old one is saved', async () => {
  await open('1/edit', { member: 5 })
  const choose = async (day: string) => {
    await press('상담일 선택')
    document.querySelector<HTMLElement>(`[data-value="2026-03-${day}"]`)!.click()
    await flushPromises()
    expect(document.body.textContent).not.toContain('눌러야 적용됩니다.')
  }
  // The popup closes when a mouse button goes down, but only after the click of a finger.
  for (const pointerType of ['mouse', 'mouse', 'touch']) {
    await choose('17')
    // The popup notices presses outside only a moment after it has opened.
    await settled()
    for (const event of ['pointerdown', 'pointerup']) {
      button('수정').dispatchEvent(new PointerEvent(event, { pointerType, bubbles: true }))
      await flushPromises()
    }
    await says('고른 날짜·시간은 ‘선택’을 눌러야 적용됩니다.')
    button('수정').click()
    await settled()
    expect(kept()[0]!.scheduled_at).toBe('2026-03-02T14:05')
  }
  await choose('18')
  await press('선택')
  await press('수정')
  await vi.waitFor(() => expect(kept()[0]!.scheduled_at).toBe('2026-03-18 14:05'))
})

test('does not show a failed search for people as one without results', async () => {
  await open('create')
  server.world.faults = [{ route: 'GET /consultation/targets/', status: 500 }]
  await search('정')
  const list = () => document.querySelector('[data-slot="empty"]')?.textContent?.trim()
  await vi.waitFor(() => expect(list()).toBe('상담 대상을 불러오지 못했습니다.'))
  await search('아무도 아닌')
  await vi.waitFor(() => expect(list()).toBe('검색 결과 없음'))
})
