import { expect, it } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { mountApp } from '../../tests/mountApp'
import { useListScrollRestoration, useListViewReset, useListViewState } from './useListViewState'

const user = ref('owner')
let search = ref('')
let forgetView: ReturnType<typeof useListViewReset>
const List = defineComponent({
  setup() {
    search = ref('')
    forgetView = useListViewReset()
    useListViewState('table:members', { search })
    return () => h('p', search.value)
  },
})
const Layout = defineComponent({
  setup() {
    const route = useRoute()
    const container = ref<HTMLElement>()
    useListScrollRestoration(useRouter(), route, container, () => [user.value])
    return () =>
      h('main', { ref: container }, route.path.endsWith('/member') ? h(List, { key: route.path }) : 'detail')
  },
})

async function openLayout() {
  const { wrapper, router } = await mountApp(Layout)
  const main = wrapper.find('main').element as HTMLElement
  const visit = async (address: string) => {
    await router.push(address)
    await nextTick()
    await nextTick()
  }
  return { main, visit }
}

it('restores a list’s search and scroll position, per address', async () => {
  const { main, visit } = await openLayout()
  await visit('/center/A1/member?status=all')
  search.value = '김'
  main.scrollTop = 300
  await visit('/center/A1/member?status=all&help=lists')
  expect(main.scrollTop).toBe(300)
  await visit('/center/A1/dashboard')
  expect(main.scrollTop).toBe(0)

  await visit('/center/A1/member?saved=1&status=all&member_id=3&consultation=7')
  expect([search.value, main.scrollTop]).toEqual(['김', 300])
  main.scrollTop = 0
  main.append(document.createElement('p'))
  await new Promise(requestAnimationFrame)
  await new Promise(requestAnimationFrame)
  expect(main.scrollTop).toBe(300)
  main.dispatchEvent(new Event('wheel'))
  main.scrollTop = 120
  main.append(document.createElement('p'))
  await new Promise(requestAnimationFrame)
  await new Promise(requestAnimationFrame)
  expect(main.scrollTop).toBe(120)

  // The same screen under another address has a memory of its own.
  search.value = '이'
  await visit('/center/A1/member?status=past')
  search.value = '박'
  await visit('/center/A1/member?status=all')
  expect(search.value).toBe('이')

  // After `forgetView`, the address opens with the current search instead of its remembered one.
  forgetView({ query: { status: 'past' } })
  await visit('/center/A1/member?status=past')
  expect(search.value).toBe('이')
})

it('opens the next empty form at its top, and keeps the place when a form changes its own address', async () => {
  const { main, visit } = await openLayout()
  await visit('/center/A1/payment/create')
  main.scrollTop = 300
  await visit('/center/A1/payment/create?member_id=3')
  expect(main.scrollTop).toBe(300)
  await visit('/center/A1/payment')
  await visit('/center/A1/payment/create')
  expect(main.scrollTop).toBe(0)
})

it('forgets everything when somebody else signs in, and the oldest address after thirty', async () => {
  const { visit } = await openLayout()
  for (let page = 0; page <= 30; page++) {
    await visit(`/center/${page}/member`)
    search.value = `search ${page}`
  }
  await visit('/center/2/member')
  expect(search.value).toBe('search 2')
  await visit('/center/0/member')
  expect(search.value).toBe('')
  user.value = 'other'
  await visit('/center/2/member')
  expect(search.value).toBe('')
})
