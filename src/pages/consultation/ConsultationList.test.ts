import { expect, test, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { consultations } from '../../../local-server/tables/consultations'
import { members } from '../../../local-server/tables/members'
import { prospects } from '../../../local-server/tables/prospects'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, press, says } from '../../../tests/page'
import { contentColumn } from '@/components/consultation/consultationColumns'
import { mapConsultationRow } from '@/components/consultation/consultationRow'
import { rowCells } from '@/utils/tableCells'
import ConsultationList from './ConsultationList.vue'

const server = useLocalServer()

async function open(query = '', username = 'owner', count = 34) {
  await server.signIn(username)
  const { router } = await mountApp(ConsultationList, {}, `/center/A1/consultation${query}`)
  await says(`총 ${count}건`)
  return router
}
/** Permissions of the office account for a resource. */
const permissions = (resource: string) =>
  server.world
    .rows(staffAccess, 'A1')
    .get(2)
    .resources.find(({ key }) => key === resource)!.permissions

test('writes the whole text into a file, not only its beginning', () => {
  const [first, second] = ['가'.repeat(60), '다음 주에 다시 연락']
  const row = mapConsultationRow({ id: 1, content: `<p>${first}</p><p>${second}</p>` } as never)
  expect(rowCells(row, [contentColumn])).toEqual([`${first}\n${second}`])
})

test('the consultation that the address names opens once', async () => {
  server.world.faults = [{ route: 'GET /consultation/{id}/', status: 500 }]
  const router = await open('?consultation=7&help=guide')
  await says('상담 내용을 불러오지 못했습니다. 다시 시도해 주세요.')
  expect(router.currentRoute.value.query).toEqual({ consultation: '7', help: 'guide' })
  buttons('다시 시도')[0]!.click()
  await vi.waitFor(() => expect(router.currentRoute.value.query).toEqual({ help: 'guide' }))
  expect(buttons('수정').at(-1)!.closest('[role=dialog]')?.textContent).toContain('상담 내용')
})

test.each([
  ['no number', 'abc', []],
  ['a missing record', '999', []],
  ['a record out of reach', '7', [{ route: 'GET /consultation/{id}/', status: 403 }]],
])('%s in the address says that there is no such consultation', async (_case, id, faults) => {
  server.world.faults = faults
  const router = await open(`?consultation=${id}`)
  await says('상담을 찾을 수 없습니다. 삭제되었거나 접근 권한이 변경되었을 수 있습니다.')
  buttons('닫기')[0]!.click()
  await vi.waitFor(() => expect(router.currentRoute.value.query).toEqual({}))
})

/** A member, a prospect and somebody who wrote through the homepage, each with a consultation. */
function consultThree() {
  server.world.rows(members, 'A1').change(1, { name: '김회원' })
  server.world.rows(prospects, 'A1').change(1, { name: '이예비', path: '소개' })
  const talk = { status: 'done' as const, scheduled_at: null, content: '<p>체험</p>', tag_ids: [] }
  const nobody = { member: null, prospect: null, homepage_inquiry: null }
  server.world.rows(consultations, 'A1').rows.splice(
    0,
    Infinity,
    { ...talk, ...nobody, id: 1, member: 1 },
    { ...talk, ...nobody, id: 2, prospect: 1 },
    {
      ...talk,
      ...nobody,
      id: 3,
      homepage_inquiry: { name: '윤하늘', phone: '01055501234', preferred_time: '평일 오후 3시 이후' },
    },
  )
}

test.each([
  ['owner', '김회원', '자세히 보기'],
  ['owner', '이예비', '유입 경로:'],
  ['owner', '윤하늘', '010-5550-1234희망 시간평일 오후 3시 이후'],
  ['staff', '이예비', '상담 내용'],
])('%s presses %s and reads "%s"', async (username, name, expected) => {
  consultThree()
  permissions('members').prospects = false
  await open('', username, 3)
  buttons(name)[0]!.click()
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')?.textContent).toContain(expected))
})

test('does not open a member who loads late above the one that was clicked next', async () => {
  consultThree()
  await open('', 'owner', 3)
  const reading = server.hold('GET /member/{id}/')
  await press('김회원')
  await press('이예비')
  await says('유입 경로:')
  reading.release()
  await settled()
  expect(document.querySelectorAll('[role=dialog]')).toHaveLength(1)
})

test('allows no changes with the right to view only', async () => {
  permissions('consultation').manage = false
  await open('?consultation=7', 'staff')
  await says('상담일')
  expect(['상담 등록', '수정', '삭제'].flatMap((name) => buttons(name))).toEqual([])
})

test('a consultation stays in the list until it is deleted', async () => {
  await open()
  server.world.faults = [{ route: 'DELETE /consultation/{id}/', status: 500 }]
  const remove = async () => {
    await press('삭제')
    await press('삭제')
  }
  await remove()
  await says('선택한 항목을 삭제하지 못했습니다. 목록에서 현재 상태를 확인해 주세요.')
  await says('총 34건')
  await remove()
  await says('총 33건')
})
