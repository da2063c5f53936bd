import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import BaseContactInput from './BaseContactInput.vue'

async function open(props: object = {}) {
  const sent: Record<string, unknown>[] = []
  const { wrapper } = await mountApp(BaseContactInput, {
    options: ['본인', '어머니'],
    ...props,
    'onUpdate:phone': (phone: string) => sent.push({ phone }),
    'onUpdate:relation': (relation: string) => sent.push({ relation }),
  })
  await flushPromises()
  return {
    sent,
    phone: wrapper.get<HTMLInputElement>('[aria-label="전화번호"]'),
    relation: wrapper.get('[aria-label="관계"]'),
  }
}

it('shows and sends the number with hyphens, at most eleven digits of it', async () => {
  const { sent, phone } = await open({ phone: '01012345678' })
  expect(phone.element.value).toBe('010-1234-5678')
  await phone.setValue('010-9999-88887')
  expect(sent).toEqual([{ phone: '010-9999-8888' }])
})

it('leaves a stored number alone that nobody has edited', async () => {
  const { sent, phone } = await open({ phone: '0505123456789' })
  await phone.trigger('blur')
  expect(sent).toEqual([])
})

it('suggests relations, takes others as typed, and empties the relation for "직접입력"', async () => {
  const { sent, relation } = await open({ relation: '어머니' })
  await relation.trigger('click')
  await flushPromises()
  const suggestions = [...document.querySelectorAll<HTMLElement>('[role="option"]')]
  expect(suggestions.map(({ textContent }) => textContent?.trim())).toEqual(['본인', '어머니', '직접입력'])
  suggestions[2]!.click()
  await flushPromises()
  await relation.setValue('외삼촌')
  expect(sent).toEqual([{ relation: '' }, { relation: '외삼촌' }])
})

it('emits a relation while its last syllable is being composed', async () => {
  const { sent, relation } = await open()
  const input = relation.element as HTMLInputElement
  await relation.trigger('compositionstart')
  input.value = '이모'
  input.dispatchEvent(new InputEvent('input', { bubbles: true, isComposing: true }))
  expect(sent).toEqual([{ relation: '이모' }])
})

it('takes a suggestion on Enter only when the user has moved to it', async () => {
  const { sent, relation } = await open({ options: ['조부모'] })
  await relation.trigger('click')
  for (const keys of [['Enter'], ['ArrowDown', 'Enter']]) {
    await relation.setValue('부모')
    await flushPromises()
    for (const key of keys) await relation.trigger('keydown', { key })
    await flushPromises()
  }
  expect(sent).toEqual([{ relation: '부모' }, { relation: '부모' }, { relation: '조부모' }])
})
