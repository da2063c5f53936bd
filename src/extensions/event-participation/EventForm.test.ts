import { expect, it, vi } from 'vitest'
import { events } from '../../../local-server/tables/events'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, field, fill, press, says } from '../../../tests/page'
import EventForm from './EventForm.vue'

const SAVE = '등록하고 참가자 추가'
const server = useLocalServer()
const stored = () => server.world.rows(events, 'A1')
async function open(path: string, account = 'owner') {
  await server.signIn(account)
  const opened = await mountApp(EventForm, {}, `/center/A1/extensions/event-participation/${path}`)
  await settled()
  return opened
}
const tick = (label: string) => field(label).click()

it('creates an event exactly once, even if the response is lost, and opens its participants', async () => {
  const { router } = await open('new?member=12', 'staff')
  const before = stored().rows.length
  expect(document.querySelector<HTMLButtonElement>('[aria-label="담당자"]')!.disabled).toBe(true)
  await press('참가 부문 1개')
  await fill('부문명', ' ')
  await press('참가 부문 1개')
  await fill('행사명', '봄 발표회')
  tick('일정 미정')
  await press(SAVE)
  // The collapsed section opens to show the invalid field.
  await vi.waitFor(() => expect(document.activeElement).toBe(field('부문명')))
  await fill('부문명', '독주')
  server.world.faults.push({ route: 'POST /event-participation/events/', lost: true })
  await press(SAVE)
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await press(SAVE)
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('EventDetail'))
  expect(router.currentRoute.value.query).toEqual({ member: '12', add: '1' })
  expect(stored().rows.slice(before)).toMatchObject([
    {
      title: '봄 발표회',
      start_date: null,
      options: { results: true, fees: false },
      divisions: [{ name: '독주', mode: 'individual', fee: 0 }],
    },
  ])
})

it('saves text typed after a lost response to the event that was created', async () => {
  const { router } = await open('new')
  const before = stored().rows.length
  await fill('행사명', '봄 발표회')
  await press('참가 부문 1개')
  await fill('부문명', '독주')
  server.world.faults.push({ route: 'POST /event-participation/events/', lost: true })
  await press(SAVE)
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill('행사명', '여름 발표회')
  await press(SAVE)
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('EventDetail'))
  expect(stored().rows.slice(before)).toMatchObject([{ title: '여름 발표회', divisions: [{ name: '독주' }] }])
})

it("shows a colleague's version first, and merges the local edits with it", async () => {
  await open('1/edit')
  await fill('행사명', '우리 대회')
  const [first, ...others] = stored().get(1).divisions
  await fill(field('부문명', document.querySelector(`[aria-label="${first!.name}"]`)!), '품새 (개인)')
  const more = { ...first!, id: 'new', name: '격파' }
  const divisions = [{ ...first!, fee: 50_000 }, ...others, more]
  stored().change(1, { title: '동료의 대회', location: '시민 회관', divisions })
  await press('저장')
  await press('최신 행사 확인')
  await says('최신 행사: 동료의 대회')
  expect(field('행사명').value).toBe('우리 대회')
  await press('내 변경 내용 유지하기')
  await says('다른 사람도 바꾼 항목: 행사명.')
  await press('저장')
  await vi.waitFor(() => expect(stored().get(1).revision).toBe(3))
  expect(stored().get(1)).toMatchObject({ title: '우리 대회', location: '시민 회관' })
  expect(stored().get(1).divisions).toMatchObject([
    { name: '품새 (개인)', fee: 50_000 },
    {},
    {},
    { id: 'new' },
  ])
})

it('shows a server error at its field', async () => {
  await open('1/edit')
  await fill('종료일', '2020-01-01')
  await press('저장')
  await says('종료일은 시작일보다 빠를 수 없습니다.')
  await fill('종료일', stored().get(1).start_date!)
  await press(/^참가 부문/)
  await press('부문 삭제')
  await press('저장')
  await says('참가자가 있는 부문은 삭제할 수 없습니다.')
})

it('does not edit a finished event', async () => {
  await open('5/edit')
  await says('진행 중인 행사만 수정할 수 있습니다.')
  expect(button('저장').disabled).toBe(true)
})
