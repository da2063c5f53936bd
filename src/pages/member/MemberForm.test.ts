import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { memberPage } from '@/api/members'
import MemberForm from './MemberForm.vue'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'

const server = useLocalServer()

async function open(address: string, account = 'owner') {
  const user = await server.signIn(account)
  const { router } = await mountApp(MemberForm, {}, `/center/A1/member/${address}`)
  await vi.waitFor(() => expect(button('저장').disabled).toBe(false))
  return { user, router }
}
const button = (label: string) =>
  [...document.querySelectorAll('button')].findLast((one) => one.textContent?.trim() === label)!
const field = (label: string) => {
  const { htmlFor } = [...document.querySelectorAll('label')].find(
    (one) => one.textContent?.trim() === label,
  )!
  return document.getElementById(htmlFor) as HTMLInputElement
}
async function type(label: string, text: string) {
  const input = field(label)
  input.value = text
  input.dispatchEvent(new Event('input', { bubbles: true }))
  await flushPromises()
}
const shown = (text: string) => vi.waitFor(() => expect(document.body.textContent).toContain(text))
const registered = async (name: string) => (await memberPage({ search: name })).results

test('registers a member once, however often the button is pressed', async () => {
  const { router } = await open('create')
  await type('이름', '윤새별')
  button('저장').click()
  button('저장').click()
  await shown('회원 등록 완료')
  const [member, ...others] = await registered('윤새별')
  expect([member!.status, others]).toEqual(['이용중', []])
  button('납부 등록').click()
  await vi.waitFor(() =>
    expect(router.currentRoute.value.fullPath).toBe(`/center/A1/payment/create?member_id=${member!.id}`),
  )
})
