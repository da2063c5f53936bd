/*
 * Tests the shared extension frame with the real gate component, a memory router and the local
 * server. `open` signs in, goes to an address and mounts the routes; the returned `go` moves on
 * and reports where the router landed. Small stand-alone screens log their creation and removal in
 * `drawn`, which shows whether a screen was blocked, kept or drawn again. Tool switches are
 * changed directly in the server's table, and a focus event on the window makes the page notice.
 */
import { mount } from '@vue/test-utils'
import { getActivePinia } from 'pinia'
import { defineComponent, h, onBeforeUnmount } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import ui from '@nuxt/ui/vue-plugin'
import { request } from '@/api/request'
import AppQuestions from '@/components/common/AppQuestions.vue'
import { apiClient } from '@/core/apiClient'
import { guardInput } from '@/core/session/unsavedInput'
import { toolUsage } from '../../../local-server/tables/tools'
import { settled, useLocalServer } from '../../../tests/localServer'
import { button, buttons, press, says } from '../../../tests/page'
import { extensionRoute } from './frame'

const server = useLocalServer()
const text = () => document.body.textContent
/**
 * Returns the stored row itself, so setting `enabled` on it changes what the server answers next.
 */
const switchOf = (tool: string) => server.world.rows(toolUsage, 'A1').rows.find((row) => row.tool === tool)!
const comeBack = async () => {
  window.dispatchEvent(new Event('focus'))
  await settled()
}

/**
 * `+name` marks a creation and `-name` a removal, in the order they happen.
 */
const drawn: string[] = []
beforeEach(() => {
  // Empties the array in place, because the screens hold on to this same array.
  drawn.splice(0)
  for (const tool of ['seat-lockers', 'portfolios']) switchOf(tool).enabled = false
})
/** A screen that records when it is created and removed. */
const Screen = defineComponent({
  props: { name: String },
  // `name` is read once at creation. An instance that is reused for another route therefore keeps
  // its first name and logs nothing.
  setup({ name }) {
    drawn.push(`+${name}`)
    onBeforeUnmount(() => drawn.push(`-${name}`))
    return () => h('p', `화면 ${name}`)
  },
})
const screen = (path: string, name: string, meta = {}) => ({ path, component: Screen, props: { name }, meta })

async function open(address: string, account = 'owner') {
  await server.signIn(account)
  const center = {
    path: '/center/:code',
    component: RouterView,
    children: [
      extensionRoute('assignments', [screen('', 'list'), screen('new', 'form')]),
      extensionRoute('evaluation-sheets', [
        screen('', 'sheets', { toolWorkspace: 'sheets' }),
        screen(':id', 'sheet', { toolWorkspace: 'sheets' }),
      ]),
      extensionRoute('seat-lockers', [screen('', 'lockers')]),
      extensionRoute('portfolios', [screen('', 'works')]),
      { ...screen('extensions', 'all'), name: 'ExtensionsList' },
    ],
  }
  const router = createRouter({ history: createMemoryHistory(), routes: [center] })
  await router.push(address)
  // `AppQuestions` is mounted next to the pages so that questions to the user appear in the
  // document and can be answered with `press`.
  const wrapper = mount(() => [h(RouterView), h(AppQuestions)], {
    attachTo: document.body,
    global: { plugins: [getActivePinia()!, router, ui] },
  })
  onTestFinished(() => wrapper.unmount())
  await settled()
  // Returns the final address, including what the router added or dropped, without the centre's
  // prefix: `/center/A1/extensions/assignments` becomes `/assignments`, and the catalogue itself
  // becomes an empty string.
  const go = async (to: string) => {
    await router.push(to)
    await settled()
    return router.currentRoute.value.fullPath.replace('/center/A1/extensions', '')
  }
  return { router, go }
}

it('blocks a tool that the centre does not use, and says who can start it', async () => {
  const { go } = await open('/center/A1/extensions/seat-lockers', 'staff')
  expect(text()).toContain('아직 사용을 시작하지 않았습니다.')
  expect(text()).toContain('센터 관리자가 사용을 시작하고 권한을 설정하면 이용할 수 있어요.')
  // Staff get no button to start the tool, and the screen behind the gate is never created.
  expect([buttons(/시작/), drawn]).toEqual([[], []])

  await go('/center/A1/extensions/assignments')
  expect(drawn).toEqual(['+list'])
  switchOf('assignments').enabled = false
  await comeBack()
  // The switch is read again when the window regains focus, and a screen without unsaved input is
  // removed at once.
  expect(drawn).toEqual(['+list', '-list'])
})

it('keeps a half-written form open until it is left, although a colleague has stopped its tool', async () => {
  const { go } = await open('/center/A1/extensions/assignments/new')
  // Reports unsaved input for the whole test. The function that `guardInput` returns is run at the
  // end, so the registration does not reach other tests.
  onTestFinished(guardInput({ isUnsaved: () => true, release: () => {} }))
  switchOf('assignments').enabled = false
  await comeBack()
  // No `-form` follows: the form stays and a notice appears. The gate closes only after the form
  // has been left.
  expect(drawn).toEqual(['+form'])
  expect(text()).toContain('이 도구의 사용이 중단되어')
  await go('/center/A1/extensions/assignments')
  expect(text()).toContain('아직 사용을 시작하지 않았습니다.')
})

it('opens the list of extensions if starting the tool needs a set-up', async () => {
  await open('/center/A1/extensions/portfolios')
  expect(button('확장기능 목록에서 시작').getAttribute('href')).toBe('/center/A1/extensions')
  expect(buttons('사용 시작')).toEqual([])
})

it.each([
  ['in one press', () => {}, '화면 lockers'],
  ['when a colleague was first', () => (switchOf('seat-lockers').enabled = true), '화면 lockers'],
  ['when the answer is lost', () => fault({ lost: true }), '화면 lockers'],
  [
    'not at a fault of the server',
    () => fault({ status: 500 }),
    '사용을 시작하지 못했습니다. 다시 시도해 주세요.',
  ],
  ['not when refused', () => fault({ status: 403, body: { detail: '권한 없음' } }), '권한 없음'],
])('an administrator starts a tool in place: %s', async (_case, happen, outcome) => {
  await open('/center/A1/extensions/seat-lockers')
  await press('사용 시작')
  // Runs between the two presses, so the fault or the colleague's change is in place before the
  // second one sends the request.
  happen()
  await press('사용 시작')
  await says(outcome)
})
/**
 * Declared below the table that uses it, which works because the table's callbacks run only once
 * the tests do.
 */
const fault = (how: object) => server.world.faults.push({ route: 'PATCH /tools/usage/{id}/', ...how })

it('ignores a response about the switch that is older than a change', async () => {
  await open('/center/A1/extensions/seat-lockers')
  // Holds back the answer to a look at the switch. It is released, as a failure, only after the
  // tool has been started.
  const look = server.hold('GET /tools/usage/{id}/', { status: 500 })
  window.dispatchEvent(new Event('focus'))
  // Makes sure the look was sent before the change; otherwise it would not be the older of the
  // two.
  await look.asked
  await press('사용 시작')
  await press('사용 시작')
  await says('화면 lockers')
  look.release()
  await settled()
  // A lone `+lockers` shows that the late failure neither removed the screen nor drew it again.
  expect(drawn).toEqual(['+lockers'])
})

// Within one tool the lesson follows along, even to the same path, unless the link names
// `lesson_context` itself, be it empty. Another tool drops it. `member` follows from the list to a
// record, but a link to the list itself replaces it.
it.each([
  ['/assignments?lesson_context=5', '/assignments/new', '/assignments/new?lesson_context=5'],
  ['/assignments?lesson_context=5', '/assignments/new?lesson_context=', '/assignments/new?lesson_context='],
  ['/assignments?lesson_context=5', '/assignments?page=2#end', '/assignments?page=2&lesson_context=5#end'],
  ['/assignments?lesson_context=5', '/seat-lockers', '/seat-lockers'],
  ['/evaluation-sheets?member=3', '/evaluation-sheets/8', '/evaluation-sheets/8?member=3'],
  ['/evaluation-sheets?member=3', '/evaluation-sheets?page=2', '/evaluation-sheets?page=2'],
])('from %s the link %s leads to %s', async (from, to, landing) => {
  const { go } = await open(`/center/A1/extensions${from}`)
  expect(await go(`/center/A1/extensions${to}`)).toBe(landing)
})

it('leaves a lesson by Back although it was added to the address later', async () => {
  // The visits are the catalogue, the list, the form and the list with a lesson, so three steps
  // back must reach the catalogue. An extra history entry made while adding the lesson would leave
  // the last step short of it.
  const { router, go } = await open('/center/A1/extensions')
  for (const address of ['', '/new', '?lesson_context=5'])
    await go(`/center/A1/extensions/assignments${address}`)
  const left = vi.fn()
  router.afterEach(({ path }) => left(path.split('/').at(-1)))
  for (let step = 0; step < 3; step++) {
    router.back()
    await settled()
  }
  expect(left.mock.lastCall).toEqual(['extensions'])
})

it('draws a screen again for another lesson, but not within its workspace', async () => {
  const { go } = await open('/center/A1/extensions/evaluation-sheets?lesson_context=5')
  await go('/center/A1/extensions/evaluation-sheets/8?page=2')
  // Both screens share the workspace `sheets` and the lesson 5 is carried over, so the first
  // instance is reused for the record.
  expect(drawn).toEqual(['+sheets'])
  await go('/center/A1/extensions/evaluation-sheets/8?lesson_context=6')
  // Lesson 6 differs from 5, so the shared workspace no longer keeps the instance.
  expect(drawn).toEqual(['+sheets', '-sheets', '+sheet'])
})

it('limits the requests of the tool to the lesson in the address, as long as the tool is open', async () => {
  const { go } = await open('/center/A1/extensions/assignments?lesson_context=5')
  // Answers each request with the `lesson_context` it finally carried, without reaching the
  // server.
  apiClient.defaults.adapter = async (config) => ({
    config,
    data: config.params?.lesson_context ?? '',
    status: 200,
    statusText: '',
    headers: {},
  })
  // Asks for lesson 9 on purpose: a 5 in the result means that the open tool replaced the
  // parameter.
  const lessonOf = (path: string, center = 'A1') =>
    request.get(center, path, { params: { lesson_context: 9, page: 1 } })
  const asked = () =>
    Promise.all([
      lessonOf('/tools/assignments/'),
      lessonOf('/tools/assignment-members/'),
      lessonOf('/tools/assignment-members/7/'),
      lessonOf('/evaluation-sheets/'),
      lessonOf('/tools/assignments/', 'B2'),
    ])
  // The tool's two lists are limited to lesson 5. A single member, another tool's list and another
  // centre keep the 9 they asked for.
  expect(await asked()).toEqual([5, 5, 9, 9, 9])
  await go('/center/A1/extensions')
  expect(await asked()).toEqual([9, 9, 9, 9, 9])
})
