import { expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { settled } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, field, fill, press, says } from '../../../tests/page'
import { ClientError } from '@/utils/clientError'
import ActionQuestion from './ActionQuestion.vue'

async function ask(send: (reason: string) => Promise<unknown>, more: object = {}) {
  const told: unknown[] = []
  const props = reactive({
    modelValue: true,
    title: '대회 취소',
    text: '공개한 결과를 숨깁니다.',
    label: '대회 취소',
    reason: { label: '취소 사유', awaited: true },
    send,
    ...more,
    'onUpdate:modelValue': (isOpen: boolean) => (props.modelValue = isOpen),
    onDone: (answer: unknown) => told.push(answer),
  })
  await mountApp(ActionQuestion, props, '/center/A1')
  await settled()
  return { props, told }
}

it('keeps the typed reason when its action fails, and reports success once', async () => {
  const send = vi.fn<(reason: string) => Promise<unknown>>()
  const { props, told } = await ask(send)
  expect(button('대회 취소').disabled).toBe(true)
  await fill('취소 사유', '  ')
  expect(button('대회 취소').disabled).toBe(true)
  await fill('취소 사유', '폭설')
  send.mockRejectedValueOnce(new ClientError('접수가 끝난 뒤에 취소할 수 있습니다.'))
  await press('대회 취소')
  await says('접수가 끝난 뒤에 취소할 수 있습니다.')
  expect(field('취소 사유').value).toBe('폭설')

  send.mockResolvedValueOnce('취소함')
  const confirm = button('대회 취소')
  confirm.click()
  confirm.click()
  await vi.waitFor(() => expect(told).toEqual(['취소함']))
  expect(send.mock.calls).toEqual([['폭설'], ['폭설']])

  props.modelValue = true
  await settled()
  expect(field('취소 사유').value).toBe('')
})

it('moves the focus to the reason when the server refuses it', async () => {
  let refuse = (_cause: unknown) => {}
  await ask(() => new Promise((_, fail) => (refuse = fail)), { reason: { label: '정정 사유' } })
  button('대회 취소').focus()
  await press('대회 취소')
  await new Promise(requestAnimationFrame)
  refuse({ response: { status: 400, data: { reason: ['사유를 입력해 주세요.'] } } })
  await says('사유를 입력해 주세요.')
  await vi.waitFor(() => expect(document.activeElement).toBe(field('정정 사유')))
})

it.each([
  ['wait', { isIdempotent: true }, [true, false]],
  ['are saved as well', { isIdempotent: true, staysEditable: true }, [false, false]],
])(
  'after a request without a response, further edits %s, and a second one locks nobody out',
  async (_case, more, locked) => {
    await ask(() => Promise.reject(new Error('Network Error')), more)
    await fill('취소 사유', '폭설')
    const isLocked = async () => {
      await press('대회 취소')
      await settled()
      return field('취소 사유').closest('fieldset')!.disabled
    }
    expect([await isLocked(), await isLocked()]).toEqual(locked)
  },
)

it('asks before a typed reason is lost', async () => {
  const { props } = await ask(async () => undefined)
  await press('돌아가기')
  expect(props.modelValue).toBe(false)
  props.modelValue = true
  await settled()
  await fill('취소 사유', '폭설')
  await press('돌아가기')
  await says('저장하지 않고 나갈까요?')
  expect(props.modelValue).toBe(true)
  await press('나가기')
  expect(props.modelValue).toBe(false)
})
