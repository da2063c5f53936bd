/*
 * Checks how `TableSearchInput` treats text that an input method is still composing, as when
 * Hangul syllables are typed, and how it clears its text. The tests imitate typing with
 * composition and key events, then compare what was emitted with what the input holds.
 */
import { expect, it, vi } from 'vitest'
import { mount } from '@vue/test-utils'
import ui from '@nuxt/ui/vue-plugin'
import TableSearchInput from './TableSearchInput.vue'

function setUp(modelValue = '') {
  const wrapper = mount(TableSearchInput, {
    props: { modelValue },
    global: { plugins: [ui] },
    attachTo: document.body,
  })
  const field = wrapper.get('input')
  return { wrapper, field, searches: () => wrapper.emitted('search')?.length ?? 0 }
}

// Some browsers end the composition before they send the Enter that confirmed it; that key press
// then carries only key code 229. Both forms must be ignored, and only the third, plain Enter
// searches.
it('doesn’t search when Enter completes a syllable', async () => {
  const { wrapper, field, searches } = setUp()
  await field.trigger('compositionstart')
  await field.setValue('하')
  await field.trigger('keydown', { key: 'Enter', isComposing: true })
  await field.trigger('compositionend')
  await field.trigger('keydown', { key: 'Enter', keyCode: 229 })
  expect(searches()).toBe(0)
  await field.trigger('keydown', { key: 'Enter' })
  expect(searches()).toBe(1)
  expect(wrapper.emitted('update:modelValue')).toEqual([['하']])
})

// Each change restarts the wait, so 500 ms after every step emits nothing. The text follows once
// 1000 ms have passed since "김".
it('emits a syllable that is left unfinished, after a moment', async () => {
  vi.useFakeTimers()
  const { wrapper, field } = setUp()
  await field.trigger('compositionstart')
  for (const text of ['ㄱ', '기', '김']) {
    await field.setValue(text)
    vi.advanceTimersByTime(500)
  }
  expect(wrapper.emitted('update:modelValue')).toBeUndefined()
  vi.advanceTimersByTime(500)
  expect(wrapper.emitted('update:modelValue')).toEqual([['김']])
  expect(field.element.value).toBe('김')
})

// Changing another prop redraws the component while `modelValue` is still empty, which must not
// overwrite the unfinished syllable.
it('keeps the syllable when its parent holds the text back', async () => {
  const { wrapper, field } = setUp('')
  await field.trigger('compositionstart')
  await field.setValue('한')
  await wrapper.setProps({ label: '이름 검색' })
  expect(field.element.value).toBe('한')
})

// Both handlers write to one array, which records their order.
it('clears the text before it emits `clear`, and keeps the focus', async () => {
  const order: string[] = []
  const wrapper = mount(TableSearchInput, {
    props: {
      modelValue: '김',
      'onUpdate:modelValue': (text: string) => order.push(`text "${text}"`),
      onClear: () => order.push('clear'),
    },
    global: { plugins: [ui] },
    attachTo: document.body,
  })
  await wrapper.get('[aria-label="검색 초기화"]').trigger('click')
  expect(order).toEqual(['text ""', 'clear'])
  expect(document.activeElement).toBe(wrapper.get('input').element)
  await wrapper.setProps({ modelValue: '' })
  expect(wrapper.get('[aria-label="검색 초기화"]').attributes()).toMatchObject({
    'aria-hidden': 'true',
    tabindex: '-1',
  })
})
