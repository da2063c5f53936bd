import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { AppIcon, loadIcons } from './icons'

test('loads icons again after a failed connection', async () => {
  vi.useFakeTimers()
  const icon = mount(AppIcon, { props: { name: 'i-lucide-late' } })
  const read = vi
    .fn()
    .mockRejectedValueOnce(new Error('offline'))
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue({ init: (add: Function) => add('lucide:late', { body: '<path></path>' }) })
  await loadIcons(read)
  expect(icon.html()).not.toContain('path')
  await vi.advanceTimersByTimeAsync(3000 + 5999)
  expect(read).toHaveBeenCalledTimes(2)
  await vi.advanceTimersByTimeAsync(1)
  expect(icon.html()).toContain('path')
})

test('shows only icons with a name to screen readers', () => {
  const iconOf = (attrs: Record<string, string>) =>
    mount(AppIcon, { props: { name: 'i-lucide-star' }, attrs }).attributes()
  expect(iconOf({ 'aria-label': '즐겨찾기' })).toMatchObject({ role: 'img', 'aria-label': '즐겨찾기' })
  expect(iconOf({ 'aria-label': '즐겨찾기' })).not.toHaveProperty('aria-hidden')
  expect(iconOf({})).toMatchObject({ 'aria-hidden': 'true' })
})
