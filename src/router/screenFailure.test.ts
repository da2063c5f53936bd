import { DOMWrapper, flushPromises } from '@vue/test-utils'
import { h } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { mountApp } from '../../tests/mountApp'
import { answerScreenFailures } from './screenFailure'

const gone = () => Promise.reject(new TypeError('Failed to fetch dynamically imported module: /a.js'))
const openPage = vi.fn()

beforeEach(() => {
  openPage.mockClear()
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

it.each([
  ['the server answers', '/', true, ['/members?tab=memo'], 0],
  ['the server is out of reach', '/', false, [], 1],
  ['it is the first screen of the page', undefined, true, [], 1],
])('a screen cannot be fetched and %s', async (_case, start, answers, opened, notices) => {
  await mountApp(() => h('main'))
  vi.stubGlobal('fetch', () => (answers ? Promise.resolve({ ok: true }) : Promise.reject(new TypeError())))
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component: { render: () => null } },
      { path: '/members', component: gone },
    ],
  })
  answerScreenFailures(router, openPage)
  if (start) await router.push(start)
  await router.push('/members?tab=memo').catch(() => {})
  await flushPromises()
  expect(openPage.mock.calls.flat()).toEqual(opened)
  await vi.dynamicImportSettled()
  await flushPromises()
  expect(new DOMWrapper(document.body).findAll('[data-slot=description]')).toHaveLength(notices)
})

it('does not open a page for somebody who is leaving, and shows a message if they stay', async () => {
  await mountApp(() => h('main'))
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  vi.stubGlobal('fetch', () => Promise.resolve({ ok: true }))
  const leave = () => Promise.resolve(window.dispatchEvent(new Event('beforeunload'))).then(gone)
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component: { render: () => null } },
      { path: '/left', component: leave },
      { path: '/members', component: gone },
    ],
  })
  answerScreenFailures(router, openPage)
  await router.push('/')
  await router.push('/left').catch(() => {})
  await flushPromises()
  expect(openPage).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(3000)
  expect(document.body.textContent).toContain('화면을 불러오지 못했습니다.')
  await router.push('/members').catch(() => {})
  await flushPromises()
  expect(openPage).toHaveBeenCalledWith('/members')
})
