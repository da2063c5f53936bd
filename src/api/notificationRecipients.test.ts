import { expect, it, vi } from 'vitest'
import { listNotificationRecipients } from './notificationRecipients'
import { request } from './request'

it('loads any number of phone numbers, at most a thousand per request', async () => {
  const asked: number[] = []
  vi.spyOn(request, 'post').mockImplementation(async (_center, _path, body) => {
    const { member_ids } = body as { member_ids: string[] }
    asked.push(member_ids.length)
    return { results: member_ids.map((id) => ({ id, name: '', tel: null })) }
  })
  const ids = Array.from({ length: 2001 }, (_, id) => `${id}`)
  expect((await listNotificationRecipients('A1', ids)).map(({ id }) => id)).toEqual(ids)
  expect(asked).toEqual([1000, 1000, 1])
})
