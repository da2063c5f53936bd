import { AxiosError } from 'axios'
import { beforeEach, expect, it } from 'vitest'
import { apiClient } from '@/core/apiClient'
import { authSession } from '@/core/session/authSession'
import { useLocalServer } from '../../tests/localServer'
import { readDataAhead, request } from './request'

const server = useLocalServer()
const rows = (center = 'A1', page = 1) => request.get(center, '/member/', { params: { page } })

let asked: string[] = []
let failing = 0
beforeEach(async () => {
  localStorage.clear()
  history.replaceState(null, '', '/center/A1/member')
  await server.signIn()
  apiClient.defaults.adapter = async (config) => {
    const { method, url, headers, params } = config
    asked.push([method, url, headers.get('X-Center-Code'), params?.page].join(' '))
    if (failing-- > 0) throw new AxiosError('offline', AxiosError.ERR_NETWORK, config)
    return { data: asked.length, status: 200, statusText: '', headers: {}, config }
  }
})

/** Opens a page by its address and sends its requests. */
async function open(read: () => Promise<unknown>) {
  asked = []
  readDataAhead()
  const ahead = [...asked]
  const answer = await read()
  window.dispatchEvent(new Event('pagehide'))
  return { ahead, answer, asked }
}

it.each([
  ['the same', rows, 1],
  ['other filters', () => rows('A1', 2), 2],
  ['another centre', () => rows('B2'), 2],
  ['what has been changed since', () => request.post('A1', '/member/').then(() => rows()), 3],
  ['somebody else’s', () => (authSession.clear(), rows()), 2],
])('uses data that was loaded ahead only for the same request: %s', async (_what, read, requests) => {
  expect((await open(rows)).ahead).toEqual([])
  const again = await open(read)
  expect([again.ahead, again.asked.length, again.answer]).toEqual([['get /member/ A1 1'], requests, requests])
})

it.each([
  ['nothing on the page of one lesson, which adds the lesson to its requests', '7', 0],
  ['data after a save without a lesson', '', 1],
])('loads %s ahead', async (_what, lesson, count) => {
  await open(rows)
  history.replaceState(null, '', `/center/A1/member?lesson_context=${lesson}`)
  expect((await open(rows)).ahead).toHaveLength(count)
})

it('sends the request again if loading ahead has failed', async () => {
  await open(rows)
  failing = 1
  expect((await open(rows)).answer).toBe(2)
})

it.each(['/forms/A1-secret', '/reset-password/7/secret', '/index.html#/reset-password/7/secret'])(
  'stores no address that contains a key, and removes stored ones: %s',
  async (address) => {
    history.replaceState(null, '', address)
    localStorage.setItem('orvena:first-readings', JSON.stringify({ [`1 ${address}`]: [] }))
    await open(rows)
    expect(JSON.stringify({ ...localStorage })).not.toContain('secret')
  },
)
