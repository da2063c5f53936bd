/*
 * Fills in the form for a new report set and counts the sets that the server holds afterwards. The
 * tests cover the choice of period and members, the checks before sending, permissions, and
 * repeated sending. The address supplies the first selection, either one member or a lesson, and
 * the account decides what the form offers.
 */
import { expect, it, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { members } from '../../../local-server/tables/members'
import { batches, entries } from '../../../local-server/tables/memberReports'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, field, fill, press, says } from '../../../tests/page'
import ReportForm from './ReportForm.vue'

const server = useLocalServer()
const open = async (query: string, account?: string) => {
  await server.signIn(account)
  // This is noon on 31 January in Korea. The form therefore suggests January, and last month is
  // December of the year before: 2025-12-01 to 2025-12-31.
  server.world.now = new Date('2026-01-31T03:00:00Z')
  server.world.rows(entries, 'A1')
  const opened = await mountApp(ReportForm, {}, `/center/A1/extensions/member-reports/new?${query}`)
  await settled()
  return opened
}
/**
 * The center starts with 23 sets, so a higher id belongs to one that the test has created.
 */
const made = () => server.world.rows(batches, 'A1').rows.filter(({ id }) => id > 23)

it('creates one set of reports for last month, despite repeated clicks and requests without a response', async () => {
  const { router } = await open('member=12')
  expect(field('리포트 제목').value).toBe('1월 회원 리포트')
  await press('지난달')
  expect(field('리포트 제목').value).toBe('12월 회원 리포트')
  // A title of spaces counts as empty.
  await fill('리포트 제목', ' ')
  await press('1명 리포트 만들기')
  await says('필수 항목입니다.')
  await fill('리포트 제목', '겨울 리포트')
  await fill('종료일', '2025-11-30')
  await press('1명 리포트 만들기')
  await says('종료일은 시작일보다 빠를 수 없습니다.')
  expect(made()).toHaveLength(0)
  await fill('종료일', '2025-12-31')
  server.world.faults.push({ route: 'POST /member-reports/batches/', lost: true })
  await press('1명 리포트 만들기')
  await says('이미 처리됐다면 중복 저장하지 않습니다.')
  // The fields are locked after an uncertain result, so that the next attempt sends the same
  // content and the server can recognise it.
  expect(field('리포트 제목').closest('[inert]')).not.toBeNull()
  const again = button('1명 리포트 만들기')
  again.click()
  again.click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberReportDetail'))
  // This button belongs to the form that the user has just left. Pressing it must not create
  // another set either.
  again.click()
  await settled()
  // The match also requires the same number of elements, so a second set would fail here.
  expect(made()).toMatchObject([{ title: '겨울 리포트', start: '2025-12-01', end: '2025-12-31' }])
})

it('locks the form after the reports are created, even if their page doesn’t open', async () => {
  const { router } = await open('member=12')
  // Returning false cancels each navigation. `stay` removes this guard again.
  const stay = router.beforeEach(() => false)
  await press('1명 리포트 만들기')
  await settled()
  expect(made()).toHaveLength(1)
  expect(field('리포트 제목').closest('[inert]')).not.toBeNull()
  stay()
  // The set exists already, so this press only opens its page.
  await press('1명 리포트 만들기')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberReportDetail'))
  expect(made()).toHaveLength(1)
})

it('preselects the members of the lesson on screen, and can be left without a question', async () => {
  const { router } = await open('lesson_context=2')
  // A count of two digits shows that the members of the lesson have been loaded and selected.
  await vi.waitFor(() => expect(button(/^\d\d명 리포트 만들기$/).disabled).toBe(false))
  await router.push('/center/A1/extensions/member-reports')
  expect(router.currentRoute.value.name).toBe('MemberReports')
})

it('offers only kinds of records that the user may read, and requires at least one', async () => {
  const office = () => server.world.rows(staffAccess, 'A1').get(2).resources
  server.world.rows(staffAccess, 'A1')
  // Takes away access to grades, which are the third of the four kinds checked below.
  office().find(({ key }) => key === 'grade-management')!.permissions = {}
  await open('member=12', 'staff')
  await says('조회 권한 필요')
  const boxes = [...document.querySelectorAll<HTMLButtonElement>('fieldset [role=checkbox]')].slice(0, 4)
  expect(boxes.map(({ disabled }) => disabled)).toEqual([false, false, true, false])
  for (const box of boxes) {
    // Clicks only what is checked, since a click on an unchecked box would select it.
    if (box.dataset.state === 'checked') box.click()
    await settled()
  }
  await press('1명 리포트 만들기')
  await says('포함할 항목을 선택해 주세요.')
  expect(made()).toHaveLength(0)
})

it('shows no form to users who may not create reports', async () => {
  const office = server.world.rows(staffAccess, 'A1').get(2).resources
  office.find(({ key }) => key === 'member-reports')!.permissions = { view: true }
  server.world.faults.push({ route: 'GET /member-reports/members/', status: 500 })
  await open('member=12', 'staff')
  await says('리포트 작성 권한이 없습니다.')
  // A fault disappears when a request meets it. It is still here, so the page never asked for the
  // members.
  expect(server.world.faults).toHaveLength(1)
})

it('creates three hundred reports in one request', async () => {
  const people = server.world.rows(members, 'A1')
  while (people.rows.length < 300) people.add({ ...people.rows[20]!, name: '한가람' })
  // Gives all members the same current status and no end date, so that none of the 300 is missing
  // from the selection.
  for (const row of people.rows) Object.assign(row, { status: '이용중', end_day: null })
  await open('')
  await press('검색 결과 전체 선택')
  await press('300명 리포트 만들기')
  await vi.waitFor(() => expect(made()).toHaveLength(1))
  await settled()
  expect(server.world.rows(entries, 'A1').rows.filter(({ batch }) => batch === made()[0]!.id)).toHaveLength(
    300,
  )
})
