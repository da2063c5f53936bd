import { expect, it, onTestFinished, vi } from 'vitest'
import { h } from 'vue'
import { mountApp } from '../../../tests/mountApp'
import { notices } from '../../../tests/page'
import { tellFieldObjections } from './fieldObjections'

it.each([
  [{ required: true }, '', '이름: 입력해 주세요.'],
  [{ required: true, type: 'checkbox' }, '', '이름: 선택해 주세요.'],
  [{ type: 'email' }, 'kim', '이름: 이메일 주소를 확인해 주세요.'],
  [{ type: 'number', min: 3 }, '2', '이름: 3 이상으로 입력해 주세요.'],
])('explains in our own words why a field is invalid (%j, "%s")', async (attributes, value, text) => {
  onTestFinished(tellFieldObjections())
  const send = vi.fn((event: Event) => event.preventDefault())
  await mountApp(() =>
    h('form', { onSubmit: send }, [
      h('label', { for: 'first' }, '이름'),
      h('input', { ...attributes, id: 'first', value }),
      h('input', { 'aria-label': '나이', required: true }),
    ]),
  )
  const form = document.querySelector('form')!
  const invalid = vi.fn((event: Event) => event.defaultPrevented)
  form.addEventListener('invalid', invalid, { capture: true })
  form.requestSubmit()
  await vi.waitFor(() => expect(notices()).toEqual([text]))
  expect(document.activeElement?.id).toBe('first')
  expect(invalid).toHaveReturnedWith(true)
  expect(send).not.toHaveBeenCalled()
})
