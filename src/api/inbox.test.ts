import { expect, it } from 'vitest'
import { apiClient } from '@/core/apiClient'
import { useLocalServer } from '../../tests/localServer'
import { listInbox, listMoreInbox } from './inbox'

const server = useLocalServer()
const ALL = { search: '', source: 'all' } as const

it('reads page after page', async () => {
  await server.signIn('member')
  const first = await listInbox(ALL)
  const second = await listMoreInbox(first.next)
  expect(first.count).toBeGreaterThan(200)
  expect(new Set([...first.rows, ...second.rows].map(({ id }) => id)).size).toBe(40)
})

it.each(['https://elsewhere.example/api/notification/inbox/?page=2', '/api/notification/inbox/?page=2'])(
  'requests the next page only from the service itself: %s',
  async (next) => {
    await server.signIn('member')
    const asked: string[] = []
    const listener = apiClient.interceptors.request.use((request) => {
      asked.push(request.url!)
      return request
    })
    const { rows } = await listMoreInbox(next).finally(() => apiClient.interceptors.request.eject(listener))
    expect(asked).toEqual(['http://local-server/api/notification/inbox/?page=2'])
    expect(rows).toHaveLength(20)
  },
)
