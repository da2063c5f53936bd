import { expect, it, vi } from 'vitest'
import { homepages } from '../../../../local-server/tables/homepage'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../../tests/page'
import type { HomepageKind } from '../records'
import { useHomepageStore } from '../store'
import HomepageCollection from './HomepageCollection.vue'

const server = useLocalServer()
const items = (kind: HomepageKind) => server.world.rows(homepages, 'A1').rows[0]!.items[kind]
const fault = (route: string, more: object) => server.world.faults.push({ route, ...more })
const isClosed = () => vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())

async function open(kind: HomepageKind) {
  await server.signIn()
  await useHomepageStore().load('A1')
  await mountApp(HomepageCollection, { kind }, '/center/A1/extensions/homepage')
  await settled()
}

it('registers an item once, even if the request gets no response and is repeated', async () => {
  await open('faqs')
  await press('자주 묻는 질문 등록')
  await press('저장')
  await says('이 항목을 입력해 주세요.')
  await fill('질문', '주차되나요?')
  await fill('답변', '네, 두 시간 무료입니다.')
  fault('POST /homepage/items/{kind}/', { lost: true })
  fault('GET /homepage/site/', { status: 502 })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다. 반영 여부를 확인한 뒤 다시 시도해 주세요.')
  await press('저장')
  await press('등록된 내용 보기')
  await isClosed()
  expect(items('faqs').map(({ question }) => question)).toEqual([
    '체험 수업이 있나요?',
    '차량을 운행하나요?',
    '주차되나요?',
  ])
  expect(items('faqs')[2]).toMatchObject({ is_visible: true, sort_order: 2 })
  button('주차되나요? 수정')
})

it('edits the item that a request without a response has created, instead of adding another', async () => {
  await open('faqs')
  await press('자주 묻는 질문 등록')
  await fill('질문', '주차되나요?')
  await fill('답변', '네')
  fault('POST /homepage/items/{kind}/', { lost: true })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  await fill('답변', '네, 두 시간 무료입니다.')
  await press('저장')
  await press('등록된 내용 보기')
  await press('저장')
  await isClosed()
  expect(items('faqs').slice(2)).toMatchObject([{ answer: '네, 두 시간 무료입니다.' }])
})

it('merges an edit into a colleague’s version of the item', async () => {
  await open('faqs')
  await press('체험 수업이 있나요? 수정')
  await fill('답변', '두 번까지 무료입니다.')
  items('faqs')[0]!.question = '체험할 수 있나요?'
  await press('저장')
  await isClosed()
  expect(items('faqs')[0]).toMatchObject({ question: '체험할 수 있나요?', answer: '두 번까지 무료입니다.' })
  await says('체험할 수 있나요?')
})

it('reports that a colleague has deleted the edited item', async () => {
  await open('faqs')
  await press('체험 수업이 있나요? 수정')
  await fill('답변', '두 번까지 무료입니다.')
  items('faqs').shift()
  await press('저장')
  await says('다른 곳에서 삭제된 항목입니다. 필요한 내용은 복사해 새로 등록해 주세요.')
})

it('keeps the question open when a deletion is refused', async () => {
  await open('faqs')
  await press('체험 수업이 있나요? 삭제')
  fault('DELETE /homepage/items/{kind}/{id}/', { status: 403, body: { detail: '권한이 없습니다.' } })
  await press('삭제')
  await says('권한이 없습니다.')
  await press('삭제')
  await isClosed()
  expect(items('faqs').map(({ question }) => question)).toEqual(['차량을 운행하나요?'])
})

it('moves an item', async () => {
  await open('links')
  expect(button('한빛 태권도 인스타그램 위로 이동').disabled).toBe(true)
  await press('한빛 태권도 인스타그램 아래로 이동')
  await vi.waitFor(() => expect(items('links').map(({ label }) => label)[0]).toBe('카카오 채널'))
})

it('doesn’t offer to move news, which are sorted by date', async () => {
  await open('news')
  expect(buttons(/이동$/)).toEqual([])
  await says(' 게시 예정')
})

it('imports an employee as a hidden item after the list was loaded at the second attempt', async () => {
  fault('GET /homepage/import/{kind}/', { status: 500 })
  await open('staff')
  await press('직원 가져오기')
  await press('다시 시도')
  await vi.waitFor(() => field('가져올 항목'))
  field('가져올 항목').click()
  await press(/^이직원/)
  await press('가져오기')
  await isClosed()
  expect(items('staff')[2]).toMatchObject({ name: '이직원', source_staff: 2, is_visible: false })
  await says('숨김')
})
