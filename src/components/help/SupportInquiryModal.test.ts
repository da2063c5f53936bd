import { defineComponent, h, reactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { browserFetch } from '../../../local-server/testClient'
import { supportInquiries } from '../../../local-server/tables/support'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import SupportInquiryModal from './SupportInquiryModal.vue'
import type { Turnstile } from './turnstile'

const server = useLocalServer()
const GENERAL = { category: 'feature', subject: '', message: '' }
let widget: Parameters<Turnstile['render']>[1]

beforeEach(() => {
  vi.stubGlobal('fetch', browserFetch(server))
  window.turnstile = { render: (_place, options) => ((widget = options), 'w'), remove: () => {} }
})
afterEach(() => void delete window.turnstile)

async function openInquiry() {
  const state = reactive({ modelValue: true, initialValues: GENERAL, told: '' })
  const Root = defineComponent({
    render: () =>
      h(SupportInquiryModal, {
        modelValue: state.modelValue,
        initialValues: state.initialValues,
        endpoint: 'http://local-server/api/common/support/inquiry/',
        'onUpdate:modelValue': (open: boolean) => (state.modelValue = open),
        onSuccess: (text: string) => (state.told = text),
      }),
  })
  await mountApp(Root)
  await says('1:1 문의')
  return state
}

async function write() {
  await fill('이름 또는 교육기관명', '한빛')
  await fill('답변받을 이메일', 'a@example.com')
  await fill('문의 제목', '출석 화면')
  await fill('문의 내용', '출석 화면이 열리지 않습니다.')
  document.querySelector<HTMLElement>('[role="checkbox"]')!.click()
  await settled()
}
const solve = async () => {
  widget.callback('token')
  await settled()
}

it('sends after the bot check is solved, and is empty afterwards', async () => {
  const state = await openInquiry()
  await write()
  expect(button('문의 보내기').disabled).toBe(true)
  await solve()
  await press('문의 보내기')
  await vi.waitFor(() => expect(state.told).toBe('문의가 접수되었습니다. 입력하신 이메일로 답변해 드립니다.'))
  expect(server.world.rows(supportInquiries).rows).toMatchObject([
    { name: '한빛', category: 'feature', privacy_agreed: true, website: '', turnstile_token: 'token' },
  ])
  state.modelValue = true
  await says('1:1 문의')
  expect(field('문의 제목').value).toBe('')
})

it('asks before the window is closed with a message that has not been sent', async () => {
  const mayClose = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }))
  await openInquiry()
  expect(mayClose()).toBe(true)
  await write()
  expect(mayClose()).toBe(false)
})

it('shows an error at its field, requires a new bot check and keeps the input', async () => {
  const state = await openInquiry()
  await write()
  await solve()
  const errors = { email: '받을 수 없는 주소입니다.' }
  server.world.faults.push({ route: 'POST /common/support/inquiry/', status: 400, body: { errors } })
  await press('문의 보내기')
  await says(errors.email)
  await vi.waitFor(() => expect(document.activeElement).toBe(field('답변받을 이메일')))
  expect(button('문의 보내기').disabled).toBe(true)
  await press('취소')
  await settled()
  state.modelValue = true
  await settled()
  expect(field('문의 제목').value).toBe('출석 화면')
  state.modelValue = false
  await settled()
  Object.assign(state, { modelValue: true, initialValues: { ...GENERAL, subject: '다른 곳' } })
  await settled()
  expect(field('문의 제목').value).toBe('다른 곳')
})

it.each([
  [429, '문의가 연속으로 접수되었습니다. 잠시 후 다시 시도해 주세요.'],
  [503, '문의를 전송하지 못했습니다. 잠시 후 다시 시도해 주세요.'],
])('asks to wait after status %i', async (status, text) => {
  await openInquiry()
  await write()
  await solve()
  server.world.faults.push({ route: 'POST /common/support/inquiry/', status })
  await press('문의 보내기')
  await says(text)
})

it('does not take a maintenance page for a sent inquiry', async () => {
  const state = await openInquiry()
  await write()
  await solve()
  vi.stubGlobal('fetch', async () => new Response('<!DOCTYPE html>\n<title>점검 중</title>'))
  await press('문의 보내기')
  await says('문의가 접수되었는지 확인하지 못했습니다.')
  expect(state.told).toBe('')
})

it('shows the bot check again after it expired or failed to load', async () => {
  await openInquiry()
  await solve()
  widget['expired-callback']()
  await says('보안 확인이 만료되었습니다. 다시 확인해 주세요.')
  const { turnstile } = window
  delete window.turnstile
  const scripts: HTMLScriptElement[] = []
  vi.spyOn(document.head, 'append').mockImplementation((script) => void scripts.push(script as never))
  await press('다시 확인')
  scripts[0]!.dispatchEvent(new Event('error'))
  await says('보안 확인을 불러오지 못했습니다. 다시 확인해 주세요.')
  await press('다시 확인')
  expect(scripts[1]).not.toBe(scripts[0])
  window.turnstile = turnstile
  scripts[1]!.dispatchEvent(new Event('load'))
  await solve()
  expect(buttons('다시 확인')).toEqual([])
})
