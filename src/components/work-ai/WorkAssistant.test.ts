import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press } from '../../../tests/page'
import { apiClient } from '@/core/apiClient'
import {
  askWorkAssistant,
  openWorkAssistant,
  workAssistantActionCount,
  workAssistantInput,
  workAssistantOpen,
} from '@/core/overlay/workAssistant'
import { takeMemberDraft } from '@/utils/memberDraft'
import WorkAssistant from './WorkAssistant.vue'
import { isAssistantLink } from './assistantLink'

const server = useLocalServer()
let sent: Record<string, unknown>[]
let listener: number
beforeEach(() => {
  sent = []
  listener = apiClient.interceptors.request.use((config) => {
    if (config.url?.startsWith('/common/work-ai/')) {
      const { member_form: _always, ...body } = config.data
      sent.push(body)
    }
    return config
  })
})
afterEach(() => apiClient.interceptors.request.eject(listener))

async function show() {
  await server.signIn('owner')
  return mountApp(WorkAssistant, { centerCode: 'A1' }, '/center/A1/dashboard')
}
const dialog = () => document.querySelector('[role="dialog"]')!
const entries = () => [...dialog().querySelectorAll('article')].map((entry) => entry.textContent!.trim())
async function ask(text: string) {
  workAssistantInput.value = text
  await press('요청하기')
}
const answered = (text: string) => vi.waitFor(() => expect(entries().at(-1)).toContain(text))

it('continues the conversation with typed requests only', async () => {
  await show()
  askWorkAssistant(' 오늘 상담 ')
  await answered('조건에 맞는 결과 없음')
  expect(entries()[0]).toBe('오늘 상담')
  await ask('김하늘 회원 지각')
  await answered('어느 회원인가요?')
  const option = dialog().querySelector<HTMLButtonElement>('article:last-of-type button')!
  await press(option.textContent!.trim())
  await answered('확인 후 저장')
  await ask('김하늘 회원 지각')
  await answered('어느 회원인가요?')
  expect(entries().at(-3)).toContain('이전 답변 · 실행할 수 없음')

  expect(sent).toEqual([
    { message: '오늘 상담' },
    { message: '김하늘 회원 지각', context: 'after: 오늘 상담' },
    { choice: 'late:1' },
    { message: '김하늘 회원 지각' },
  ])
  workAssistantInput.value = '다'
  await nextTick()
  expect(entries().at(-1)).toContain('이전 답변 · 실행할 수 없음')
})

it('runs a task only after its statement is ticked, and repeats it with the same token', async () => {
  await show()
  const counted = workAssistantActionCount.value
  askWorkAssistant('문자 보내줘')
  const send = await vi.waitFor(() => button('확인 후 발송'))
  expect(send.disabled).toBe(true)
  dialog().querySelector<HTMLElement>('[role="checkbox"]')!.click()
  server.world.faults = [{ route: 'POST /common/work-ai/confirm/', lost: true }]
  await press('확인 후 발송')
  await answered('처리 결과를 확인하지 못했습니다. 이미 처리되었을 수 있습니다.')
  expect(workAssistantActionCount.value).toBe(counted)
  // The task may have been carried out, so it can't be cancelled, even after the server has refused the repeated request.
  expect(buttons('취소', dialog())).toEqual([])
  server.world.faults = [
    { route: 'POST /common/work-ai/confirm/', status: 400, body: { detail: '잠시 뒤에 눌러 주세요.' } },
  ]
  await press('확인 후 발송')
  await answered('이미 처리되었을 수 있습니다. 잠시 뒤에 눌러 주세요.')
  expect(buttons('취소', dialog())).toEqual([])
  // The button that checks the result stays, whatever is typed or asked since.
  await ask('오늘 상담')
  await answered('결과 없음')
  await press('확인 후 발송')
  await press('처리 상태 다시 확인')
  await answered('문자를 발송했습니다.')
  expect(workAssistantActionCount.value).toBe(counted + 2)
  expect(sent.slice(1).filter(({ token }) => token)).toEqual([
    { token: 'message', acknowledged: true },
    { token: 'message', acknowledged: true },
    { token: 'message', acknowledged: true },
    { token: 'message sent' },
  ])
})

it('restores the text when a request fails, and forgets an expired conversation', async () => {
  await show()
  const route = 'POST /common/work-ai/'
  askWorkAssistant('오늘 상담')
  await answered('결과 없음')
  server.world.faults = [{ route, status: 503, body: { detail: '지금은 답할 수 없습니다.' } }]
  await ask('이번 주 상담')
  await answered('지금은 답할 수 없습니다.')
  expect(workAssistantInput.value).toBe('이번 주 상담')
  await press('다시 요청')
  await answered('결과 없음')
  expect(sent.slice(1)).toEqual(Array(2).fill({ message: '이번 주 상담', context: 'after: 오늘 상담' }))

  server.world.faults = [{ route, status: 400, body: { code: 'work_ai_expired' } }]
  await ask('다음 주 상담')
  await answered('이전 맥락을 비웠습니다.')
  expect(workAssistantInput.value).toBe('다음 주 상담')
  await press('요청하기')
  await answered('결과 없음')
  expect(sent.at(-1)).toEqual({ message: '다음 주 상담' })
})

it('shows only the answer to the newest question, and nothing after closing', async () => {
  await show()
  const first = server.hold('POST /common/work-ai/')
  askWorkAssistant('문자 보내줘')
  await first.asked
  askWorkAssistant('오늘 상담')
  await answered('조건에 맞는 결과 없음')
  first.release()
  await settled()
  expect(entries()).toHaveLength(3)

  const last = server.hold('POST /common/work-ai/')
  await ask('문자 보내줘')
  await last.asked
  workAssistantOpen.value = false
  last.release()
  await settled()
  openWorkAssistant('새 질문')
  await vi.waitFor(() => button('요청하기'))
  expect([entries(), workAssistantInput.value]).toEqual([[], '새 질문'])
})

it('passes a new member to the form, and takes the draft back when the form does not open', async () => {
  const { router } = await show()
  askWorkAssistant('이바다 회원 등록해줘')
  const stay = router.beforeEach(() => false)
  await press('회원 등록 화면에서 계속')
  await answered('등록 화면으로 이동하지 않았습니다.')
  stay()
  await press('회원 등록 화면에서 계속')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberCreate'))
  await vi.waitFor(() => expect(workAssistantOpen.value).toBe(false))
  const draft = String(router.currentRoute.value.query.ai_draft)
  expect(takeMemberDraft(draft, 'A1', 1)).toEqual({ name: '이바다' })
})

it.each([
  ['/center/A1/member/3', true],
  ['/center/B2/member/3', false],
  ['/center/A1/../B2/member', false],
  ['https://example.com/center/A1/', false],
  [undefined, false],
])('follows %s: %s', (address, isFollowed) => {
  expect(isAssistantLink(address, 'A1')).toBe(isFollowed)
})
