import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { cardNumber } from '@/api/cardNumber'
import { gradeEntries } from '../../../../local-server/tables/grades'
import { members } from '../../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, chooseFiles, fill, press, says } from '../../../../tests/page'
import { gradeManagementApi } from '../api'
import ImportModal from './ImportModal.vue'

const IMPORT = 'POST /grade-management/exams/{id}/import/'
const server = useLocalServer()
// The list renders rows only if it has a height.
beforeEach(() => void vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(400))
afterEach(() => void vi.restoreAllMocks())

async function open(initialPaste = '') {
  await server.signIn()
  const people = server.world.rows(members, 'A1').rows
  people[6]!.member_id = cardNumber('00007')
  const told: string[] = []
  const props = reactive({
    modelValue: true,
    code: 'A1',
    exam: await gradeManagementApi.exam('A1', '1'),
    initialPaste,
    'onUpdate:modelValue': (isOpen: boolean) => (props.modelValue = isOpen),
    onDone: (message: string) => told.push(message),
    onOutdated: () => told.push('outdated'),
  })
  await mountApp(ImportModal, props, '/center/A1/extensions/grade-management/1')
  await says('내용 확인')
  return { told, props }
}
const english = () =>
  server.world
    .rows(gradeEntries, 'A1')
    .rows.filter(({ exam }) => exam === 1)
    .slice(5, 11)
    .map(({ answers }) => answers['1']!.score)
const tick = async (label: string) => {
  const row = [...document.querySelectorAll('li')].find((one) => one.textContent.includes(label))
  row!.querySelector<HTMLElement>('[role=checkbox]')!.click()
  await settled()
}

it('imports exactly the ticked rows, once, even if the request gets no response', async () => {
  const numbers = ['1006', '00007', '1008', '1009', '1010', '1011', '7']
  const { told } = await open(
    ['회원번호\t영어', ...numbers.map((one, at) => `${one}\t${at + 50}`)].join('\n'),
  )
  await press('내용 확인')
  await says('적용 가능 6행 · 오류·변경 없음 1행')
  expect(english()).toEqual(Array(6).fill(null))
  for (const row of ['1행', '3행', '6행']) await tick(row)
  server.world.faults.push({ route: IMPORT, lost: true })
  await press('선택한 3행 적용')
  await says('다시 눌러도 한 번만 처리됩니다.')
  // Unticking a row and ticking it again must not change the repeated request.
  await tick('2행')
  await tick('2행')
  await press('선택한 3행 적용')
  await vi.waitFor(() =>
    expect(told).toEqual(['3명 · 3개 성적을 가져왔습니다. 내용을 확인하고 확정해 주세요.']),
  )
  expect(english()).toEqual([null, '51', null, '53', '54', null])
})

it('leaves out rows whose name differs from the stored one until the user ticks them', async () => {
  const { name } = server.world.rows(members, 'A1').get(8)
  await open(`회원번호\t성명\t영어\n1008\t${name} (초3)\t70\n1009\t다른 아이\t80`)
  await press('내용 확인')
  await says('(파일에는 다른 아이)')
  await tick('2행')
  await says('선택한 2행 적용')
})

it('imports neither of two rows for the same child and subject', async () => {
  await open('회원번호\t영어\n00007\t80\n1008\t70\n00007\t90')
  await press('내용 확인')
  await says('적용 가능 1행 · 오류·변경 없음 2행')
  await says('3행과 회원·과목이 같습니다.')
  await says('1행과 회원·과목이 같습니다.')
})

it('keeps choice and preview after a refusal, clears them for other input, and has the page load again', async () => {
  const { told, props } = await open('회원번호\t영어\n00007\t80')
  await press('내용 확인')
  await says('미입력 → 80점')
  server.world.faults.push({ route: IMPORT, status: 409, body: { detail: '시험이 변경되었습니다.' } })
  await press('선택한 1행 적용')
  await says('시험이 변경되었습니다.')
  expect(button('선택한 1행 적용').disabled).toBe(false)
  await fill('정정 사유', '재채점')
  expect(button('선택한 0행 적용').disabled).toBe(true)
  await press('취소')
  await press('나가기')
  await vi.waitFor(() => expect(told).toEqual(['outdated']))
  expect(props.modelValue).toBe(false)
})

it('reads CSV files of Korean spreadsheet programs, and refuses files above 5 MB', async () => {
  await open()
  await press('엑셀·CSV 파일')
  const choose = async (content: BlobPart) => {
    await vi.waitFor(() => chooseFiles([new File([content], '성적.csv')]))
    await press('내용 확인')
  }
  await choose(new Uint8Array(5 * 1024 * 1024 + 1))
  await says('5MB 이하 파일을 선택해 주세요.')
  // "회원번호,영어" in CP949.
  const headings = [0xc8, 0xb8, 0xbf, 0xf8, 0xb9, 0xf8, 0xc8, 0xa3, 0x2c, 0xbf, 0xb5, 0xbe, 0xee]
  await choose(new Uint8Array([...headings, ...new TextEncoder().encode('\r\n00007,88\r\n')]))
  await says('미입력 → 88점')
})
