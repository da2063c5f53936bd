import { expect, it } from 'vitest'
import { request } from '@/api/request'
import { listOf } from '@/utils/listOf'
import { consultations } from '../../local-server/tables/consultations'
import { useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import { says } from '../../tests/page'
import { useCreation } from './useCreation'

const server = useLocalServer()

it.each([
  ['finds the earlier attempt among all records', -1, '이미 등록되어 있습니다'],
  ['asks when it may stand on a page that was not read', 20, '다시 등록할까요?'],
])('%s', async (_what, page_size, title) => {
  await server.signIn()
  const rows = () => server.world.rows(consultations, 'A1').rows.length
  const before = rows()
  const sent = { content: '첫 상담', tag_ids: [] }
  await mountApp({ render: () => null })
  const { create } = useCreation({
    find: async () => listOf(await request.get('A1', '/consultation/', { params: { page_size } })),
    show: () => {},
    repeat: () => {},
  })
  server.world.faults.push({ route: 'POST /consultation/', lost: true })
  const attempt = () => create(sent, () => request.post('A1', '/consultation/', sent))
  await expect(attempt()).rejects.toThrow('Network Error')
  await expect(attempt()).rejects.toThrow('An earlier attempt may have succeeded')
  await says(title)
  expect(rows()).toBe(before + 1)
})
