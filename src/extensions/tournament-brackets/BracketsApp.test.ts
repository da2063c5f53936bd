/*
 * Drives the whole brackets app through its visible texts against a local server, and compares the
 * page with the stored rows. Much of it concerns requests whose answer is lost: the server carries
 * them out, the page reports an unknown result, and pressing again must not do the work twice.
 * Other tests change the stored bracket behind the page's back, as a second device would. Faults
 * and holds must be set up before the press that sends the request.
 */
import { expect, it, vi } from 'vitest'
import { brackets, shownBracket } from '../../../local-server/tables/brackets'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import { bracketsApi as api } from './api'
import BracketsApp from './BracketsApp.vue'

const server = useLocalServer()
/**
 * Looks the row up by its current title at each call, so a renamed bracket is found only under its
 * new name.
 */
const stored = (title: string) => server.world.rows(brackets, 'A1').rows.find((row) => row.title === title)!
/**
 * Until the dialog shows a matching label, `click` is called on undefined and throws, which makes
 * `waitFor` try again.
 */
const choose = (name: string) =>
  vi.waitFor(() =>
    [...document.querySelectorAll<HTMLElement>('[role=dialog] label')]
      .find((one) => one.textContent.startsWith(name))!
      .click(),
  )
const open = async (title = '', account?: string) => {
  await server.signIn(account)
  // An empty title leaves the path without a key, which opens the list.
  const id = title && `/${stored(title).key}`
  const opened = await mountApp(BracketsApp, {}, `/center/A1/extensions/tournament-brackets${id}`)
  await settled()
  return opened
}

// The first title repeats the lost request unchanged; the second changes the name before the
// retry. Both must end with a single new row that bears the final title.
it.each(['여름 대회', '여름 방학 대회'])(
  'registers a bracket once, finally as %s, and opens its page',
  async (title) => {
    const { router } = await open()
    await says('총 5개')
    await press('대진표 등록')
    await fill('대진표 이름', '여름 대회')
    server.world.faults.push({ route: 'POST /tournament-brackets/brackets/', lost: true })
    await press('참가자 입력하기')
    await says('처리 결과를 확인하지 못했습니다.')
    await fill('대진표 이름', title)
    await press('참가자 입력하기')
    await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('TournamentBracketDetail'))
    // The list starts with five brackets, so whatever follows them was made by this test.
    const made = server.world.rows(brackets, 'A1').rows.slice(5)
    expect(made.map((row) => [row.key, row.title])).toEqual([
      [router.currentRoute.value.params.bracketId, title],
    ])
  },
)

it('lists a bracket that was registered without a response', async () => {
  await open()
  await press('대진표 등록')
  await fill('대진표 이름', '여름 대회')
  server.world.faults.push({ route: 'POST /tournament-brackets/brackets/', lost: true })
  await press('참가자 입력하기')
  await says('처리 결과를 확인하지 못했습니다.')
  await press('취소')
  await press('나가기')
  // The sixth bracket is the one whose answer was lost. Leaving the form must therefore bring the
  // list up to date, although the form never learned of a success.
  await says('총 6개')
})

it('saves names automatically, including those typed while offline, and draws them', async () => {
  await open('봄 대회 준비')
  await fill('참가자 이름 입력', '김하나\t가온초\n이두리\n박세찬')
  await says('입력한 이름을 ‘목록에 추가’한 뒤 대진표를 만들어 주세요.')
  // The names are saved, but the response is lost. The next save must not treat them as a colleague's.
  server.world.faults.push({ route: 'PATCH /tournament-brackets/brackets/{id}/', lost: true })
  await press('목록에 추가')
  await says('저장 결과를 확인하지 못했습니다.')
  await fill(field('참가자 2 이름'), '이둘')
  await vi.waitFor(() => expect(stored('봄 대회 준비').participants[1]?.name).toBe('이둘'))
  await says('저장됨')
  await press('대진표 만들기')
  await says('참가자 3명')
  // Three participants fill a draw of four slots, so one has no opponent in the first round.
  await says('1명(팀)은 상대가 없어 다음 경기로 바로 올라가요(부전승).')
  await press('이 대진으로 시작')
  await press('경기 시작')
  await says('경기를 눌러 승자·점수를 입력하세요.')
})

it('draws the latest names, even if pressed during a save, and recognises its own draw after a request without a response', async () => {
  const title = '봄 대회 준비'
  await open(title)
  await fill('참가자 이름 입력', '김하나\n이두리\n박세찬')
  // Holds back the save of the names, so that the draw is requested while they are still on their
  // way. Waiting for `asked` makes sure that the save has really been sent.
  const saving = server.hold('PATCH /tournament-brackets/brackets/{id}/')
  await press('목록에 추가')
  await saving.asked
  server.world.faults.push({ route: 'POST /tournament-brackets/brackets/{id}/draw/', lost: true })
  await press('대진표 만들기')
  saving.release()
  await says('다시 눌러도 한 번만 처리됩니다.')
  const { slots } = stored(title)
  // Four slots show that the draw was made with all three names, although its answer was lost.
  expect(slots).toHaveLength(4)
  await press('대진표 만들기')
  await says('1명(팀)은 상대가 없어')
  // The second press must show the draw that exists, not make a new one.
  expect(stored(title).slots).toEqual(slots)

  await press('이 대진으로 시작')
  server.world.faults.push({ route: 'POST /tournament-brackets/brackets/{id}/start/', lost: true })
  await press('경기 시작')
  await says('다시 눌러도 한 번만 처리됩니다.')
  await press('경기 시작')
  await says('경기를 눌러 승자·점수를 입력하세요.')
})

it('saves edits after a draw without a response', async () => {
  const title = '봄 대회 준비'
  await open(title)
  await fill('참가자 이름 입력', '김하나\n이두리')
  await press('목록에 추가')
  server.world.faults.push({ route: 'POST /tournament-brackets/brackets/{id}/draw/', lost: true })
  await press('대진표 만들기')
  await says('다시 눌러도 한 번만 처리됩니다.')
  // The lost draw has already changed the stored bracket. The form must still be able to save its
  // edit, rather than report its own draw as a colleague's change.
  await fill('대진표 이름', '봄맞이 대회')
  await vi.waitFor(() => expect(stored('봄맞이 대회')).toBeTruthy())
  await press('대진표 만들기')
  await says('이 대진으로 시작')
})

it('keeps a colleague’s version until the user decides', async () => {
  await open('봄 대회 준비')
  // Changes the row directly on the server, so the page doesn't know of it until its own save is
  // refused.
  server.world.rows(brackets, 'A1').change(stored('봄 대회 준비').id, { date: '2027-03-02' })
  await fill('대진표 이름', '봄 대회')
  await says('다른 곳에서 대진표가 변경되었습니다.')
  expect(field('대진표 이름').closest('fieldset')!.disabled).toBe(true)
  await press('최신 내용 불러오기')
  // The button has to be pressed a second time before the typed title gives way to the stored one.
  await press('최신 내용 불러오기')
  await says('2027-03-02')
  await vi.waitFor(() => expect(field('대진표 이름').value).toBe('봄 대회 준비'))
})

it('shows which results will be deleted before another winner is saved', async () => {
  const title = '가을 탁구 대회'
  await open(title)
  await says('우승 ·')
  const [first] = shownBracket(stored(title)).rounds[0]!.matches
  await press(/^1경기.*8강 결과 수정$/)
  const other = stored(title).participants.find(({ id }) => id === first!.participants[1])!
  await choose(other.name)
  await press('저장')
  await says('승자가 바뀌면 준결승 1경기, 결승 1경기의 결과가 지워집니다.')
  // The warning alone must change nothing; the new winner is stored after the confirmation.
  expect(stored(title).outcomes['0-0']!.winner).toBe(first!.winner)
  await press('다음 결과 초기화하고 수정')
  await vi.waitFor(() => expect(stored(title).outcomes['0-0']!.winner).toBe(other.id))
  // Keys consist of round and match, both from 0, so `2-0` is the final of a bracket that begins
  // with the quarter-finals.
  expect(Object.keys(stored(title).outcomes)).not.toContain('2-0')
})

it('discards a winner that was chosen but not saved', async () => {
  const title = '가을 탁구 대회'
  await open(title)
  const [first] = shownBracket(stored(title)).rounds[0]!.matches
  const nameOf = (id: unknown) => stored(title).participants.find((one) => one.id === id)!.name
  await press(/^1경기.*8강 결과 수정$/)
  await choose(nameOf(first!.participants[1]))
  await press('취소')
  await press('나가기')
  // Waits until the dialog has gone, so that the check below reads a newly opened one and not the
  // abandoned choice.
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  await press(/^1경기.*8강 결과 수정$/)
  await vi.waitFor(() =>
    expect(
      document.querySelector('[role=radio][aria-checked=true]')!.closest('label')!.textContent,
    ).toContain(nameOf(first!.winner)),
  )
})

it('recognises its own result after a request without a response', async () => {
  const title = '겨울 겨루기 한마당'
  await open(title)
  const { rounds } = shownBracket(stored(title))
  const match = rounds.flatMap(({ matches }) => matches).find(({ status }) => status === 'ready')!
  await press(new RegExp(`^${match.index + 1}경기.*${rounds[match.round]!.name} 결과 입력$`))
  const { name } = stored(title).participants.find(({ id }) => id === match.participants[0])!
  await choose(name)
  await press('점수 기록 (선택)')
  const score = () => document.querySelector<HTMLInputElement>(`[aria-label="${name} 점수"]`)!
  await vi.waitFor(() => expect(score()).toBeTruthy())
  await fill(score(), '7')
  await press('저장')
  await says('점수는 양쪽 모두 입력하거나 모두 비워 주세요.')
  await fill(score(), '')
  // Set up only after the incomplete score has been refused in the form, just before the press
  // that is meant to lose its answer.
  server.world.faults.push({ route: 'POST /tournament-brackets/brackets/{id}/result/', lost: true })
  await press('저장')
  await says('다시 눌러도 한 번만 처리됩니다.')
  // Read after the lost request, which has already stored the result. If the second press saved it
  // again, the revision would differ.
  const { revision } = stored(title)
  await press('저장')
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  expect(stored(title)).toMatchObject({
    revision,
    outcomes: { [match.id]: { winner: match.participants[0] } },
  })
})

it('distinguishes opponents with the same name where their scores are entered', async () => {
  const title = '겨울 겨루기 한마당'
  const { participants } = stored(title)
  const { rounds } = shownBracket(stored(title))
  const match = rounds.flatMap(({ matches }) => matches).find(({ status }) => status === 'ready')!
  // Gives both opponents the same name before the page is opened, so that only the labels tell
  // them apart.
  for (const [at, id] of match.participants.entries())
    Object.assign(
      participants.find((one) => one.id === id)!,
      { name: '정도윤', label: `${at + 1}반` },
    )
  await open(title)
  await press(new RegExp(`^${match.index + 1}경기.*${rounds[match.round]!.name} 결과 입력$`))
  await choose('정도윤 (2반)')
  await press('점수 기록 (선택)')
  await fill('정도윤 (2반)', '7')
  await fill('정도윤 (1반)', '3')
  await press('저장')
  // Scores are stored in the order of the match's participants, not in the order of entry: 7 was
  // typed first but belongs to the second.
  await vi.waitFor(() => expect(stored(title).outcomes[match.id]?.scores).toEqual([3, 7]))
})

it('saves results from two devices at once, unless they concern the same match', async () => {
  // Fakes intervals only, so that the test decides when the page's regular update is due while
  // promises and timeouts go on as usual.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const title = '겨울 겨루기 한마당'
  const { rounds } = shownBracket(stored(title))
  const { key } = stored(title)
  const [here, there] = rounds.flatMap(({ matches }) => matches).filter(({ status }) => status === 'ready')
  const nameOf = (id: unknown) => stored(title).participants.find((one) => one.id === id)!.name
  const cardOf = ({ index, round }: typeof here & object) =>
    new RegExp(`^${index + 1}경기.*${rounds[round]!.name} 결과 입력$`)
  // Saves a result past the page, with the revision read at that moment, like a second device that
  // is up to date.
  const atNextTable = (match: typeof here & object, winner: number) =>
    api.action('A1', key, 'result', {
      revision: stored(title).revision,
      match_id: match.id,
      winner: match.participants[winner]!,
      scores: [null, null],
      reason: 'played',
      confirm: false,
    })
  await open(title)
  await press(cardOf(here!))
  await choose(nameOf(here!.participants[0]))
  // The dialog is already open, so the page saves with knowledge from before this result. It must
  // succeed, because the matches differ.
  await atNextTable(there!, 0)
  await press('저장')
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  expect(stored(title).outcomes).toMatchObject({
    [here!.id]: { winner: here!.participants[0] },
    [there!.id]: { winner: there!.participants[0] },
  })

  // The board updates automatically.
  const board = () => document.body.textContent
  const before = board()
  await atNextTable(there!, 1)
  vi.advanceTimersByTime(5_000)
  await vi.waitFor(() => expect(board()).not.toBe(before))

  await press(new RegExp(`^${here!.index + 1}경기.*${rounds[here!.round]!.name} 결과 수정$`))
  // Now the other device changes the very match that is open here, so saving must report the
  // conflict instead of overwriting it.
  await atNextTable(here!, 1)
  await press('저장')
  await says('다른 곳에서 대진표가 변경되었습니다.')

  // After a reset on another device there are no rounds, but the open match keeps its title.
  const { revision } = stored(title)
  await api.action('A1', key, 'reset', { revision, confirm: true })
  vi.advanceTimersByTime(5_000)
  await says('준비 중')
  expect(document.querySelector('[role=dialog]')!.textContent).toContain(
    `${rounds[here!.round]!.name} ${here!.index + 1}경기`,
  )
})

it('refuses a swap that would leave a match without participants', async () => {
  const title = '새해 첫 대회'
  await open(title)
  const { slots } = stored(title)
  // Slots form matches in pairs, and `at ^ 1` gives the other slot of a pair: 0 and 1, 2 and 3.
  // `alone` is a participant without an opponent, `free` an empty slot in another match. With
  // slots a, –, b, –, these are 0 and 3, and swapping them would leave 0 and 1 both empty.
  const alone = slots.findIndex((id, at) => id && !slots[at ^ 1])
  const free = slots.findIndex((id, at) => !id && at !== (alone ^ 1))
  await press('자리 바꾸기')
  const enter = () => new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })
  // The buttons number the slots from 1, hence `at + 1`. Each place is opened and chosen with the
  // Enter key.
  for (const [name, at] of Object.entries({ '첫 번째 자리': alone, '두 번째 자리': free })) {
    ;(await vi.waitFor(() => button(name))).dispatchEvent(enter())
    ;(await vi.waitFor(() => button(new RegExp(`^${at + 1}번 ·`)))).dispatchEvent(enter())
    await settled()
  }
  await press('자리 변경')
  await says('두 자리가 모두 비는 경기가 생깁니다. 다른 자리를 골라 주세요.')
  expect(stored(title).slots).toEqual(slots)
})

it('shows no actions to users who may only read', async () => {
  await open('겨울 겨루기 한마당', 'teacher')
  // Waits for the page's text first; otherwise the missing buttons below might just not have been
  // drawn yet.
  await says('진행 상태와 경기 결과를 확인합니다.')
  expect(buttons(/결과 (입력|수정)/)).toHaveLength(0)
  expect(buttons('다시 준비')).toHaveLength(0)
  expect(button('PDF 저장').disabled).toBe(false)
})
