import { beforeAll, expect, it, vi } from 'vitest'
import { eventEntries, events } from '../../../local-server/tables/events'
import { fetchPanels } from '@/components/common/panelOnDemand'
import * as download from '@/utils/download'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, press, says } from '../../../tests/page'
import GuardianResults from './GuardianResults.vue'

const server = useLocalServer()
beforeAll(fetchPanels)
async function open(path = '') {
  await server.signIn('member')
  const opened = await mountApp(GuardianResults, {}, `/center/A1/event-results${path}`)
  await settled()
  return opened
}

it("shows a family only its own children's results, in pages and without internal notes", async () => {
  const { router } = await open()
  await says('공개된 참가 결과 38건')
  expect(document.querySelectorAll('article')).toHaveLength(20)
  const names = new Set([...document.querySelectorAll('article b')].map(({ textContent }) => textContent))
  expect(names).toEqual(new Set(['정하린', '정도윤']))
  expect(document.body.textContent).not.toContain('다음 대회는 한 단계 위')
  await press(/다음/)
  await vi.waitFor(() => expect(document.querySelectorAll('article')).toHaveLength(18))
  expect(router.currentRoute.value.query).toEqual({ page: '2' })
})

it("saves a result's file, and removes a result that has been withdrawn meanwhile", async () => {
  const save = vi.spyOn(download, 'saveFile').mockResolvedValue(undefined)
  await open('?member=15')
  await says('공개된 참가 결과 19건')
  await press('PDF 내려받기')
  await vi.waitFor(() => expect(save).toHaveBeenCalled())
  expect(save.mock.calls[0]![1]).toBe('행사_참가결과.pdf')
  server.world.faults.push({ route: 'GET /event-participation/results/{id}/', status: 502 })
  await press('PDF 내려받기')
  await says('파일 버튼을 눌러 다시 시도해 주세요.')
  for (const event of server.world.rows(events, 'A1').rows.slice(0, 8)) event.state = 'cancelled'
  await press('PDF 내려받기', document.querySelector('article')!)
  await says('공개가 종료되었거나 볼 수 없는 결과입니다.')
  await says('공개된 참가 결과 17건')
  // The message doesn't suggest trying again: the result has been withdrawn.
  expect(document.body.textContent).not.toContain('파일 버튼을 눌러')
})

it('leads from one result to all results, and says if there are none', async () => {
  const { router } = await open(
    `/${server.world.rows(eventEntries, 'A1').rows.find(({ published }) => published?.name === '정하린')!.id}?member=12`,
  )
  await says('정하린')
  await press('결과 목록')
  await says('공개된 참가 결과 19건')
  expect(router.currentRoute.value.query).toEqual({ member: '12' })
  await router.push('/center/A1/event-results?member=30')
  await says('공개된 참가 결과 없음')
  expect(buttons('PDF 내려받기')).toEqual([])
})
