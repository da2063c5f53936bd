import { expect, it, vi } from 'vitest'
import { eventParticipationApi } from '@/extensions/event-participation/api'
import { rowsByHeading } from '@/extensions/event-participation/importRows'
import { gradeManagementApi } from '@/extensions/grade-management/api'
import { parseGradeImport } from '@/extensions/grade-management/gradeImport'
import { cellTexts } from '@/extensions/shared/useTableImport'
import MemberList from '@/pages/member/MemberList.vue'
import { shownStatus } from '@/components/staff/form/staffFormState'
import { phoneDigits } from '@/utils/phone'
import { readTableSheet } from '@/utils/workbook/readTableFile'
import StaffList from '@/pages/staff/StaffList.vue'
import { employees } from '../local-server/tables/employees'
import { eventEntries, events } from '../local-server/tables/events'
import { gradeEntries, gradeExams } from '../local-server/tables/grades'
import { members } from '../local-server/tables/members'
import { settled, useLocalServer } from './localServer'
import { mountApp } from './mountApp'
import { chooseFiles, press, says } from './page'

// Exported files can be imported again without changing any data.

const server = useLocalServer()
/** Returns the rows without differences that don't matter: hyphens in numbers, older names of a status, and revisions. */
const stateOf = (rows: any[]) =>
  rows.map(({ revision: _revision, ...row }) => ({
    ...row,
    status: shownStatus(row.status),
    tel: phoneDigits(row.tel),
    sub_tel: phoneDigits(row.sub_tel),
  }))

const tableIn = async (file: Blob) => (await readTableSheet(file)).rows!.map(cellTexts)

/** Catches the file that a press on a button saves. */
async function saved(download: () => Promise<unknown>) {
  let file: Blob | undefined
  vi.spyOn(URL, 'createObjectURL').mockImplementation((given) => {
    file = given as Blob
    return 'blob:file'
  })
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  await download()
  await vi.waitFor(() => expect(file).toBeDefined())
  vi.restoreAllMocks()
  return new File([file!], '목록.xlsx')
}

it.each([
  { list: MemberList, address: '/center/A1/member', table: members, number: 'member_id', person: '회원' },
  { list: StaffList, address: '/center/A1/staff', table: employees, number: 'staff_id', person: '직원' },
])(
  'imports the exported list of $address without changes',
  async ({ list, address, table, number, person }) => {
    const { rows } = server.world.rows<any>(table as never, 'A1')
    // Numbers with leading zeros, as a centre may have assigned them.
    for (const [at, written] of ['0001', '0010', '00010'].entries()) rows[at][number] = written
    const before = stateOf(rows)
    await server.signIn()
    await mountApp(list, {}, address)
    await settled()
    await press('전체')
    await settled()
    const file = await saved(async () => {
      await press('더보기')
      await press('엑셀 다운로드')
      await press('다운로드')
    })
    await settled()
    await press('더보기')
    await press('엑셀 업로드')
    await vi.waitFor(() => chooseFiles([file], document.querySelector('[role=dialog]')!))
    await says(`총 ${rows.length}건`)
    await press('업로드')
    await says(`${person} 업로드 완료: 수정 ${rows.length}명`)
    expect(stateOf(rows)).toEqual(before)
  },
)

it('imports exported exam results without changes', async () => {
  await server.signIn()
  const { rows } = server.world.rows(gradeEntries, 'A1')
  const before = structuredClone(rows)
  for (const { id, subjects } of server.world.rows(gradeExams, 'A1').rows.slice(0, 3)) {
    const entries = rows.filter(({ exam }) => exam === id)
    const file = await gradeManagementApi.export('A1', String(id), { format: 'xlsx', entries })
    const given = { rows: parseGradeImport(await tableIn(file), subjects), reason: '정정' }
    const preview = await gradeManagementApi.previewImport('A1', String(id), given)
    expect(preview.rows.length).toBeGreaterThan(0)
    expect(preview.rows.filter(({ valid }) => valid)).toEqual([])
  }
  expect(rows).toEqual(before)
})

it('imports exported event results without changes', async () => {
  await server.signIn()
  const { rows } = server.world.rows(eventEntries, 'A1')
  const resultsOf = () =>
    rows.map(({ id, result_state, score, rank, awards }) => ({ id, result_state, score, rank, awards }))
  const before = resultsOf()
  const { id, revision } = server.world.rows(events, 'A1').get(1)
  const entries = rows.filter(({ event }) => event === id)
  const file = await eventParticipationApi.export('A1', id, { format: 'xlsx', entries, kind: 'results' })
  const given = {
    mode: 'results',
    revision,
    external: false,
    rows: rowsByHeading(await tableIn(file)),
  } as const
  const { token, rows: judged } = await eventParticipationApi.previewImport('A1', id, given)
  const selected_rows = judged.flatMap(({ valid, row }) => (valid ? row : []))
  expect(selected_rows).toHaveLength(entries.length)
  await eventParticipationApi.import('A1', id, { ...given, token, selected_rows, confirm: true })
  expect(resultsOf()).toEqual(before)
})
