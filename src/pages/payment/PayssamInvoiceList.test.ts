import { expect, it, vi } from 'vitest'
import { payssamInvoices } from '../../../local-server/tables/payssam'
import { defineComponent, h } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import { useListScrollRestoration } from '@/composables/useListViewState'
import { apiClient } from '@/core/apiClient'
import PayssamInvoiceList from './PayssamInvoiceList.vue'

const server = useLocalServer()
const LIST = 'GET /payment/payssam/invoices/'
const text = () => document.body.textContent.replace(/\s+/g, ' ')
const invoices = (center = 'B2') => server.world.rows(payssamInvoices, center)

/** The frame around every page, which remembers the state of lists. */
const Frame = defineComponent({
  setup() {
    const route = useRoute()
    useListScrollRestoration(useRouter(), route, null, () => '')
    return () => route.name === 'PayssamInvoiceList' && h(PayssamInvoiceList)
  },
})

async function open({ center = 'B2', query = '' } = {}) {
  await server.signIn('owner', center)
  const asked = vi.spyOn(apiClient, 'request')
  const { router } = await mountApp(Frame, {}, `/center/${center}/payment/invoices${query}`)
  await settled()
  const pages = () =>
    asked.mock.calls
      .filter(([{ url }]) => url === '/payment/payssam/invoices/')
      .map(([{ params }]) => params as Record<string, unknown>)
      .map(({ page, page_size, ordering }) => [page, page_size, ordering])
  return { router, pages }
}

it.each(['?page=0', '?page=-3', '?page=abc', ''])(
  'opens the first page with "%s" in the address',
  async (query) => {
    const { pages } = await open({ query })
    expect(pages()).toEqual([[1, 20, '-created_at']])
  },
)

it('keeps the page in the address, and sends one request when the order changes on a later page', async () => {
  const [first] = invoices().rows
  for (let i = 0; i < 50; i++) {
    const { id: _id, ...copy } = first!
    invoices().add({ ...copy, member_name: `회원 ${i}` })
  }
  const { router, pages } = await open({ query: '?page=3&from=list' })
  expect(text()).toContain('총 60건')
  await press('금액 정렬')
  await settled()
  await press('다음 페이지')
  await settled()
  expect(pages()).toEqual([
    [3, 20, '-created_at'],
    [1, 20, 'amount'],
    [2, 20, 'amount'],
  ])
  expect(router.currentRoute.value.query).toEqual({ page: '2', from: 'list' })

  // Coming back from an invoice shows the list as it was left.
  await router.push('/center/B2/payment/invoices/1')
  await settled()
  await router.push('/center/B2/payment/invoices?from=list&page=2')
  await settled()
  expect(pages().slice(3)).toEqual([[2, 20, 'amount']])
  await press('다음 페이지')
  await settled()
  expect(pages().at(-1)).toEqual([3, 20, 'amount'])
})

it('shows invoices of a centre that can no longer send any, also in unknown states', async () => {
  Object.assign(invoices('A1').get(2), { state: 'X9', created_at: 'soon' })
  await open({ center: 'A1' })
  await says(
    '새 청구서를 보내려면 환경설정에서 연동을 완료해 주세요. 이전 청구서의 상태는 계속 확인할 수 있습니다.',
  )
  expect(buttons('청구서 보내기')).toEqual([])
  const rowOf = (id: number) =>
    [...document.querySelectorAll('tbody tr')].find((row) => row.querySelector(`a[href$="/invoices/${id}"]`))!
      .textContent
  expect(rowOf(2)).toMatch(/테스트.*X9.*—/)
  expect(rowOf(4)).toContain('수납 조정 확인 필요')
  expect(rowOf(9)).not.toContain('테스트')
})

it('offers a new invoice to people who may send one, and names the test environment', async () => {
  await open()
  expect(button('청구서 보내기').getAttribute('href')).toBe('/center/B2/payment/invoices/create')
  expect(text()).toMatch(/테스트 환경입니다\. 테스트용 \S+으로 청구·수납 반영을 확인해 주세요\./)
})

it('says what could not be loaded, and offers no file of it', async () => {
  server.world.faults.push({ route: LIST, status: 503 })
  await open()
  await says('청구 내역을 불러오지 못했습니다.')
  expect(text()).not.toContain('총 10건')
  await press('다시 시도')
  await says('총 10건')
})
