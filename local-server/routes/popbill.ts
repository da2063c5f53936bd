/*
 * Answers requests about message templates and sender numbers, and provides the outside page on
 * which numbers are added. That page is open and takes the centre from its query, so the
 * management link has to carry it. A number added there appears in the centre's sender number
 * list.
 */
import type { AlimTalkTemplate } from '../../src/api/automaticMessages'
import { outsidePage } from '../core/outsidePage'
import type { Subsystem } from '../core/server'
import { settingsOf } from '../tables/centerSettings'
import { senderNumbers } from '../tables/popbill'

/** Sample templates for KakaoTalk messages. The last one has a variable that the server doesn't know. */
const TEMPLATES: AlimTalkTemplate[] = [
  {
    templateCode: 'A-101',
    templateName: '출석 안내',
    template: '#{이름} #{호칭}이 #{출석시간}에 출석했습니다.\n\n#{상호명}',
  },
  {
    templateCode: 'B-202',
    templateName: '교육비 안내',
    content: '[교육비 안내]\n이름 : #{이름}\n납부금액 : #{금액}\n납부계좌 : #{계좌}\n\n#{상호명}',
  },
  { templateCode: 'C-303', templateName: '하차 안내', contents: '#{학생명} 님이 차량에서 내렸습니다.' },
]

export default ((on) => {
  on('GET /notification/templates/', () => TEMPLATES)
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
      // Both values use the length before the push: with two numbers stored, the new one gets id 3
      // and ends in 1002.
      if (query.has('add')) rows.push({ id: rows.length + 1, number: `0700000${1000 + rows.length}` })
      // Following this link opens the same page with add set, which registers one more number for
      // the same centre.
      const address = new URLSearchParams({ center: query.get('center')!, add: '1' })
      return outsidePage('발신번호 관리', rows.map(({ number }) => number).join('<br>'), {
        '번호 등록': `?${address}`,
        '창 닫기': 'javascript:close()',
      })
    },
    { open: true },
  )
}) satisfies Subsystem
