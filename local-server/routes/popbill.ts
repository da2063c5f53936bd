import { outsidePage } from '../core/outsidePage'
import type { Subsystem } from '../core/server'
import { table } from '../core/store'
import { settingsOf } from './centerSettings'

/** The numbers that a centre has registered with the message service. */
export const senderNumbers = table('sender numbers', () => [
  { id: 1, number: '023124567' },
  { id: 2, number: '01029548813' },
])

export default ((on) => {
  on('POST /notification/check-popbill/', ({ world, center }) => {
    settingsOf(world, center).is_popbill_linked = true
    return { is_linked: true }
  })
  on('GET /notification/sender-numbers/', (call) => ({
    items: call.rows(senderNumbers).rows.map(({ number }) => ({ number })),
  }))
  on('GET /notification/sender-number-mgt-url/', ({ http, center }) => ({
    url: new URL(`/api/popbill/numbers/?center=${encodeURIComponent(center)}`, http.req.url).href,
  }))
  on(
    'GET /popbill/numbers/',
    ({ world, query }) => {
      const { rows } = world.rows(senderNumbers, query.get('center')!)
      if (query.has('add')) rows.push({ id: rows.length + 1, number: `0700000${1000 + rows.length}` })
      const address = new URLSearchParams({ center: query.get('center')!, add: '1' })
      return outsidePage('발신번호 관리', rows.map(({ number }) => number).join('<br>'), {
        '번호 등록': `?${address}`,
        '창 닫기': 'javascript:close()',
      })
    },
    { open: true },
  )
}) satisfies Subsystem
