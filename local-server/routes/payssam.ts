import { outsidePage } from '../core/outsidePage'
import type { Subsystem } from '../core/server'
import { payssamConnections } from '../tables/payssam'

export default ((on) => {
  on('GET /payment/payssam/connection/', (call) => call.rows(payssamConnections).get(1))
  on('POST /payment/payssam/connection/', (call) => {
    const connection = call.rows(payssamConnections).get(1)
    const { action } = call.body
    if (action === 'disconnect') Object.assign(connection, { enabled: false, active: false })
    if (action !== 'apply') return connection
    Object.assign(connection, { requested: true, enabled: true, review_status: 'W' })
    const address = `/api/payssam/business/?center=${encodeURIComponent(call.center)}`
    return { url: new URL(address, call.http.req.url).href }
  })
  on(
    'GET /payssam/business/',
    ({ world, query }) => {
      const center = query.get('center')!
      const connection = world.rows(payssamConnections, center).get(1)
      const review_status = query.get('review')
      if (review_status)
        Object.assign(connection, {
          review_status,
          active: review_status === 'O',
          company_name: '한빛 태권도',
        })
      const to = (review: string) => `?${new URLSearchParams({ center, review })}`
      return outsidePage('결제선생 사업장', `심사 상태: ${connection.review_status}`, {
        '심사 요청': to('P'),
        '보완 요청 받기': to('S'),
        '심사 승인': to('O'),
        '창 닫기': 'javascript:close()',
      })
    },
    { open: true },
  )
}) satisfies Subsystem
