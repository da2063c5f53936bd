import { beforeEach, expect, it, vi } from 'vitest'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { fill, press, says } from '../../../tests/page'
import answers, { tripTable } from './answers'
import { tripRoutes } from './routes'
import TripDetail from './TripDetail.vue'
import TripForm from './TripForm.vue'
import TripList from './TripList.vue'

// The product's own answers and routes are known by themselves: there, `useLocalServer()` and three arguments do.
const server = useLocalServer(answers)
const stored = () => server.world.rows(tripTable, 'A1').rows.map(({ title }) => title)
const TRIPS = '/center/A1/extensions/trips'
beforeEach(() => server.signIn())

it('leads from the list to a trip', async () => {
  const { router } = await mountApp(TripList, {}, TRIPS, tripRoutes)
  await press('과학관')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(`${TRIPS}/2`))
})

it('says what is missing, then registers a trip and leads to it', async () => {
  const { router } = await mountApp(TripForm, {}, `${TRIPS}/new`, tripRoutes)
  await fill('이름', '천문대')
  await press('등록')
  await says('필수 항목입니다.')
  await fill('날짜', '2026-11-20')
  await press('등록')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(`${TRIPS}/3`))
  expect(stored()).toEqual(['딸기 농장', '과학관', '천문대'])
})

it('deletes a trip after asking, and goes back to the list', async () => {
  const { router } = await mountApp(TripDetail, {}, `${TRIPS}/1`, tripRoutes)
  await press('체험학습 삭제')
  await press('삭제')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(TRIPS))
  expect(stored()).toEqual(['과학관'])
})
