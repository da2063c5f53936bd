import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import { useLocalServer } from '../../../tests/localServer'
import { button } from '../../../tests/page'
import AddressSearchModal from './AddressSearchModal.vue'

const server = useLocalServer()
beforeEach(() => server.signIn())

const dialog = () => document.querySelector<HTMLElement>('[role="dialog"]')!

const shows = (text: string) => vi.waitFor(() => expect(dialog().textContent).toContain(text))

async function search(keyword: string) {
  const input = dialog().querySelector('input')!
  input.value = keyword
  input.dispatchEvent(new Event('input'))
  await flushPromises()
  dialog()
    .querySelector('form')!
    .dispatchEvent(new Event('submit', { cancelable: true }))
}

async function open() {
  const events: unknown[] = []
  await mountApp(AddressSearchModal, {
    modelValue: true,
    onSelect: (address: string) => events.push(address),
    onSelectDetails: (details: object) => events.push(details),
    'onUpdate:modelValue': (isOpen: boolean) => events.push(isOpen),
  })
  await flushPromises()
  return events
}

it('hands over the chosen address with its postal code, then closes', async () => {
  const events = await open()
  await shows('예) 테헤란로 123')
  await search('새솔동 120-1')
  const address = '경기도 화성시 새솔동 120-1'
  await shows(address)
  expect(dialog().querySelector('li button')?.textContent).toContain('지번')
  button(new RegExp(`${address}$`)).click()
  await vi.waitFor(() => expect(events).toEqual([address, { address, zipcode: '18200' }, false]))
})

it('pages through the results of the last search while another keyword is typed', async () => {
  await open()
  await search('새솔로')
  await shows('1 / 2')
  expect(button('이전').disabled).toBe(true)
  const input = dialog().querySelector('input')!
  input.value = '다른 곳'
  input.dispatchEvent(new Event('input'))
  button('다음').click()
  await shows('2 / 2')
  expect(dialog().querySelectorAll('li')).toHaveLength(8)
})

it('shows an error until the keyword changes, and repeats the same search', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  await open()
  server.world.faults = [{ route: 'GET /common/address/search/', status: 500 }]
  await search('새솔로')
  await shows('잠시 후 다시 시도해 주세요.')
  button('다시 시도').click()
  await shows('1 / 2')
  await search('없는 곳')
  await shows('검색 결과 없음')
})
