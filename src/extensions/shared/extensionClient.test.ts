import { effectScope } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useWrite } from '@/composables/useWrite'
import { apiClient } from '@/core/apiClient'
import { accessTokenCopy } from '@/core/session/authSession'
import * as download from '@/utils/download'
import { createExtensionClient, saveExtensionFile } from './extensionClient'

/** Collects the `request_id` of each request in `keys`. Each entry of `statuses` makes one request fail. */
function server() {
  const keys: string[] = []
  const statuses: number[] = []
  vi.spyOn(apiClient, 'request').mockImplementation(async ({ data }: any) => {
    keys.push(data.request_id)
    const status = statuses.shift()
    if (status === undefined) return { data: {} }
    throw Object.assign(new Error(), { isAxiosError: true, response: status ? { status } : undefined })
  })
  return { keys, statuses }
}

it.each([
  ['a refusal as well', undefined, [0, 500, 409, 408], 1],
  ['a time-out told by the server', (status: number) => status < 500, [0, 500, 408], 1],
  ['all but a refusal that ends it', (status: number) => status < 500, [0, 500, 409], 2],
])('repeats a write with the same key after %s', async (_case, endsWithRefusal, failures, different) => {
  const { keys, statuses } = server()
  statuses.push(...failures)
  const client = createExtensionClient('/grades/', { endsWithRefusal })
  for (const _ of failures) await client.write('A1', 'exams/', { title: '중간' }).catch(() => {})
  await client.write('A1', 'exams/', { title: '중간' })
  expect(new Set(keys).size).toBe(different)
})

it('makes a new key after success, and for another centre or body', async () => {
  const { keys } = server()
  const client = createExtensionClient('/grades/')
  await client.write('A1', 'exams/', { title: '중간' })
  await client.write('A1', 'exams/', { title: '중간' })
  await client.write('B2', 'exams/', { title: '중간' })
  await client.write('A1', 'exams/', { title: '중간' }, 'patch')
  expect(new Set(keys).size).toBe(4)
})

it('drops a key when its form is closed or the account changes', async () => {
  const { keys, statuses } = server()
  const { write } = createExtensionClient('/grades/')
  statuses.push(0, 0, 0, 0)
  const scope = effectScope()
  const form = scope.run(() => useWrite('x'))!
  onTestFinished(() => void (accessTokenCopy.value = ''))
  const sendAs = (user_id: number) => {
    // Set before each request: a late response from an earlier test may still change the session.
    accessTokenCopy.value = `x.${btoa(JSON.stringify({ user_id }))}.x`
    return form.run(() => write('A1', 'exams/', { title: '중간' }))
  }
  await sendAs(1)
  await sendAs(1)
  expect(keys[1]).toBe(keys[0])
  await sendAs(2)
  form.begin()
  await sendAs(2)
  scope.stop()
  await write('A1', 'exams/', { title: '중간' })
  expect(new Set(keys).size).toBe(4)
})

const ENTRIES = 'exams/1/entries/'
const PUBLISH = 'exams/1/publish/'
it.each([
  ['hidden meanwhile', true, PUBLISH, { unpublish: false }, 'post', { unpublish: true }],
  ['removed meanwhile', true, ENTRIES, { member_ids: [3] }, 'patch', { action: 'remove' }],
  ['published beside others', false, PUBLISH, { entries: [1] }, 'post', { entries: [2] }],
  ['created beside others', false, 'exams/', { title: '중간' }, 'post', { title: '기말' }],
] as const)(
  'makes a new key after the write was reversed: %s',
  async (_case, isNew, path, body, method, other) => {
    const { keys, statuses } = server()
    const client = createExtensionClient('/grades/')
    statuses.push(0)
    await client.write('A1', path, body).catch(() => {})
    await client.write('A1', path, other, method)
    await client.write('A1', path, body)
    expect(keys[2] !== keys[0]).toBe(isNew)
  },
)

it.each([
  ['12.20 대진표', 'application/pdf', '12.20 대진표.pdf'],
  ['사진', 'image/jpeg', '사진.jpg'],
  ['사진.JPEG', 'image/jpeg', '사진.JPEG'],
  ['참가 목록.xlsx', 'application/vnd.ms-excel', '참가 목록.xlsx'],
])('saves "%s" of the type %s as "%s"', async (name, type, expected) => {
  const save = vi.spyOn(download, 'saveFile').mockResolvedValue(undefined)
  await saveExtensionFile(new Blob(['x'], { type }), name)
  expect(save.mock.calls[0]![1]).toBe(expected)
})
