import { flushPromises, mount } from '@vue/test-utils'
import { createMemoryHistory, createRouter, createWebHashHistory, RouterView } from 'vue-router'
import { defineComponent, h, nextTick, reactive, ref } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import ui from '@nuxt/ui/vue-plugin'
import AppQuestions from '@/components/common/AppQuestions.vue'
import { useFormLeaveGuard, useModalLeaveGuard, type FormLeaveGuardOptions } from './useFormLeaveGuard'
import { useFormReturn } from './useFormReturn'
import { press } from '../../tests/page'

const empty = { render: () => null }

/** Opens a form at /form inside a real router. Returns its guard. */
async function openForm<Guard>(useGuard: () => Guard) {
  let guard!: Guard
  const Form = defineComponent({
    setup() {
      guard = useGuard()
      return () => null
    },
  })
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/form/:id?', component: Form },
      { path: '/:all(.*)*', component: empty },
    ],
  })
  await router.push('/form')
  const Root = () => [h(RouterView), h(AppQuestions)]
  const wrapper = mount(Root, { attachTo: document.body, global: { plugins: [router, ui] } })
  onTestFinished(() => wrapper.unmount())
  await flushPromises()
  return { guard, router, at: () => router.currentRoute.value.fullPath }
}
const question = () => document.body.textContent?.includes('저장하지 않고 나갈까요?')
const openGuarded = (options: FormLeaveGuardOptions) => openForm(() => useFormLeaveGuard(options))

it('takes loaded values as the saved state, and isn’t dirty when they are typed again', async () => {
  const form = reactive({ name: '', file: undefined as File | undefined })
  const ready = ref(false)
  const { guard } = await openGuarded({ source: () => form, ready })
  form.name = '김하나'
  expect(guard.dirty.value).toBe(false)
  ready.value = true
  await nextTick()
  const steps: [() => unknown, boolean][] = [
    [() => {}, false],
    [() => (form.name = '김하늘'), true],
    [() => (form.name = '김하나'), false],
    [() => (form.file = new File(['a'], 'a.txt')), true],
    [() => guard.reset(), false],
    [() => (form.file = new File(['a'], 'a.txt')), true],
  ]
  for (const [step, dirty] of steps) {
    step()
    expect(guard.dirty.value, String(step)).toBe(dirty)
  }
})

it('keeps typed changes dirty when the record is loaded again, unless the user has discarded them', async () => {
  const form = reactive({ name: '', note: '' })
  const ready = ref(true)
  const { guard } = await openGuarded({ source: () => form, ready })
  const readAgain = async (name: string) => {
    ready.value = false
    form.name = name
    ready.value = true
    await nextTick()
    await nextTick()
  }
  await readAgain('김하나')
  expect(guard.dirty.value).toBe(false)
  form.note = '땅콩 알레르기'
  await readAgain('김하늘')
  expect(guard.dirty.value).toBe(true)

  const answer = guard.canLeave()
  await flushPromises()
  await press('나가기')
  expect(await answer).toBe(true)
  await readAgain('김하늘')
  expect(guard.dirty.value).toBe(false)
})

it('asks before leaving, stays on "계속 작성" and leaves on "나가기", once per navigation', async () => {
  const form = reactive({ name: '' })
  const { router, at } = await openGuarded({ source: form })
  form.name = '김'
  await router.push('/form?tab=2')
  expect(at()).toBe('/form?tab=2')

  void router.push('/list')
  await flushPromises()
  expect(question()).toBe(true)
  await press('계속 작성')
  expect(at()).toBe('/form?tab=2')

  const removeRedirect = router.beforeResolve((to) => to.path !== '/list' || '/login')
  void router.push('/list')
  await flushPromises()
  await press('나가기')
  removeRedirect()
  expect(at()).toBe('/login')
})

it('blocks leaving while saving and allows it after the save', async () => {
  const form = reactive({ name: '' })
  const busy = ref(false)
  const onBlocked = vi.fn()
  const { guard, router, at } = await openGuarded({ source: form, busy, onBlocked })
  const mayClose = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }))
  expect(mayClose()).toBe(true)
  form.name = '김'
  busy.value = true
  expect(mayClose()).toBe(false)
  const closing = Object.defineProperty(new Event('beforeunload'), 'returnValue', {
    value: '',
    writable: true,
  })
  window.dispatchEvent(closing)
  expect(closing.returnValue).toBe(true)
  await router.push('/list')
  expect([at(), onBlocked.mock.calls.length, question()]).toEqual(['/form', 1, false])
  guard.markSaved()
  expect(mayClose()).toBe(true)
  await router.push('/list')
  expect(at()).toBe('/list')
})

it('lets a dialog close only after the answer, and starts every opening unchanged', async () => {
  const form = reactive({ name: '' })
  const open = ref(false)
  const { guard } = await openForm(() => useModalLeaveGuard({ source: form, open }))
  form.name = '이전 값'
  guard.model.value = true
  await nextTick()
  guard.model.value = false
  expect(open.value).toBe(false)

  guard.model.value = true
  await nextTick()
  form.name = '새 값'
  guard.model.value = false
  await flushPromises()
  await press('계속 작성')
  expect(open.value).toBe(true)
  guard.model.value = false
  await flushPromises()
  await press('나가기')
  expect(open.value).toBe(false)
})

it.each([
  ['/center/a/member?page=3', '/center/a/member?page=3'],
  ['/center/b/member', '/fallback'],
])('a form opened from %s returns to %s, also after a page failed to load', async (from, target) => {
  const history = createWebHashHistory()
  let goBack = () => {}
  const Form = defineComponent(() => {
    goBack = useFormReturn('/fallback') as () => void
    return () => null
  })
  const router = createRouter({
    history,
    routes: [
      { path: '/center/:code/member/create', component: Form },
      { path: '/center/:code/member', component: empty },
      { path: '/:all(.*)*', component: empty },
    ],
  })
  await router.push(from)
  await router.push('/center/a/member/create')
  const wrapper = mount(RouterView, { global: { plugins: [router] } })
  onTestFinished(() => {
    wrapper.unmount()
    history.destroy()
  })
  const failed = vi.fn()
  router.onError(failed)
  const stop = router.beforeResolve(() => Promise.reject(new Error('Importing a module script failed.')))
  await Promise.resolve(goBack()).catch(() => {})
  await vi.waitFor(() => expect(failed).toHaveBeenCalledOnce())
  stop()
  await vi.waitFor(() => {
    goBack()
    expect(router.currentRoute.value.fullPath).toBe(target)
  })
})
