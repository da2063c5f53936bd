import { expect, it, vi } from 'vitest'
import { listStaff } from '@/api/staff'
import { readWorkbook } from '@/utils/workbook/read'
import { writeWorkbook, type WrittenCell } from '@/utils/workbook/write'
import { changedPeople } from '@/components/shared/upload/changedPeople'
import { readUpload } from '@/components/shared/upload/readUpload'
import { effectsOf } from '@/components/shared/upload/registered'
import { uploadTemplate } from '@/components/shared/upload/uploadFiles'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, chooseFiles, press, says } from '../../../tests/page'
import StaffBulkUploadModal from './StaffBulkUploadModal.vue'
import { STAFF_SHEET } from './upload/staffSheet'

const server = useLocalServer()

async function choose(rows: WrittenCell[][]) {
  await server.signIn()
  const events = { onUploaded: vi.fn(), 'onUpdate:modelValue': vi.fn() }
  await mountApp(StaffBulkUploadModal, { modelValue: true, ...events }, '/center/A1/staff')
  chooseFiles([new File([writeWorkbook({ name: '명단', rows })], '직원.xlsx')])
  return events
}

it('registers and updates employees from a filled-in template with a title above it', async () => {
  const template = readWorkbook(new Uint8Array(await (await uploadTemplate(STAFF_SHEET)).arrayBuffer()))!
  const [headers, hints] = template.map((row) => row.map((cell) => cell?.text))
  expect(headers).toHaveLength(21)
  const events = await choose([
    ['2027년 직원 명단'],
    headers!.map((header) => (header === '직원번호' ? '직원 번호' : header)),
    hints!,
    ['1001', '박강사님'],
    [9001, '윤새별', '여', new Date(Date.UTC(1990, 2, 11)), 1055507788],
  ])
  await says('총 2건')
  await press('업로드')
  await says('1001번: 박강사 → 박강사님')
  await press('바꾸기')
  await says('직원 업로드 완료: 신규 1명, 수정 1명')
  expect(events.onUploaded).toHaveBeenCalledOnce()
  expect(events['onUpdate:modelValue']).toHaveBeenCalledWith(false)
  const staff = await listStaff('A1')
  expect(staff.find(({ staff_id }) => String(staff_id) === '1001')!.name).toBe('박강사님')
  expect(staff.find(({ staff_id }) => String(staff_id) === '9001')).toMatchObject({
    name: '윤새별',
    gender: '여자',
    birth: '1990-03-11',
    tel: '010-5550-7788',
  })
})

it('ignores values that are only written differently', async () => {
  const [number, name] = ['1001', '박강사']
  const record = {
    salary: 2500000,
    insurances: true,
    status: '근무중',
    start_day: '2020-03-02',
    tel: '01012345678',
  }
  const known = [{ number, name, record: { staff_id: number, name, ...record } }]
  const text = (value: string) => ({ value, text: value })
  const row = (...cells: string[]) => cells.map(text)
  const preview = readUpload(
    [
      row('직원번호', '이름', '급여', '4대보험 가입 여부', '상태', '입사일', '전화번호', '은행'),
      row(number, name, '2,500,000', '가입', '재직', '2020. 3. 2.', '010-1234-5678', ''),
      row(number, name, '2,600,000', '미가입', '', '', '', '한빛은행'),
    ],
    STAFF_SHEET,
    { today: '2027-01-01' },
  )
  const changed = changedPeople(preview, effectsOf(preview, known, true), STAFF_SHEET, '2027-01-01')
  expect(changed).toEqual([
    {
      who: '3행 박강사',
      replaced: ['급여: 2500000 → 2,600,000', '4대보험 가입 여부: 가입 → 미가입'],
      filled: ['은행: 한빛은행'],
    },
  ])
})

it.each([
  ['근무중', '재직'],
  ['근무종료', '퇴사'],
  ['퇴사처리', '퇴사'],
])('reads the older word %s as %s', async (older, status) => {
  await choose([
    ['직원번호', '이름', '상태'],
    [9001, '윤새별', older],
  ])
  await press('업로드')
  await says('직원 업로드 완료: 신규 1명')
  expect((await listStaff('A1')).find(({ staff_id }) => String(staff_id) === '9001')!.status).toBe(status)
})

it('converts a salary with a unit to the amount in won', async () => {
  await choose([
    ['직원번호', '이름', '급여'],
    [9001, '윤새별', '250만원'],
  ])
  await press('업로드')
  await says('직원 업로드 완료: 신규 1명')
  const { salary } = (await listStaff('A1')).find(({ staff_id }) => String(staff_id) === '9001')!
  expect(String(salary)).toBe('2500000')
})

it('sends nothing while a cell is invalid', async () => {
  await choose([
    ['직원번호', '이름', '계좌번호', '상태', '급여 형태'],
    [101, '윤새별', 12345678901234, '퇴직', '연봉'],
  ])
  await says('월급, 주급, 일급, 시급 중에서 적어 주세요.')
  await says('퇴사')
  await says('직원번호는 숫자 4~5자리로 입력해 주세요.')
  await says('12345678901234')
  expect(button('업로드').disabled).toBe(true)
})
