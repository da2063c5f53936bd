import { beforeEach, expect, it, vi } from 'vitest'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { fill, press, says } from '../../../tests/page'
import { trips } from '../../../local-server/tables/trips'
import TripDetail from './TripDetail.vue'
import TripForm from './TripForm.vue'
import TripList from './TripList.vue'

const server = useLocalServer()
const stored = () => server.world.rows(trips, 'A1').rows.map(({ title }) => title)
const TRIPS = '/center/A1/extensions/trips'
beforeEach(() => server.signIn())

it('leads from the list to a trip', async () => {
  const { router } = await mountApp(TripList, {}, TRIPS)
  await press('과학관')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(`${TRIPS}/2`))
})

it('says what is missing, and adds a trip only once when it is renamed after a lost response', async () => {
  const { router } = await mountApp(TripForm, {}, `${TRIPS}/new`)
  await fill('이름', '천문대')
  await press('등록')
  await says('필수 항목입니다.')
  await fill('날짜', '2026-11-20')
  server.world.faults.push({ route: 'POST /trips/trips/', lost: true })
  await press('등록')
  await says('다시 저장해 주세요.')
  await fill('이름', '국립 천문대')
  await press('등록')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(`${TRIPS}/3`))
  expect(stored()).toEqual(['딸기 농장', '과학관', '국립 천문대'])
})

it('saves the edited fields and keeps a colleague’s changes', async () => {
  const { router } = await mountApp(TripForm, { tripId: '2' }, `${TRIPS}/2/edit`)
  await fill('날짜', '2026-10-09')
  server.world.rows(trips, 'A1').change(2, { title: '국립 과학관' })
  await press('저장')
  await press('최신 정보 확인하고 내 입력 유지')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(`${TRIPS}/2`))
  expect(server.world.rows(trips, 'A1').get(2)).toMatchObject({ title: '국립 과학관', date: '2026-10-09' })
})

it('deletes a trip after asking, and goes back to the list', async () => {
  const { router } = await mountApp(TripDetail, {}, `${TRIPS}/1`)
  await press('삭제')
  await press('삭제')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(TRIPS))
  expect(stored()).toEqual(['과학관'])
})
