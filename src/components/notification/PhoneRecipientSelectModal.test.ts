import { defineComponent, h, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { members } from '../../../local-server/tables/members'
import { prospects } from '../../../local-server/tables/prospects'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../tests/page'
import PhoneRecipientSelectModal from './PhoneRecipientSelectModal.vue'

const server = useLocalServer()
const PEOPLE: [string, string][] = [
  ['김하늘', '010-1111-0001'],
  ['이바다', '01011110002'],
  ['Anna', '01011110003'],
  ['무번호', ''],
  ['유선', '02-1234-5678'],
]
const search = () => document.querySelector<HTMLInputElement>('[aria-label="이름 또는 전화번호 검색"]')!
const rows = () => [...document.querySelectorAll<HTMLButtonElement>('.tick-row')]

async function open(former = '') {
  await server.signIn()
  const rowsOf = (kind: string, left: string) =>
    PEOPLE.map(([name, tel], at) => ({
      id: at + 1,
      member_id: String(1001 + at),
      name: `${kind}${name}`,
      tel,
      tags: [],
      lesson_schedules: [],
      linked_users: [],
      status: name === former ? left : '이용중',
    }))
  server.world.rows(members, 'A1').rows.splice(0, Infinity, ...(rowsOf('', '이용종료') as never[]))
  server.world.rows(prospects, 'A1').rows.splice(0, Infinity, ...(rowsOf('예비 ', '종료') as never[]))
  const isOpen = ref(true)
  const confirmed = vi.fn()
  const host = defineComponent({
    render: () =>
      h(PhoneRecipientSelectModal, {
        centerCode: 'A1',
        modelValue: isOpen.value,
        'onUpdate:modelValue': (now: boolean) => (isOpen.value = now),
        onConfirm: confirmed,
      }),
  })
  await mountApp(host, {}, '/center/A1/notification/send')
  await vi.waitFor(() => expect(rows()).toHaveLength(5))
  return { isOpen, confirmed }
}

test('returns people of both kinds once, in the order of their selection', async () => {
  const { isOpen, confirmed } = await open()
  expect(rows().map((row) => row.disabled)).toEqual([false, false, false, true, true])
  await press(/^이바다/)
  await press('예비 회원')
  await press(/^예비 김하늘/)
  await press('회원')
  await press(/^김하늘/)
  await says('2명 선택')
  await says('(전체 3명)')
  const add = button('추가 (3)')
  add.click()
  add.click()
  expect(confirmed).toHaveBeenCalledExactlyOnceWith([
    { name: '이바다', tel: '01011110002', source: 'member', members: [{ id: '2', name: '이바다' }] },
    { name: '예비 김하늘', tel: '01011110001', source: 'prospect' },
    { name: '김하늘', tel: '01011110001', source: 'member', members: [{ id: '1', name: '김하늘' }] },
  ])
  await settled()
  isOpen.value = true
  await settled()
  expect(button('추가 (0)').disabled).toBe(true)
})

test('asks before a selection is lost', async () => {
  const { isOpen } = await open()
  await press(/^이바다/)
  await press('취소')
  await press('계속 작성')
  await says('추가 (1)')
  await press('전체 해제')
  await press('취소')
  expect(isOpen.value).toBe(false)
})

test('"select all" selects everybody found on all pages, except former members', async () => {
  await open('Anna')
  await press('전체 선택')
  await says('2명 선택')
  await press('예비 회원')
  await press('전체 선택')
  await says('(전체 4명)')
  await says('예비 Anna종료')
  await press('회원')
  await press(/^Anna.*이용종료/)
  await says('3명 선택')
  await fill(search(), 'anna')
  buttons('전체 해제')[0]!.click()
  await says('2명 선택')
  await fill(search(), '1111-0002')
  expect(rows().map((row) => row.textContent)).toEqual(['이바다1002010-1111-0002'])
  await fill(search(), '없는 이름')
  await says('검색 결과 없음')
  expect(button('전체 선택').disabled).toBe(true)
})

test('nothing can be added until the numbers are loaded', async () => {
  const { isOpen } = await open()
  isOpen.value = false
  await settled()
  server.world.faults = [{ route: 'GET /member/prospect/', status: 500 }]
  isOpen.value = true
  await says('전화번호를 불러오지 못했습니다.')
  await says('총 —명')
  expect(buttons(/^추가/)[0]).toHaveProperty('disabled', true)
  await press('다시 시도')
  await vi.waitFor(() => expect(rows()).toHaveLength(5))
})
