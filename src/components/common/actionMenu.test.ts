import { h } from 'vue'
import { expect, it, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import { press, says } from '../../../tests/page'
import ActionMenu from './ActionMenu.vue'

it.each([
  ['drop-down', false],
  ['sheet of a phone', true],
])('groups its entries, and opens a window directly within the click: %s', async (_where, isNarrow) => {
  const real = window.matchMedia
  vi.spyOn(window, 'matchMedia').mockImplementation((query) =>
    query.startsWith('screen')
      ? Object.defineProperty(real(query), 'matches', { value: isNarrow })
      : real(query),
  )
  const done: string[] = []
  const items = [
    { label: '결과표', group: '출력', isImmediate: true, action: () => done.push('결과표') },
    { label: '결과 CSV', group: '출력', action: () => done.push('CSV') },
    { label: '심사 삭제', group: '관리', action: () => done.push('삭제') },
  ]
  await mountApp({
    render: () =>
      h(
        ActionMenu,
        { title: '심사 더보기', items },
        { default: ({ trigger }: any) => h('button', trigger, '더보기') },
      ),
  })
  await press('더보기')
  await says('관리')
  expect(document.body.textContent?.split('출력').length).toBe(2)

  const entry = (label: string) =>
    [...document.querySelectorAll<HTMLElement>('[role=menuitem], [role=dialog] button')].find(
      (one) => one.textContent?.trim() === label,
    )!
  entry('결과표').click()
  expect(done).toEqual(['결과표'])
})

it('runs an entry that is pressed as soon as a phone’s menu appears', async () => {
  const real = window.matchMedia
  vi.spyOn(window, 'matchMedia').mockImplementation((query) =>
    query.startsWith('screen') ? Object.defineProperty(real(query), 'matches', { value: true }) : real(query),
  )
  const action = vi.fn()
  await mountApp({
    render: () =>
      h(
        ActionMenu,
        { title: '심사 더보기', items: [{ label: '심사 삭제', action }] },
        { default: ({ trigger }: any) => h('button', trigger, '더보기') },
      ),
  })
  const watcher = new MutationObserver(() => {
    const entry = document.querySelector<HTMLElement>('[role=dialog] [data-slot=body] button')
    if (!entry) return
    watcher.disconnect()
    entry.click()
  })
  watcher.observe(document.body, { childList: true, subtree: true })
  await press('더보기')
  await vi.waitFor(() => expect(action).toHaveBeenCalledOnce(), 5000)
})
