import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { listRegisteredMembers } from '@/api/members'
import { writeWorkbook, type WrittenCell } from '@/utils/workbook/write'
import { members } from '../../../../local-server/tables/members'
import { useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, chooseFiles, press, says } from '../../../../tests/page'
import { enterPhoneApp } from '../../../../tests/phoneApp'
import { workbookOf } from '../../../../tests/workbookOf'
import MemberBulkUploadModal from './MemberBulkUploadModal.vue'

const server = useLocalServer()
const page = () => document.body.textContent!.replace(/\s+/g, ' ')

async function choose(name: string, content: BlobPart, onUploaded = vi.fn(), account?: string) {
  await server.signIn(account)
  const dialog = { modelValue: true, onUploaded }
  await mountApp(MemberBulkUploadModal, dialog, '/center/A1/member')
  chooseFiles([new File([content], name)])
}

it('reports refused rows by their row number in the chosen file', async () => {
  const uploaded = vi.fn()
  const rows = [
    ['봄학기 명단'],
    [],
    ['회원번호', '이름'],
    ['필수 · 숫자', '필수'],
    ['9001', '하은'],
    ['가나', '서준'],
  ]
  await choose('명단.xlsx', writeWorkbook({ name: '명단', rows }), uploaded)
  await vi.waitFor(() => expect(page()).toContain('총 2건'))
  button('업로드').click()
  await vi.waitFor(() => expect(page()).toContain('6행 오류'))
  await flushPromises()
  expect(uploaded).toHaveBeenCalledOnce()
  expect(button('업로드').disabled).toBe(true)
})

const list = (...rows: WrittenCell[][]) => writeWorkbook({ name: '명단', rows })
const nameOf = async (number: string) =>
  (await listRegisteredMembers('A1')).find((member) => String(member.number) === number)?.name

it('asks before a row replaces a member with another person', async () => {
  await choose('명단.xlsx', list(['회원번호', '이름'], ['1001', '윤새봄'], ['9001', '하은']))
  const before = await nameOf('1001')
  await says(`${before} 수정`)
  await says('신규')
  await press('업로드')
  await says(`1001번: ${before} → 윤새봄`)
  await press('취소')
  expect([await nameOf('1001'), await nameOf('9001')]).toEqual([before, undefined])
  await press('업로드')
  await press('바꾸기')
  await says('회원 업로드 완료: 신규 1명, 수정 1명')
  expect([await nameOf('1001'), await nameOf('9001')]).toEqual(['윤새봄', '하은'])
})

it('shows how many members would be replaced when the numbers in a file have shifted', async () => {
  const rows = server.world.rows(members, 'A1')
  const lines = [1, 2, 3].map((id) => [String(1000 + id), String(rows.get(Math.max(1, id - 1)).name)])
  await choose('명단.xlsx', list(['회원번호', '이름'], ...lines))
  await says('총 3건')
  await press('업로드')
  await says(`1003번: ${rows.get(3).name} → ${rows.get(2).name}`)
  await says('총 2건')
})

it('asks before it overwrites corrections made before or after the file was chosen', async () => {
  const rows = server.world.rows(members, 'A1')
  const { name } = rows.change(1, { tel: '010-1111-1111', school: '한빛초' })
  await choose(
    '명단.xlsx',
    list(['회원번호', '이름', '전화번호', '학교/직장'], ['1001', name, '010-2222-2222', '한빛초']),
  )
  await says('등록된 정보가 바뀌는 사람: 1명')
  await says(`2행 ${name} 전화번호: 010-1111-1111 → 010-2222-2222`)
  rows.change(1, { school: '새빛초' })
  await press('업로드')
  await says(`2행 ${name} · 학교/직장: 새빛초 → 한빛초`)
  expect(page()).not.toContain(`${name} · 전화번호`)
  await press('그대로 업로드')
  await says('회원 업로드 완료: 수정 1명')
  expect(rows.get(1)).toMatchObject({ tel: '010-2222-2222', school: '한빛초' })
})

it('asks about a name corrected meanwhile, but not again about changes that the preview has shown', async () => {
  const rows = server.world.rows(members, 'A1')
  const { name } = rows.change(1, { tel: '010-1111-1111' })
  await choose('명단.xlsx', list(['회원번호', '이름', '전화번호'], ['1001', name, '010-2222-2222']))
  await says('등록된 정보가 바뀌는 사람: 1명')
  rows.change(1, { name: `${name}솔` })
  await press('업로드')
  await says(`1001번: ${name}솔 → ${name}`)
  expect(page()).not.toMatch(/2행 \S+ · 전화번호/)
})

it('asks before it restores a member deleted before or after the file was chosen', async () => {
  const rows = server.world.rows(members, 'A1')
  const [kept, deleted, later] = [1, 2, 4].map((id) => rows.get(id))
  rows.remove(deleted!.id)
  const lines = [kept!, deleted!, later!].map(({ member_id, name }) => [String(member_id), String(name)])
  await choose('명단.xlsx', list(['회원번호', '이름'], ...lines))
  await says('새로 등록되는 사람: 1명')
  await says(`3행 ${deleted!.name} ${deleted!.member_id}번`)
  rows.remove(later!.id)
  await press('업로드')
  await says(`4행 ${later!.name} · 삭제됨 → 새로 등록`)
  await press('취소')
  await says('새로 등록되는 사람: 2명')
})

it('names the members that a row changes, also if only the birthday differs', async () => {
  const { name, birth } = server.world.rows(members, 'A1').get(1)
  await choose('명단.xlsx', list(['회원번호', '이름', '생년월일'], ['1001', name, '2009-02-02']))
  await says(`${name}(${birth}) 수정`)
})

it('leaves out birthdays of which the file has only the year, and says so', async () => {
  const { name, birth, tel } = server.world.rows(members, 'A1').change(1, { tel: '010-1111-1111' })
  await choose(
    '명단.xlsx',
    list(
      ['회원번호', '이름', '생년월일', '전화번호'],
      ['1001', name, 2016, tel!],
      ['9001', '하은', 2017, ''],
    ),
  )
  await says('생년월일에 연도만 적힌 2명은 생년월일을 빼고 업로드합니다.')
  await press('업로드')
  await says('회원 업로드 완료: 신규 1명, 수정 1명')
  expect(server.world.rows(members, 'A1').get(1).birth).toBe(birth)
})

it('asks once about all members recognised by name only', async () => {
  const [one, other] = [1, 2].map((id) => server.world.rows(members, 'A1').get(id).name)
  await choose('명단.xlsx', list(['회원번호', '이름'], ['9001', one!], ['9002', other!]))
  await press('업로드')
  await says(`2행 ${one}: 1001번 ${one}`)
  await says(`3행 ${other}: 1002번 ${other}`)
  await press('새로 등록')
  await says('회원 업로드 완료: 신규 2명')
})

it("updates known members and adds new ones from another program's list", async () => {
  const rows = server.world.rows(members, 'A1')
  const [other, ...known] = rows.rows.filter(({ birth }) => birth).slice(0, 31)
  const before = rows.rows.length
  const numbers = known.map(({ member_id }) => String(member_id)).reverse()
  const lines = known.map(({ name, birth }, at) => [numbers[at]!, name, birth!, '010-7777-0001', '', '재원'])
  lines.push([String(other!.member_id), '하은', '2018-01-01', '010-7777-0002', '', '퇴원'])
  await choose(
    '명단.xlsx',
    list(['회원코드', '성명', '생년월일', '보호자HP', '이메일', '재원상태'], ...lines),
  )
  await says('이름과 생년월일 또는 전화번호로 찾았습니다.')
  await says('상태는 업로드되지 않습니다. 업로드한 뒤 상태를 바꾸거나 파일에서 지워 주세요.32행 하은')
  await says('파일의 회원번호를 쓸 수 없는 1명은 비어 있는 번호로 등록합니다.')
  await press('업로드')
  await says('회원 업로드 완료: 신규 1명, 수정 30명')
  expect(rows.rows).toHaveLength(before + 1)
  expect(known.map(({ id }) => rows.get(id).tel)).toEqual(known.map(() => '010-7777-0001'))
  expect(await nameOf('1088')).toBe('하은')
})

it("warns before the upload about numbers that attendance cards can't use", async () => {
  await choose(
    '명단.xlsx',
    list(['회원번호', '이름'], ['1001', '윤새봄'], ['1', '하은'], ['0002', '도윤'], ['3', '서준']),
  )
  await says('키오스크와 출석 카드에 쓸 수 없고')
  await says('3행, 5행')
})

it("doesn't claim that a number is free when the employee can't see all members", async () => {
  await choose('명단.xlsx', list(['회원번호', '이름'], ['9001', '하은']), vi.fn(), 'teacher')
  await says('한 명씩 등록하면 번호가 자동으로 부여됩니다.')
  await press('업로드')
  await says('볼 수 있는 회원 중에는 없는 번호입니다.')
  await says('9001번: 하은')
  expect(page()).not.toMatch(/비어 있습니다|번부터/)
  await press('그대로 업로드')
  await says('신규 1명')
})

it('names former members who appear in the file again', async () => {
  const rows = server.world.rows(members, 'A1')
  const [back, gone] = [1, 2].map((id) => rows.change(id, { status: '이용종료', end_day: '2020-01-31' }))
  const file = list(
    ['회원번호', '이름', '이용종료일'],
    ['1001', back!.name, ''],
    ['1002', gone!.name, '2020-01-31'],
  )
  await choose('명단.xlsx', file)
  await says('다시 온 사람은 업로드한 뒤 상태를 바꿔 주세요.')
  await says(`2행 ${back!.name}`)
  expect(page()).not.toContain(`3행 ${gone!.name}`)
})

it('reads the sheet that holds the list, and names the other sheets', async () => {
  await choose(
    '명단.xlsx',
    workbookOf({
      표지: [['한빛 태권도'], ['작성', '김']],
      초등부: [
        ['회원번호', '이름'],
        ['9001', '하은'],
      ],
      중등부: [
        ['회원번호', '이름'],
        ['9002', '도윤'],
      ],
      Sheet4: [],
    }),
  )
  await says('총 1건')
  await says('읽지 않은 시트: 표지, 중등부')
  expect(page()).not.toContain('Sheet4')
})

it('uploads nothing when the members fail to load for the comparison', async () => {
  await choose('명단.xlsx', list(['회원번호', '이름'], ['9001', '하은']))
  await says('신규')
  server.world.faults.push({ route: 'GET /member/', status: 500 })
  await press('업로드')
  await says('등록된 회원 명단과 비교하지 못해 업로드하지 않았습니다.')
  server.world.faults.length = 0
  expect(await nameOf('9001')).toBeUndefined()
})

it('names the missing columns and the first free number', async () => {
  await choose('명단.xlsx', list(['이름', '핸드폰'], ['하은', '010-1234-5678']))
  await says('필수 헤더 누락: "회원번호"')
  await says('회원번호는 1088번부터 비어 있습니다. 열을 만들어')
})

it("explains what to check when a file isn't a workbook", async () => {
  await choose('명단.xlsx', 'PK no workbook')
  await says('파일을 읽지 못했습니다. 파일 형식과 양식을 확인해 주세요.')
})

it('saves the template and the refused rows on a phone', async () => {
  const documents = enterPhoneApp()
  await choose(
    '명단.xlsx',
    writeWorkbook({
      name: '명단',
      rows: [
        ['회원번호', '이름'],
        ['가나', '서준'],
      ],
    }),
  )
  await press('회원 샘플 엑셀 파일 다운로드')
  await says('엑셀 파일이 Documents 폴더에 저장되었습니다: 회원 등록 양식.xlsx')
  await press('업로드')
  await vi.waitFor(() => expect(documents).toHaveLength(2))
  await says(`엑셀 파일이 Documents 폴더에 저장되었습니다: ${documents[1]}`)
})
