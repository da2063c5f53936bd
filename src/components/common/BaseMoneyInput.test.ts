import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { mountApp } from '../../../tests/mountApp'
import BaseMoneyInput from './BaseMoneyInput.vue'

async function open(start: unknown, maxDigits = 10) {
  const amount = ref(start)
  const Form = defineComponent({
    render: () =>
      h(BaseMoneyInput, {
        modelValue: amount.value as number,
        'onUpdate:modelValue': (value) => (amount.value = value),
        label: '금액',
        maxDigits,
      }),
  })
  const { wrapper } = await mountApp(Form)
  const field = wrapper.get<HTMLInputElement>('[aria-label="금액"]')
  return { amount, field, input: field.element }
}

it.each([
  ['1234567', '1,234,567', 1_234_567],
  ['12,000원', '12,000', 12_000],
  ['12345678901', '1,234,567,890', 1_234_567_890],
  ['007', '7', 7],
  ['원', '', null],
  ['15만원', '150,000', 150_000],
  ['15~20만원', '5', 5],
  ['1000억', '5', 5],
  ['150,000.00', '150,000', 150_000],
  ['₩ 150,000.00 ', '150,000', 150_000],
  ['1월 수업료 120,000원', '5', 5],
])('takes the pasted text %s', async (pasted, shown, value) => {
  const { amount, input } = await open(5)
  input.value = pasted
  // Some phones report pasted text as typed.
  input.dispatchEvent(new InputEvent('input', { inputType: 'insertText', data: pasted, bubbles: true }))
  await flushPromises()
  expect([input.value, amount.value]).toEqual([shown, value])
})

it('shows what the model holds, and keeps all twelve digits of a large amount', async () => {
  expect((await open(-500)).input.value).toBe('500')
  expect((await open('40000.00')).input.value).toBe('40,000')
  const { amount, field, input } = await open(null, 12)
  expect(input.value).toBe('')
  await field.setValue('999999999999')
  expect(amount.value).toBe(999_999_999_999)
})

it('keeps the zeros of an amount whose first digit is being replaced', async () => {
  const { amount, field, input } = await open(1_000_000)
  const edit = async (value: string, caret: number, inputType: string) => {
    input.value = value
    input.setSelectionRange(caret, caret)
    input.dispatchEvent(new InputEvent('input', { inputType, bubbles: true }))
    await flushPromises()
  }
  input.focus()
  await edit(',000,000', 0, 'deleteContentForward')
  expect([input.value, input.selectionStart, amount.value]).toEqual(['000,000', 0, 0])
  await edit('2000,000', 1, 'insertText')
  expect([input.value, input.selectionStart, amount.value]).toEqual(['2,000,000', 1, 2_000_000])
  await edit(',000,000', 0, 'deleteContentBackward')
  await field.trigger('blur')
  expect(input.value).toBe('0')
})

it.each([
  ['1', '10', '1', 1, 1],
  ['1', '01', '1', 1, 1],
  ['₩ 120,000', '0₩ 120,000', '120,000', 7, 120_000],
  ['50,000', '50,0000', '50,000', 6, 50_000],
  ['a', 'a0', '0', 0, 0],
])('replaces a lone 0 by a number beside it: %s in %s', async (data, text, shown, caret, value) => {
  const { amount, input } = await open(0)
  input.focus()
  input.value = text
  // Chromium sometimes reports the caret where it was before the text came, and always before text that was dropped.
  input.setSelectionRange(0, 0)
  input.dispatchEvent(new InputEvent('input', { inputType: 'insertText', data, bubbles: true }))
  await flushPromises()
  expect([input.value, input.selectionStart, amount.value]).toEqual([shown, caret, value])
})

it.each([
  ['deletes the digit before a deleted comma', '1,234567', 5, null, ['123,567', 3, 123_567]],
  ['drops a typed letter', '1,234a,567', 6, 'a', ['1,234,567', 5, 1_234_567]],
])('%s, and keeps the caret there', async (_case, text, caret, data, expected) => {
  const { amount, input } = await open(1_234_567)
  input.focus()
  input.value = text
  input.setSelectionRange(caret, caret)
  const inputType = data ? 'insertText' : 'deleteContentBackward'
  input.dispatchEvent(new InputEvent('input', { inputType, data, bubbles: true }))
  await flushPromises()
  expect([input.value, input.selectionStart, amount.value]).toEqual(expected)
})

it.each([
  [
    ['3ㅁ', '3마', '3만', '3만 ', '3만 5', '3만 5ㅊ', '3만 5처', '3만 5천', '3만 5천ㅇ', '3만 5천원'],
    '35,000',
    35_000,
  ],
  [['15ㅇ', '15우', '15워', '15원'], '15', 15],
  [['ㅅ', '십', '십ㅁ', '십만', '십만원'], '', null],
])('reads an amount in words after it has been typed: %s', async (steps, shown, value) => {
  const { amount, field, input } = await open(null)
  input.focus()
  for (const text of steps) {
    input.value = text
    const isComposing = /[ㄱ-ㅎ가-힣]$/.test(text)
    input.dispatchEvent(new InputEvent('input', { isComposing, bubbles: true }))
    await flushPromises()
    expect(input.value).toBe(text)
  }
  await field.trigger('blur')
  expect([input.value, amount.value]).toEqual([shown, value])
})

it('shows the next amount after a form was sent with Enter, not the previous text', async () => {
  const { amount, input } = await open(null)
  input.value = '3만'
  input.dispatchEvent(new InputEvent('input', { isComposing: true, bubbles: true }))
  await flushPromises()
  expect(amount.value).toBe(30_000)
  amount.value = null
  await flushPromises()
  expect(input.value).toBe('')
})
