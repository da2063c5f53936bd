import { expect, it, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { readMember } from '@/api/members'
import { apiClient } from '@/core/apiClient'
import { settled, useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import type { Person } from '@/utils/namesakes'
import { useDistinctNames } from './useDistinctNames'

const server = useLocalServer()
const names = () => document.querySelector('main')!.textContent

async function show(people: Person[]) {
  const rows = ref(people)
  const list = defineComponent(() => {
    const distinctName = useDistinctNames(rows, (row) => row)
    return () => h('main', rows.value.map(distinctName).join(' '))
  })
  await mountApp(list, {}, '/center/A1/member')
  return rows
}

it('puts a number or a birthday behind a name only where two people have it', async () => {
  await server.signIn()
  const rows = await show([
    { id: 1, name: '정도윤', number: '0012' },
    { id: 2, name: '정도윤 ', number: '', birth: '2016-03-02' },
    { id: 3, name: '정도윤', number: '' },
    { id: 4, name: '김하늘', number: '0015' },
    { id: '4', name: '김하늘', number: '0015' },
    // A sibling with the same id: people without a record have their phone number as id.
    { id: 1, name: '정하린', number: '0012' },
  ])
  expect(names()).toBe('정도윤(0012) 정도윤(2016.03.02) 정도윤 김하늘 김하늘 정하린')
  rows.value = rows.value.slice(0, 1)
  await vi.waitFor(() => expect(names()).toBe('정도윤'))
})

it('loads numbers once, only for members who share a name, and shows the names meanwhile', async () => {
  await server.signIn()
  const { name, member_id: number } = await readMember('A1', 15)
  const same = [
    { id: 15, name },
    { id: 9999, name },
    { id: 1, name: '김하늘' },
  ]
  const answer = server.hold('GET /member/')
  const rows = await show(same)
  expect(names()).toBe(`${name} ${name} 김하늘`)
  answer.release()
  await vi.waitFor(() => expect(names()).toBe(`${name}(${number}) ${name} 김하늘`))
  const requests = vi.spyOn(apiClient, 'request')
  rows.value = [...same]
  await settled()
  expect(requests).not.toHaveBeenCalled()
})

it('loads numbers again after a failure when the network returns', async () => {
  await server.signIn()
  const { name, member_id: number } = await readMember('A1', 15)
  server.world.faults = [{ route: 'GET /member/', status: 500 }]
  await show([
    { id: 15, name },
    { id: 9999, name },
  ])
  await settled()
  expect(names()).toBe(`${name} ${name}`)
  window.dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(names()).toBe(`${name}(${number}) ${name}`))
})

it('shows only the name to users who may not read members', async () => {
  await server.signIn('member')
  await show([
    { id: 15, name: '정도윤' },
    { id: 16, name: '정도윤' },
  ])
  await settled()
  expect(names()).toBe('정도윤 정도윤')
})
