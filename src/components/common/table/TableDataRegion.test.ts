/*
 * Takes `TableDataRegion` through its states in one run, by changing a reactive object that its
 * parent passes on: loaded, refreshing, failed, then loading without content. The order matters,
 * because each step starts from what the previous one left.
 */
import { DOMWrapper } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick, reactive } from 'vue'
import { mountApp } from '../../../../tests/mountApp'
import TableDataRegion from './TableDataRegion.vue'

const page = new DOMWrapper(document.body)
const rows = () => page.find('[data-rows]')

it('keeps rows visible but inert while newer ones load, and returns the focus', async () => {
  const props = reactive({ pending: false, hasContent: true, error: '', onRetry: vi.fn() })
  const content = () => h('button', { 'data-rows': '' }, '다음')
  await mountApp(defineComponent({ render: () => h(TableDataRegion, props, content) }))
  // Keeping the element itself lets the later `toBe` show that refreshing neither replaced the
  // button nor lost its focus.
  const button = rows().element as HTMLElement
  button.focus()

  props.pending = true
  await nextTick()
  expect(rows().element.closest('[inert]')).not.toBeNull()
  expect(page.get('[role=status]').text()).toBe('최신 정보 확인 중')
  // Browsers remove the focus from inert content.
  button.blur()
  props.pending = false
  await vi.waitFor(() => expect(document.activeElement).toBe(button))

  // An error replaces the rows although `hasContent` is still true.
  props.error = '목록을 불러오지 못했습니다.'
  await nextTick()
  expect(rows().exists()).toBe(false)
  await page.get('[role=alert] button').trigger('click')
  expect(props.onRetry).toHaveBeenCalledOnce()

  // The error stays set here, so this shows that loading takes precedence over it.
  Object.assign(props, { pending: true, hasContent: false })
  await nextTick()
  expect(page.text()).not.toContain(props.error)
  expect(page.get('[role=status]').text()).toBe('목록 불러오는 중')
})
