/*
 * Runs `usePersonSearch` without a component: `start` calls it inside an effect scope with
 * reactive options, and `server` keeps requests open until a test settles them. Starting with
 * `active` true already sends a request for the empty text if there is a `fetchPage` and no
 * minimum length, so the first entry of `asked` belongs to the opening. Fake timers stand in for
 * the pause in typing. The tests share `scope`, which has to be replaced before each of them.
 */
import { effectScope, nextTick, reactive, ref } from 'vue'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { FetchPersonPage, PersonSearchPage, PersonSearchQuery } from '@/utils/personSearch'
import { usePersonSearch, type PersonSearchOptions } from './usePersonSearch'

let scope = effectScope()
beforeEach(() => {
  vi.useFakeTimers()
  // A stopped scope can't run anything again: `run` would return `undefined`, and `start` relies
  // on a result.
  scope = effectScope()
})
// Disposes the watchers and runs `invalidate`, so a pending typing pause doesn't outlive its test.
afterEach(() => scope.stop())

const people = (count: number) => Array.from({ length: count }, (_, id) => ({ id, name: `${id}` }))
function start(given: PersonSearchOptions, isActive = true) {
  // Tests assign to `options` later. On a plain object the watcher of `scopeKey` and `query`
  // wouldn't notice.
  const options = reactive(given) as PersonSearchOptions
  const active = ref(isActive)
  const notify = vi.fn()
  return { options, active, notify, source: scope.run(() => usePersonSearch(options, notify, active))! }
}
/** A server whose requests the test answers, in any order. */
function server() {
  const asked: { query: PersonSearchQuery; answer: (page: PersonSearchPage) => void; fail: () => void }[] = []
  // Disregards the abort signal, so a cancelled request can still answer or fail late.
  const fetchPage: FetchPersonPage = (query) =>
    new Promise((answer, reject) => asked.push({ query, answer, fail: () => reject(new Error()) }))
  return { asked, fetchPage }
}

// Page 2 is requested in each case. The second answer names page 1, which wins; the others name no
// page, so 2 stays.
it.each<[string, PersonSearchPage, number, number, number]>([
  ['a plain list', people(12), 12, 12, 2],
  ['a page', { results: people(20), count: 45, page: 1 }, 20, 45, 1],
  ['a page without its number', { results: people(3), count: 23 }, 3, 23, 2],
  ['a count alone', { count: 0 }, 0, 0, 2],
])('reads %s', async (_form, answer, rows, count, page) => {
  const { source, notify } = start({ fetchPage: async () => answer })
  await source.changePage(2)
  expect([source.rows.value.length, source.count.value, source.page.value]).toEqual([rows, count, page])
  expect(notify).toHaveBeenLastCalledWith('loaded', { results: source.rows.value, count, page })
})

describe('typing', () => {
  it('sends one request for the whole text, starting with the first page', async () => {
    const { asked, fetchPage } = server()
    const { source } = start({ fetchPage, query: { kind: 'member' }, pageSize: 30 })
    for (const text of ['김', '김서', '김서연 ']) source.find(text)
    // Loading is shown during the pause already, before the request is sent.
    expect(source.loading.value).toBe(true)
    vi.advanceTimersByTime(250)
    // `slice(1)` drops the opening request. Each `find` restarts the pause, so only the last text
    // is sent, without its trailing space.
    expect(asked.slice(1).map(({ query }) => query)).toEqual([
      { kind: 'member', search: '김서연', page: 1, page_size: 30 },
    ])
  })

  it('waits until the text has the minimum length', () => {
    const { asked, fetchPage } = server()
    const { source } = start({ fetchPage, minSearchLength: 2 })
    source.find('김')
    vi.advanceTimersByTime(250)
    // The opening sends nothing either, because the empty text is also shorter than 2.
    expect([asked.length, source.loading.value]).toEqual([0, false])
  })
})

it('ignores responses and errors of an earlier search', async () => {
  const { asked, fetchPage } = server()
  const { source } = start({ fetchPage })
  source.find('가', true)
  source.find('나', true)
  // Request 0 is the opening, 1 is '가' and 2 is '나', the only one not cancelled.
  asked[2]!.answer(people(1))
  await nextTick()
  asked[0]!.answer(people(9))
  asked[1]!.fail()
  await vi.runAllTimersAsync()
  expect([source.rows.value.length, source.error.value, source.loading.value]).toEqual([1, '', false])
})

it('starts again for other people and at every opening, but not for an equal query', async () => {
  const { asked, fetchPage } = server()
  const { options, active, source } = start({ fetchPage, query: { kind: 'a' }, scopeKey: 'A1' })
  source.find('김', true)
  // A new object with equal content gives the same JSON text, so the watcher stays quiet.
  options.query = { kind: 'a' }
  expect(asked).toHaveLength(2)
  options.query = { kind: 'b' }
  options.scopeKey = 'B2'
  // The watcher is synchronous, so two assignments in a row send two requests, and both clear the
  // text '김'.
  expect(asked.slice(2).map(({ query }) => [query.kind, query.search])).toEqual([
    ['b', ''],
    ['b', ''],
  ])
  active.value = false
  expect(source.loading.value).toBe(false)
  active.value = true
  expect(asked).toHaveLength(5)
})

it('says whom to ask for a missing permission', async () => {
  const { source } = start({ fetchPage: () => Promise.reject({ response: { status: 403, data: {} } }) })
  await source.load()
  expect(source.error.value).toBe('대상을 볼 권한이 없습니다. 센터 관리자에게 권한을 요청해 주세요.')
})

it('reports a failure and can load again', async () => {
  let isDown = true
  const fetchPage = async () => (isDown ? Promise.reject(new Error()) : people(2))
  const { source } = start({ fetchPage })
  await source.load()
  expect(source.error.value).toBe('대상을 불러오지 못했습니다. 다시 시도해 주세요.')
  isDown = false
  await source.load()
  expect([source.error.value, source.rows.value.length]).toEqual(['', 2])
})
