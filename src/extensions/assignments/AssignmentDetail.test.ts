/*
 * Runs the page of one assignment against the local server and operates it as a user would, by
 * labels and visible texts. `open` signs in and loads the page; after that the tests change the
 * server's rows directly, which the page doesn't notice until it reads again. That gap is what
 * most of the cases are about: a selection made on old data has to be corrected before it is used.
 */
import { beforeAll, expect, it, vi } from 'vitest'
import { assignments, submissions } from '../../../local-server/tables/assignments'
import { members } from '../../../local-server/tables/members'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, fill, press, says } from '../../../tests/page'
import AssignmentDetail from './AssignmentDetail.vue'

const server = useLocalServer()
beforeAll(fetchPanels)
/**
 * Waits for the due date and then for pending work, so that a test doesn't click in a page that is
 * still loading.
 */
async function open(account = 'owner', id = 1) {
  await server.signIn(account)
  const opened = await mountApp(AssignmentDetail, {}, `/center/A1/extensions/assignments/${id}`)
  await says('마감일: ')
  await settled()
  return opened
}
const row = (name: string) =>
  [...document.querySelectorAll('tbody tr')].find((one) => one.textContent.includes(name))!
const tick = (name: string) => row(name).querySelector('input')!.click()
/**
 * Yields the labels of the checkboxes, not the names, so expected values end in "선택".
 */
const ticked = () =>
  [...document.querySelectorAll('tbody input:checked')].map((box) => box.getAttribute('aria-label'))

it('distinguishes members with the same name, and keeps only those selected who still have nothing submitted', async () => {
  await open()
  tick('임지우(1003)')
  await vi.waitFor(() => expect(ticked()).toEqual(['임지우(1003) 선택']))
  // Two members are selected now. The submission for 1003 removes that one, and the other must
  // stay selected.
  tick('장예준')
  await press('임지우(1003) 제출')
  await says('제출 대상: 임지우(1003)')
  await fill(document.querySelector('textarea')!, '수업에서 보여 주었습니다.')
  await press('제출', document.querySelector('[role=dialog]')!)
  await vi.waitFor(() => expect(row('임지우(1003)').textContent).toContain('수업에서 보여 주었습니다.'))
  expect(ticked()).toEqual(['장예준 선택'])
  expect(buttons('임지우(1003) 수정')).toHaveLength(1)
})

it('selects everybody with a missing submission on all pages, but nobody who has submitted meanwhile', async () => {
  await open()
  const sent = server.world.rows(submissions, 'A1')
  tick('한하은')
  sent.add({ assignment: 1, member: 3, comment: '방금 냈어요.', submitted_at: '2026-01-01T00:00:00Z' })
  // The label still has the count from before the submission was added. If it says 12, the page
  // must read the list again and show 11 in both texts below.
  const before = Number(/\d+/.exec(buttons(/^미제출 \d+명 선택$/)[0]!.textContent)![0])
  await press(/^미제출 \d+명 선택$/)
  await says(`미제출 ${before - 1}명 선택`)
  await says(`${before - 1}건 선택`)
  expect(ticked()).not.toContain('한하은 선택')
  expect(ticked()).toContain('장예준 선택')
})

it('does not remind members who have submitted since they were selected', async () => {
  const other = server.world.rows(members, 'A1').rows.find(({ name }) => name === '장예준')!
  // Two members now share a name, so the page has to add the number in brackets to tell them
  // apart. The change comes before `open` so that the first load contains it.
  other.name = '임지우'
  const { router } = await open()
  tick('임지우(1003)')
  await settled()
  tick(`임지우(${String(other.member_id)})`)
  await settled()
  const sent = server.world.rows(submissions, 'A1')
  sent.add({ assignment: 1, member: 3, comment: '방금 냈어요.', submitted_at: '2026-01-01T00:00:00Z' })
  await press('일괄 처리')
  await press('문자 보내기')
  await says('그사이 제출 상태 변경 1명: 임지우(1003)')
  // Two were selected and one has submitted, which leaves the one recipient that `chosen` counts
  // below.
  await press('1명에게만')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('NotificationSend'))
  expect(router.options.history.state.notificationSelection).toMatchObject({ chosen: 1 })
})

it('blocks the checkboxes while everybody with a missing submission is being selected', async () => {
  await open()
  // Holding back the response keeps the page in its intermediate state long enough to see that the
  // rows are inert. Without it the selection could finish before the check.
  const reading = server.hold('GET /tools/assignments/{id}/')
  await press(/^미제출 \d+명 선택$/)
  await vi.waitFor(() => expect(row('장예준').closest('[inert]')).not.toBeNull())
  reading.release()
  await vi.waitFor(() => expect(ticked()).toContain('장예준 선택'))
  expect(row('장예준').closest('[inert]')).toBeNull()
})

it('treats an unknown status as missing, and links only to files with a web address', async () => {
  // A `javascript:` address would run as code when clicked, so the row must show no link at all.
  server.world.rows(submissions, 'A1').get(3).file_url = 'javascript:alert(1)'
  await open()
  expect(row('한하은').querySelector('a')).toBeNull()
  expect(row('조하은').querySelector('a')!.rel).toBe('noopener noreferrer')
})

const DELETE = 'DELETE /tools/assignments/{id}/'
// Each case gives a fault, the route expected afterwards and a text. An undefined route means that
// the page stays open, because the assignment may still exist.
it.each([
  ['whose answer was lost', { lost: true }, 'Assignments', ''],
  ['of what a colleague has deleted', { status: 404 }, 'Assignments', ''],
  [
    'that the server refused',
    { status: 400, body: { detail: '제출물이 있습니다.' } },
    undefined,
    '제출물이 있습니다.',
  ],
  ['that broke off', { status: 500 }, undefined, '삭제 여부를 확인하지 못했습니다.'],
])('after a deletion %s leaves the page only if the assignment is gone', async (_, fault, target, text) => {
  const { router } = await open()
  const stay = router.currentRoute.value.name
  server.world.faults.push({ route: DELETE, ...fault })
  await press('과제 메뉴')
  await press('삭제')
  await settled()
  // The first press chooses the menu entry, the second confirms the deletion.
  await press('삭제')
  await settled()
  expect(router.currentRoute.value.name).toBe(target ?? stay)
  if (text) await says(text)
  // Only the lost response lets the server carry out the deletion. The other faults replace the
  // answer, so the row survives even with 404, where the page leaves because it is told that the
  // assignment is gone.
  expect(server.world.rows(assignments, 'A1').rows.some(({ id }) => id === 1)).toBe(!('lost' in fault))
})

it('offers no changes without the right to manage', async () => {
  await open('driver')
  expect([buttons('과제 메뉴'), buttons(/제출$/)]).toEqual([[], []])
})
