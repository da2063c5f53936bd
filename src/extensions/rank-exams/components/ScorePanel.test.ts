/*
 * Drives the whole app against a local server that keeps its records in memory, and checks both
 * what the page says and what was stored. `score` signs in, opens the exam and waits for the
 * scoring form; `type` fills in points by label. Tests play the part of a colleague by changing
 * the server's records directly, behind the open page. Lost responses are simulated by adding a
 * fault to the server's list before the button is pressed.
 */
import { beforeAll, expect, it, vi } from 'vitest'
import { rankDeliveries, rankEntries } from '../../../../local-server/tables/rankExams'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../../tests/page'
import RankExamsApp from '../RankExamsApp.vue'

const server = useLocalServer()
// Loads the panels before the first test, so that no test has to wait for them.
beforeAll(fetchPanels)

const SAVE = 'PATCH /rank-exams/exams/{id}/entries/{entry}/'
/**
 * Within the limits of every item; `15.5` also covers half points.
 */
const FULL = { '기본 동작 점수': '25', '품새 점수': '35', '겨루기 점수': '15.5', '예절과 태도 점수': '9' }
/**
 * Returns the stored row itself, so assigning to it changes what the server holds. Only exam 1 is
 * searched, and the name must exist there.
 */
const entryOf = (name: string) =>
  server.world
    .rows(rankEntries, 'A1')
    .rows.find((row) => row.exam === 1 && row.member_snapshot.name === name)!
const scoresOf = (name: string) => {
  // Follows the order of the rubric's items, so results compare with a plain array. An unscored
  // item gives `undefined`.
  const { rubric, scores } = entryOf(name)
  return rubric.items.map(({ id }) => scores[id])
}
const title = () => document.querySelector('form h2')?.textContent.trim()

/** Opens the first candidate without a score. */
async function score(account = 'owner') {
  await server.signIn(account)
  await mountApp(RankExamsApp, {}, '/center/A1/extensions/rank-exams/1')
  await press('이어서 채점')
  // The form appears some time after the click, so typing has to wait for its first item.
  await vi.waitFor(() => expect(document.querySelector('[data-item]')).toBeTruthy())
}
async function type(scores: Record<string, string>) {
  for (const [label, text] of Object.entries(scores))
    await fill(document.querySelector<HTMLInputElement>(`[aria-label="${label}"]`)!, text)
}

it('opens the next candidate with one click, and lists missing scores', async () => {
  await score()
  expect(title()).toBe('임지우')
  // Two of the four items stay empty, and exactly these must be offered as buttons below.
  await type({ '기본 동작 점수': '25', '품새 점수': '35' })
  await press('완료하고 다음')
  await says('아직 채점하지 않은 항목이 있습니다.')
  expect(buttons(/채점하기$/).map((one) => one.textContent.trim())).toEqual([
    '겨루기 채점하기',
    '예절과 태도 채점하기',
  ])
  await press('겨루기 채점하기')
  expect(document.activeElement?.getAttribute('aria-label')).toBe('겨루기 점수')
  // Half a point above the maximum of 40, so the page must refuse it.
  await type({ ...FULL, '품새 점수': '40.5' })
  await press('완료하고 다음')
  await says('품새 점수: 40 이하로 입력해 주세요.')
  await type(FULL)
  await press('완료하고 다음')
  await vi.waitFor(() => expect(title()).toBe('조하은'))
  expect(scoresOf('임지우')).toEqual([25, 35, 15.5, 9])
  expect(entryOf('임지우').submitted_at).toBeTruthy()
  // Pressed without entering anything for the second candidate, whose attendance is still open.
  await press('완료하고 다음')
  await says('출석·참가 상태를 선택해 주세요.')
})

it.each([
  ['was saved', {}],
  ['never arrived', { status: 503 }],
])(
  'doesn’t mistake an examiner’s own score for a colleague’s when a request gets no response and the score %s',
  async (_case, fault) => {
    await score('teacher')
    const name = title()!
    // Set after the page has loaded. An examiner who isn't an administrator doesn't get this note,
    // and saving must not wipe it.
    entryOf(name).internal_note = '관리자만 봅니다.'
    await type(FULL)
    // With `{}` the score is stored and only the response is lost; with 503 nothing is stored. The
    // page can't tell these apart.
    server.world.faults.push({ route: SAVE, lost: true, ...fault })
    await press('완료하고 다음')
    await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
    // More is typed before the connection is back.
    await type({ '기본 동작 점수': '28' })
    await press('완료하고 다음')
    await vi.waitFor(() => expect(title()).not.toBe(name))
    // 28 instead of 25 shows that the later input won, not the first attempt.
    expect(scoresOf(name)).toEqual([28, 35, 15.5, 9])
    expect(entryOf(name).internal_note).toBe('관리자만 봅니다.')
  },
)

it('shows a colleague’s saved scores, and replaces only those that the user has changed', async () => {
  await score()
  const entry = entryOf('임지우')
  const [first, second] = entry.rubric.items.map(({ id }) => id) as [string, string]
  await type({ '기본 동작 점수': '25' })
  // The raised revision makes the open form outdated. The colleague has scored only the second
  // item, the user only the first, so both must survive the merge.
  Object.assign(entry, { scores: { [second]: 33 }, praise: '힘이 좋아요', revision: entry.revision + 1 })
  await press('임시 저장')
  await press('최신 채점 확인')
  await says('품새: 33')
  await press('내 변경 내용 유지하기')
  await press('임시 저장')
  await says('저장됨')
  await settled()
  expect(entryOf('임지우')).toMatchObject({ scores: { [first]: 25, [second]: 33 }, praise: '힘이 좋아요' })
})

it('reports that the candidate has another examiner now', async () => {
  await score('teacher')
  await type(FULL)
  // Hands the candidate to someone else while the teacher's form is open.
  entryOf(title()!).evaluator_id = 900
  await press('완료하고 다음')
  await says('찾을 수 없습니다. 그사이 삭제되었을 수 있으니 목록에서 확인해 주세요.')
})

it('skips candidates whom a colleague has scored meanwhile', async () => {
  await score()
  await type(FULL)
  // The next candidate in line is already submitted on the server, though the page loaded them as
  // open.
  Object.assign(entryOf('조하은'), { submitted_at: '2026-01-05T01:00:00Z', revision: 9 })
  await press('완료하고 다음')
  await vi.waitFor(() => expect(title()).not.toBe('임지우'))
  expect(title()).not.toBe('조하은')
  // Skipping concerns only the way forward: the scored candidate can still be opened by going
  // back.
  await press('이전 회원')
  await vi.waitFor(() => expect(title()).toBe('조하은'))
})

it('doesn’t give an absent candidate zero points', async () => {
  await score()
  const entry = entryOf('임지우')
  // Changed behind the page, so the exam is refreshed below before scoring goes on.
  entry.attendance = 'absent'
  await press('채점 목록')
  await press('심사 더보기')
  await press('새로고침')
  await settled()
  await press('이어서 채점')
  await says('결시·취소·중단은 0점이나 불합격으로 처리하지 않습니다.')
  await press('완료하고 다음')
  await vi.waitFor(() => expect(title()).toBe('조하은'))
  // Empty scores, not zeros, must be stored for someone who didn't attend.
  expect(entryOf('임지우')).toMatchObject({ attendance: 'absent', scores: {} })
})

it('asks before unsaved scores are left', async () => {
  await score()
  await type({ '기본 동작 점수': '25' })
  await press('채점 목록')
  await says('저장하지 않고 나갈까요?')
  await press('계속 작성')
  expect(title()).toBe('임지우')
  await press('채점 목록')
  await press('나가기')
  await says('채점 완료 10 / 24명')
  // Leaving must discard the input without saving it on the way.
  expect(entryOf('임지우').scores).toEqual({})
})

it('doesn’t repeat a paid notice after a request without a response, and says where to check', async () => {
  await server.signIn()
  await mountApp(RankExamsApp, {}, '/center/A1/extensions/rank-exams/2')
  await press('심사 더보기')
  await press('심사 전 안내')
  await press('수신 대상·내용 확인')
  await says('예상 비용 0원')
  server.world.faults.push({ route: 'POST /rank-exams/exams/{id}/deliveries/', lost: true })
  await press('앱 알림 보내기')
  await says('발송 내역을 확인한 후 다시 시도해 주세요.')
  // A function, because the count is taken again after the second attempt.
  const sent = () => server.world.rows(rankDeliveries, 'A1').rows.filter(({ exam }) => exam === 2).length
  const before = sent()
  await press('앱 알림 보내기')
  await says('안내 처리 결과')
  // `before > 0` proves that the first request took effect despite the lost response; the equal
  // count proves that the second added nothing.
  expect([before > 0, sent()]).toEqual([true, before])
  expect(button('안내 발송 내역')).toBeTruthy()
})
