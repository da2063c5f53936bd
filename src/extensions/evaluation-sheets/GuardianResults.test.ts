import { expect, it, vi } from 'vitest'
import { entries } from '../../../local-server/tables/evaluations'
import { inbox } from '../../../local-server/tables/inbox'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { notices, press, says } from '../../../tests/page'
import { enterPhoneApp } from '../../../tests/phoneApp'
import * as download from '@/utils/download'
import GuardianResults from './GuardianResults.vue'

const server = useLocalServer()
const page = async (address: string) => {
  await server.signIn('member')
  return mountApp(GuardianResults, {}, `/center/A1/${address}`)
}

it("opens a result from one child's list, and keeps the child in the address", async () => {
  const { router } = await page('evaluation-results?member=12')
  await says('정하린')
  expect(document.querySelector('tbody')!.textContent).not.toContain('정도윤')
  await press('4월 성장 평가')
  await vi.waitFor(() =>
    expect(router.currentRoute.value.fullPath).toMatch(/evaluation-results\/\d+\?member=12/),
  )
  await says('종합 의견')
})

it('opens the result from a notice in the inbox', async () => {
  await server.signIn('member')
  const notices = server.world.rows(inbox, 'SAE501').rows
  const { data } = notices.find(({ alert_type, user }) => alert_type === 'evaluation' && user === 5)!
  await mountApp(GuardianResults, {}, `/center/SAE501/evaluation-results/${data!.entry_id}`)
  await says('정하린 ·')
})

it('shows on a phone whose result each one is', async () => {
  vi.spyOn(window, 'matchMedia').mockReturnValue(
    Object.assign(new EventTarget(), { matches: true }) as MediaQueryList,
  )
  await page('evaluation-results')
  await says('4월 성장 평가')
  const card = document.querySelector('article')!.textContent
  expect(card).toContain('4월 성장 평가')
  expect(card).toMatch(/정하린|정도윤/)
})

it('does not save the PDF of a result that has been closed', async () => {
  const save = vi.spyOn(download, 'saveFile').mockResolvedValue(undefined)
  const { router } = await page('evaluation-results/117')
  await says('종합 의견')
  const answer = server.hold('GET /evaluation-sheets/results/{entry}/')
  await press('PDF 내려받기')
  await router.push('/center/A1/evaluation-results/120')
  answer.release()
  await says('정도윤')
  await settled()
  expect(save).not.toHaveBeenCalled()
})

it('tells on a phone where the PDF was saved', async () => {
  await page('evaluation-results/117')
  await says('종합 의견')
  const documents = enterPhoneApp()
  await press('PDF 내려받기')
  await vi.waitFor(() => expect(documents).toHaveLength(1))
  await says(`파일이 Documents 폴더에 저장되었습니다: ${documents[0]}`)
})

it('tells once in KakaoTalk where the PDF can be saved, however often it is pressed', async () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mobile/15E148 KAKAOTALK 10.5.5')
  const save = vi.spyOn(download, 'saveFile').mockResolvedValue(undefined)
  await page('evaluation-results/117')
  for (const times of [1, 2]) {
    await press('PDF 내려받기')
    await vi.waitFor(() => expect(save).toHaveBeenCalledTimes(times))
    await settled()
  }
  expect(notices()).toEqual([expect.stringContaining('이 페이지를 크롬이나 사파리에서 열어 주세요.')])
})

it('removes a result that is no longer published', async () => {
  await page('evaluation-results/117')
  await says('종합 의견')
  server.world.rows(entries, 'A1').get(117).published = undefined
  await press('PDF 내려받기')
  await vi.waitFor(() => expect(document.querySelector('article')).toBeNull())
  await says('결과를 찾을 수 없습니다. 삭제되었거나 접근 권한이 변경되었을 수 있습니다.')
})
