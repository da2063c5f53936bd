import { expect, it } from 'vitest'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, fill, press, says } from '../../../tests/page'
import LostItemList from './LostItemList.vue'
import { lostItems } from '../../../local-server/tables/lostItems'

const server = useLocalServer()
const open = () => mountApp(LostItemList, {}, '/center/A1/lost-items')
const stored = () => server.world.rows(lostItems, 'A1').rows.map(({ name }) => name)

it('adds an item only once when the first request gets no response', async () => {
  await server.signIn()
  await open()
  server.world.faults.push({ route: 'POST /lost-item/', lost: true })
  await press('분실물 등록')
  await fill('물건', '빨간 장갑')
  await press('등록')
  await says('이미 처리되었는지 확인한 뒤 다시 시도해 주세요.')
  await press('등록')
  await press('등록된 내용 보기')
  await says('빨간 장갑')
  expect(stored()).toEqual(['검은 우산', '파란 물통', '왼쪽 장갑', '빨간 장갑'])
})

it('saves the edited fields and keeps a colleague’s changes', async () => {
  await server.signIn()
  await open()
  const bottle = server.world.rows(lostItems, 'A1').get(2)
  await press('수정')
  await fill('물건', '하늘색 물통')
  bottle.status = 'returned'
  await press('수정')
  await says('수정 완료')
  expect(bottle).toMatchObject({ name: '하늘색 물통', status: 'returned' })
})

it('deletes an item after asking', async () => {
  await server.signIn()
  await open()
  await press('삭제')
  await press('삭제')
  await says('삭제 완료')
  expect(stored()).toEqual(['검은 우산', '왼쪽 장갑'])
})

it('shows no buttons for changes to employees who may only view the list', async () => {
  await server.signIn('teacher')
  await open()
  await says('파란 물통')
  expect([...buttons('분실물 등록'), ...buttons('수정'), ...buttons('삭제')]).toEqual([])
})
