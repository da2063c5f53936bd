import { expect, it, vi } from 'vitest'
import { centerMemberView } from '@/core/center/centerMemberView'
import { settings } from '@/core/settings'
import { pickTurnstileSiteKey } from '@/core/supportInquiry'
import { button, buttons, fill, press, says } from '../../../tests/page'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import HelpGuides from './HelpGuides.vue'
import HelpQuestion from './HelpQuestion.vue'
import InquiryButton from './InquiryButton.vue'

const server = useLocalServer()
const textarea = () => document.querySelector('textarea')!

it('resets the search when an employee switches to the member view', async () => {
  const user = await server.signIn('staff')
  await mountApp(HelpGuides, {}, '/center/A1/help')
  const search = document.querySelector('input')!
  await press('회원')
  await fill(search, '없는말없는말')
  await says('검색 결과 없음')
  centerMemberView.select('A1', user.userInfo!.id, true)
  await settled()
  expect(search.value).toBe('')
  expect(button('전체').getAttribute('aria-pressed')).toBe('true')
  expect(buttons('편의도구')).toEqual([])
})

it('shows the guide for new centres again, and reports a failure', async () => {
  await server.signIn()
  const { router } = await mountApp(HelpGuides, {}, '/center/A1/help')
  server.world.faults.push({
    route: 'POST /center/getting-started/',
    status: 403,
    body: { detail: '권한 없음' },
  })
  const guide = () => press('처음 시작하기', document.querySelector('div.grid')!.firstElementChild!)
  await guide()
  await says('시작 안내를 열지 못했습니다. 다시 시도해 주세요.')
  await guide()
  await vi.waitFor(() =>
    expect(router.currentRoute.value.fullPath).toBe('/center/A1/dashboard?getting_started=1'),
  )
})

it.each([
  [429, '질문이 많습니다. 잠시 후 다시 시도해 주세요.'],
  [500, '답변을 불러오지 못했습니다. 입력한 질문으로 다시 시도해 주세요.'],
])('keeps the question when the answer is %i', async (status, text) => {
  await server.signIn('staff')
  await mountApp(HelpQuestion, {}, '/center/A1/help')
  await fill(textarea(), '출석은 어디서 하나요?')
  server.world.faults.push({ route: 'POST /common/support/answer/', status })
  await press('질문하기')
  await says(text)
  expect(textarea().value).toBe('출석은 어디서 하나요?')
  await press('질문하기')
  await says('수업 목록에서 ‘출결’을 누르고')
})

it("discards an answer when the user's role has changed meanwhile", async () => {
  const user = await server.signIn('staff')
  await mountApp(HelpQuestion, {}, '/center/A1/help')
  const held = server.hold('POST /common/support/answer/')
  await fill(textarea(), '출석은 어디서 하나요?')
  await press('질문하기')
  await held.asked
  centerMemberView.select('A1', user.userInfo!.id, true)
  held.release()
  await settled()
  expect(document.body.textContent).not.toContain('수업 목록에서')
  expect([button('질문하기').disabled, textarea().value]).toEqual([true, ''])
})

it.each([
  ['localhost', true],
  ['[::1]', true],
  ['172.31.0.9', true],
  ['172.32.0.9', false],
  ['10.0.0.1.example.com', false],
])('on %s the bot check always passes: %s', (host, passes) => {
  expect(pickTurnstileSiteKey(host) !== settings.turnstileSiteKey).toBe(passes)
})

it('offers no inquiry in an application without a support page', async () => {
  Object.assign(window, { desktopBridge: { isDesktopShell: true } })
  await mountApp(InquiryButton, { label: '1:1 문의' })
  delete window.desktopBridge
  expect(buttons('1:1 문의')).toEqual([])
  await mountApp(InquiryButton, { label: '1:1 문의' })
  expect(buttons('1:1 문의')).toHaveLength(1)
})
