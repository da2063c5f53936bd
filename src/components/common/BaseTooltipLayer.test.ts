import { h } from 'vue'
import { expect, it, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import { button } from '../../../tests/page'
import BaseTooltipLayer from './BaseTooltipLayer.vue'

it.each([
  ['describes a button', undefined, true],
  ['leaves the description of a button', '조지호', false],
])('%s while its tooltip is shown', async (_case, description, isDescribed) => {
  const control = h('button', { 'aria-label': '탑승 취소', 'aria-description': description })
  await mountApp({ render: () => [control, h(BaseTooltipLayer)] })
  button('탑승 취소').focus()
  await vi.waitFor(() => expect(document.querySelector('[role=tooltip]')?.textContent).toBe('탑승 취소'))
  expect(button('탑승 취소').hasAttribute('aria-describedby')).toBe(isDescribed)
})
