import { flushPromises, mount } from '@vue/test-utils'
import { defineComponent, h, ref } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { expect, it, onTestFinished, vi } from 'vitest'
import ui from '@nuxt/ui/vue-plugin'
import AppQuestions from '@/components/common/AppQuestions.vue'
import { openQuestions } from '@/core/overlay/ask'
import { press, says } from '../../../tests/page'
import { useToolLeaveGuard } from './useToolLeaveGuard'

async function open() {
  const [dirty, busy, onBlocked] = [ref(true), ref(false), vi.fn()]
  let guard!: ReturnType<typeof useToolLeaveGuard>
  const Editor = defineComponent({
    setup() {
      guard = useToolLeaveGuard(dirty, busy, { onBlocked })
      return () => null
    },
  })
  const routes = [
    { path: '/sheets/:id', component: Editor },
    { path: '/:all(.*)*', component: { render: () => null } },
  ]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push('/sheets/1?lesson_context=5&member=3')
  const Root = () => [h(RouterView), h(AppQuestions)]
  const wrapper = mount(Root, { attachTo: document.body, global: { plugins: [router, ui] } })
  onTestFinished(() => wrapper.unmount())
  const go = async (address: string) => {
    void router.push(address)
    await flushPromises()
    return openQuestions.size > 0
  }
  return { dirty, busy, onBlocked, guard, go, at: () => router.currentRoute.value.fullPath }
}

it.each([
  ['/sheets/1?lesson_context=5&member=3&page=2&help=start', false],
  ['/sheets/1?lesson_context=5&member=4', true],
  ['/sheets/1?lesson_context=&member=3', true],
  ['/sheets/2?lesson_context=5&member=3', true],
  ['/elsewhere', true],
])('asks before unsaved text is left for %s: %s', async (address, asks) => {
  const { go } = await open()
  expect(await go(address)).toBe(asks)
})

it('stays while work is running, and lets one confirmed change through', async () => {
  const { dirty, busy, onBlocked, guard, go, at } = await open()
  busy.value = true
  dirty.value = false
  expect([await go('/elsewhere'), onBlocked.mock.calls.length, at()[1]]).toEqual([false, 1, 's'])
  busy.value = false
  dirty.value = true
  const answer = guard.canLeave()
  await says('저장하지 않은 내용이 사라집니다.')
  await press('계속 작성')
  expect(await answer).toBe(false)
  await go('/sheets/2')
  await press('나가기')
  expect(at()).toBe('/sheets/2')
  expect(await go('/sheets/3')).toBe(true)
  await press('계속 작성')
  guard.complete()
  expect([await go('/elsewhere'), at()]).toEqual([false, '/elsewhere'])
})
