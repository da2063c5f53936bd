import { beforeAll, expect, it, vi } from 'vitest'
import {
  eventEntries,
  eventHistory,
  eventPeople,
  eventTeams,
  events,
} from '../../../local-server/tables/events'
import { members } from '../../../local-server/tables/members'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { withParticle } from '@/utils/particles'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, chooseFiles, field, fill, press, says } from '../../../tests/page'
import { workbookOf } from '../../../tests/workbookOf'
import { eventParticipationApi as api } from './api'
import EventDetail from './EventDetail.vue'

const server = useLocalServer()
beforeAll(fetchPanels)
const entriesOf = (event: number) =>
  server.world.rows(eventEntries, 'A1').rows.filter((row) => row.event === event)
async function open(path = '1') {
  await server.signIn()
  const opened = await mountApp(EventDetail, {}, `/center/A1/extensions/event-participation/${path}`)
  await says('검색 결과 전체 선택')
  await settled()
  return opened
}
async function choose(count: number) {
  await settled()
  const boxes = [...document.querySelectorAll<HTMLInputElement>('[aria-label$="참가 항목 선택"]')]
  for (const box of boxes.slice(0, count)) box.click()
  await settled()
}
const act = async (task: string) => {
  await press('일괄 처리')
  await press(task)
}
const pick = async (label: string, choice: string) => {
  const select = await vi.waitFor(() => field(label))
  select.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  const option = await vi.waitFor(() => button(choice))
  option.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await settled()
}

it('opens the dialog for participants after creating an event, but only once', async () => {
  const { router } = await open('7?add=1&member=30')
  await says('참가자 구분')
  expect(router.currentRoute.value.query).toEqual({ member: '30' })
})

it('keeps an entered link on the other tabs, and asks before it is lost', async () => {
  const { router } = await open()
  await press('행사 정보')
  await press('자료 추가')
  await fill('자료 링크', 'https://example.com/film')
  await press('참가자')
  await press('행사 정보')
  expect(field('자료 링크').value).toBe('https://example.com/film')
  // Another member's entries on the same page lose nothing.
  await router.push({ query: { member: '30' } })
  void router.push('/center/A1/extensions')
  await press('계속 작성')
  await settled()
  expect(router.currentRoute.value.path).toBe('/center/A1/extensions/event-participation/1')
})

it('records results one after the other in the same editor until none is missing', async () => {
  const rows = entriesOf(1)
  for (const row of rows.slice(3)) row.result_state = 'completed'
  await open()
  await press('결과')
  await press('한하은')
  for (const name of ['한하은', '황소율', '임지우']) {
    await vi.waitFor(() => expect(document.querySelector('[role=dialog] h2')!.textContent).toBe(name))
    await settled()
    await pick('결과 상태', '기록 완료')
    await fill('순위', '1')
    await press('저장하고 다음')
  }
  await says('저장했습니다. 현재 조회 조건에서 다음 미입력 항목이 없습니다.')
  expect(entriesOf(1).filter(({ rank }) => rank === 1)).toHaveLength(3)
})

it("does not register withdrawn participants again, and keeps each entry's own reason", async () => {
  const [first, second, third] = entriesOf(1)
  Object.assign(first!, { registration: 'preparing', attendance: 'absent', reason: '독감' })
  Object.assign(second!, { registration: 'cancelled', reason: '이사' })
  third!.registration = 'preparing'
  await open()
  await choose(3)
  await act('선택 항목 변경')
  await vi.waitFor(() => expect(button('3건 변경').disabled).toBe(true))
  await pick('변경할 상태', '접수 완료')
  await says('참가 취소 1건: ')
  await fill('처리·정정 사유', '일괄 접수')
  await press('2건 변경')
  await says('변경 내용을 저장했습니다.')
  expect(entriesOf(1).slice(0, 3)).toMatchObject([
    { reason: '독감', registration: 'registered' },
    { reason: '이사', registration: 'cancelled' },
    { registration: 'registered' },
  ])
})

it('keeps individually recorded awards, and names those who would lose theirs by a different result', async () => {
  const [first, second] = entriesOf(1)
  Object.assign(first!, { registration: 'registered', result_state: 'pending', awards: ['금상'] })
  Object.assign(second!, { registration: 'registered', result_state: 'pending', awards: [] })
  const bulk = vi.spyOn(api, 'bulk')
  await open()
  await choose(2)
  await act('선택 항목 변경')
  await pick('변경할 항목', '결과 상태')
  await pick('변경할 상태', '기록하지 않음')
  await says('1건의 수상 기록이 삭제됩니다.')
  await pick('변경할 상태', '기록 완료')
  await press('2건 변경')
  await says('변경 내용을 저장했습니다.')
  expect(entriesOf(1).slice(0, 2)).toMatchObject([
    { awards: ['금상'], result_state: 'completed' },
    { awards: [], result_state: 'completed' },
  ])
  const changes = { result_state: 'completed', awards: [], reason: '', correction_reason: '' }
  expect(bulk.mock.calls.map(([, , body]) => body)).toEqual([
    { entries: [expect.objectContaining({ id: second!.id })], changes },
  ])
})

it('changes the remaining entries at the next attempt if one was refused', async () => {
  const [first, second] = entriesOf(1)
  Object.assign(first!, { registration: 'preparing', awards: ['금상'] })
  Object.assign(second!, { registration: 'preparing', awards: [] })
  await open()
  await choose(2)
  await act('선택 항목 변경')
  await pick('변경할 상태', '접수 완료')
  const refusal = { status: 400, body: { detail: '잠시 후 다시 시도해 주세요.' } }
  server.world.faults.push({ route: 'PATCH /event-participation/events/{id}/entries/{entry}/', ...refusal })
  await press('2건 변경')
  await says('잠시 후 다시 시도해 주세요.')
  expect([first!.registration, second!.registration]).toEqual(['preparing', 'registered'])
  await fill('처리·정정 사유', '다시')
  await press('2건 변경')
  await says('변경 내용을 저장했습니다.')
  expect(first!.registration).toBe('registered')
})

it('publishes no missing result, and that of a withdrawn participant only if confirmed', async () => {
  const [first, second] = entriesOf(5)
  first!.registration = 'cancelled'
  second!.result_state = 'empty'
  await open('5')
  await press('결과')
  await says('참가 취소 · 기록 완료')
  await choose(2)
  await act('결과 공개')
  await says('2건은 제외합니다.')
  for (const text of ['참가 취소 1건', '결과 미입력 1건']) expect(document.body.textContent).toContain(text)
  expect(button('0건 공개').disabled).toBe(true)
  field('참가 취소 1건도 함께 처리').click()
  await settled()
  await press('1건 공개')
  await says('1건의 결과를 공개했습니다.')
  expect([first!.published, second!.published].map(Boolean)).toEqual([true, false])
})

it('publishes the previewed results with the selected files, but not later corrections', async () => {
  entriesOf(5)[2]!.result_state = 'completed'
  await open('5')
  await press('결과')
  await choose(2)
  await act('결과 공개')
  await says('선택한 2건을 공개합니다.')
  await press('공개할 첨부 선택')
  // Files can't be chosen while the preview is loading.
  await vi.waitFor(() => expect(button('2건 공개').disabled).toBe(false))
  field('연주 영상').click()
  await settled()
  expect(button('2건 공개').disabled).toBe(true)
  await press('공개 내용 다시 확인')
  await says('첨부: 연주 영상')
  await press('2건 공개')
  await says('2건의 결과를 공개했습니다.')
  const [first] = entriesOf(5)
  expect(first!.published!.attachments).toMatchObject([{ name: '연주 영상' }])
  first!.comment = '나중에 고친 의견'
  expect(first!.published!.comment).not.toBe('나중에 고친 의견')

  // Publishing again must keep the file that the family can already see.
  await choose(1)
  await act('결과 공개')
  await says('첨부: 연주 영상')
  await press('1건 공개')
  await says('1건의 결과를 공개했습니다.')
  expect(first!.published).toMatchObject({
    comment: '나중에 고친 의견',
    attachments: [{ name: '연주 영상' }],
  })

  // Publishing again keeps the file for the family that has it, and names those who would get it for the
  // first time.
  const [, second, third] = entriesOf(5)
  second!.published = { ...second!.published!, attachments: [] }
  Object.assign(third!, { published: null, published_at: null })
  await settled()
  await press('참가자')
  await press('결과')
  await choose(3)
  await act('결과 공개')
  await says('처음 공개하는 결과 1건: ')
  await says('지난번에 공개하지 않은 내용도 공개합니다: ')
  await settled()
  field('연주 영상').click()
  await says('지금 공개된 내용이 사라집니다: ')
  await press('공개 내용 다시 확인')
  await press('3건 공개')
  await says('3건의 결과를 공개했습니다. 공개하지 않은 내용: 시상식 사진.pdf, 연주 영상')
})

it('distinguishes members with the same name by their numbers, even on different pages of the list', async () => {
  const people = [entriesOf(1)[0]!, entriesOf(1)[25]!].map(({ person_id }) =>
    server.world.rows(eventPeople, 'A1').get(person_id!),
  )
  const numbers = people.map((person) => {
    const member = server.world.rows(members, 'A1').get(person.member_id!)
    person.name = member.name = '정도윤'
    return member.member_id
  })
  await open()
  await press(`정도윤(${numbers[0]})`)
  await vi.waitFor(() =>
    expect(document.querySelector('[role=dialog] h2')!.textContent).toBe(`정도윤(${numbers[0]})`),
  )
  await press('취소')
  await press('참가자 추가')
  await vi.waitFor(() => document.querySelector<HTMLElement>('[role=radio][value=existing]')!.click())
  await vi.waitFor(() => field('참가자 또는 팀').click())
  await says(`정도윤(${numbers[1]})`)
})

it('distinguishes members with the same name where teams and contact data are edited', async () => {
  const [team] = server.world.rows(eventTeams, 'A1').rows
  const people = server.world.rows(eventPeople, 'A1')
  const namesakes = team!.people.slice(0, 2).map((id) => people.get(id))
  const numbers = namesakes.map((person) => {
    const member = server.world.rows(members, 'A1').get(person.member_id!)
    person.name = member.name = '정도윤'
    return member.member_id
  })
  team!.people = [namesakes[0]!.id]
  await open()
  await press('행사 정보')
  await press('참가자·팀 정보 관리')
  for (const number of numbers) await says(`정도윤(${number})정보 수정`)
  await press('팀')
  await says(`${team!.name} · 정도윤(${numbers[0]})`)
  await press('정보 수정')
  await press(`정도윤(${numbers[1]}) 참가자 선택`)
  await pick('대표 연락 대상', `정도윤(${numbers[1]})`)
  await press('저장')
  await says('참가자 정보를 저장했습니다.')
  expect(team).toMatchObject({
    people: namesakes.map(({ id }) => id),
    representative: namesakes[1]!.id,
  })
})

it('names withdrawn participants who are added again, and explains how to register them', async () => {
  const entry = entriesOf(1).find(({ division_id }) => division_id === 'poomsae')!
  entry.registration = 'cancelled'
  const { name, member_id } = server.world.rows(eventPeople, 'A1').get(entry.person_id!)
  await open(`1?add=1&member=${member_id}`)
  await press('참가자 추가')
  await says(
    `0건 추가 · 이미 등록된 1건 제외. 참가 취소 상태: ${name}. 다시 참가하면 참가 상세의 ‘접수 상태’를 바꿔 주세요.`,
  )
})

it.each([
  ['참가자', '행사 표시 이름', 'PATCH', 'people/{person}/', eventPeople],
  ['팀', '팀명', 'POST', 'teams/', eventTeams],
] as const)(
  'asks for the name of a %s, and saves text typed after a lost response',
  async (tab, label, method, path, table) => {
    await open()
    await press('행사 정보')
    await press('참가자·팀 정보 관리')
    await press(tab)
    await vi.waitFor(() => buttons('정보 수정')[0]!.click())
    await fill(label, '')
    await press('저장')
    await says(`${withParticle(label, '을')} 입력해 주세요.`)
    await fill(label, '새 이름')
    server.world.faults.push({ route: `${method} /event-participation/events/{id}/${path}`, lost: true })
    await press('저장')
    await says('다시 눌러도 한 번만 처리됩니다.')
    await fill(label, '더 새로운 이름')
    await press('저장')
    const names = () => server.world.rows(table as typeof eventPeople, 'A1').rows.map(({ name }) => name)
    await vi.waitFor(() => expect(names()).toContain('더 새로운 이름'))
  },
)

it('requires at least one person in a team, and keeps the members of a team that has a result', async () => {
  await open()
  await press('행사 정보')
  await press('참가자·팀 정보 관리')
  await press('팀')
  await press('정보 수정')
  entriesOf(1).find(({ team_id }) => team_id)!.result_state = 'completed'
  await press('선택 해제')
  await press('저장')
  await says('팀 구성원을 선택해 주세요.')
  await press('한하은 참가자 선택')
  await press('저장')
  await says('결과가 기록된 팀의 구성원은 바꿀 수 없습니다.')
})

it('publishes nothing of a cancelled event, and sends no notice of unpublished results', async () => {
  const namesakes = entriesOf(5)
    .slice(0, 2)
    .map(({ person_id, published }) => {
      const person = server.world.rows(eventPeople, 'A1').get(person_id)
      const member = server.world.rows(members, 'A1').get(person.member_id)
      person.name = member.name = '한하은'
      return { number: member.member_id, published }
    })
  await open('5')
  await press('결과')
  await choose(2)
  await act('결과 안내')
  await says(`미공개 1건: 한하은(${namesakes.find(({ published }) => !published)!.number})`)
  await says('앱 알림함 1건')
  await press('취소')
  await settled()
  await act('결과 공개')
  await vi.waitFor(() => expect(button('2건 공개').disabled).toBe(false))
  server.world.rows(events, 'A1').get(5).state = 'cancelled'
  await press('2건 공개')
  await says('마무리하거나 취소한 행사입니다.')
})

it('refuses a selection with too many entries', async () => {
  for (const row of entriesOf(1)) row.event = 2
  await open('2')
  await press('검색 결과 전체 선택')
  await says('한 번에 1,000건까지 선택할 수 있습니다.')
  await says('선택 0건')
})

it('imports the selected rows of a spreadsheet, and explains errors in the others', async () => {
  await open('7')
  await press('가져오기')
  const head = ['회원번호', '이름', '참가내용']
  const book = workbookOf({
    안내: [['참가 신청서 모음']],
    품새: [head, ['1001', '', '한글 이름'], ['0000'], ['1002', '', '둘째'], ['1003', '다른 아이']],
    겨루기: [head, ['1004']],
    Sheet4: [],
  })
  await vi.waitFor(() => chooseFiles([new File([book], '명단.xlsx')]))
  await press('내용 확인')
  // One row isn't preselected: its number belongs to a member with another name, so the file may come from another centre.
  await says('적용 가능 3행 · 선택 2행')
  await says('읽지 않은 시트: 안내, 겨루기')
  server.world.rows(events, 'A1').get(7).revision++
  await press('선택한 2행 적용')
  await says('다른 곳에서 내용이 변경되었습니다. ‘내용 확인’을 다시 눌러 주세요.')
  await settled()
  await press('내용 확인')
  await settled()
  await press('선택한 2행 적용')
  await says('선택한 행을 적용했습니다.')
  const people = server.world.rows(eventPeople, 'A1').rows.filter(({ event }) => event === 7)
  expect(people.map(({ member_id }) => member_id)).toEqual([1, 2])
})

it('copies an event exactly once, even if the response is lost', async () => {
  const { router } = await open()
  const before = server.world.rows(events, 'A1').rows.length
  await press('행사 더보기')
  await press('행사 복사')
  const title = (await vi.waitFor(() => field('새 행사명'))).value
  await fill('새 행사명', '')
  await press('복사하고 열기')
  await says('새 행사명을 입력해 주세요.')
  await fill('새 행사명', title)
  server.world.faults.push({ route: 'POST /event-participation/events/{id}/copy/', lost: true })
  await press('복사하고 열기')
  await says('다시 눌러도 한 번만 처리됩니다.')
  // The name is locked: changing it would create a second event.
  expect(field('새 행사명').closest('fieldset')!.disabled).toBe(true)
  await press('복사하고 열기')
  await vi.waitFor(() => expect(router.currentRoute.value.params.eventId).not.toBe('1'))
  expect(server.world.rows(events, 'A1').rows).toHaveLength(before + 1)
})

it('offers only viewing and reopening for a finished event', async () => {
  await open('5')
  expect([...buttons('가져오기'), ...buttons('참가자 추가')]).toEqual([])
  await press('행사 더보기')
  await vi.waitFor(() => button('다시 열기'))
  expect(buttons('수정')).toEqual([])
  await press('다시 열기')
  await fill('처리 사유', '정정')
  await press('행사 다시 열기')
  await says('변경 내용을 저장했습니다.')
  expect(server.world.rows(events, 'A1').get(5).state).toBe('active')
  expect(server.world.rows(eventHistory, 'A1').rows.at(-1)).toMatchObject({
    action: 'event_reopen',
    data: { reason: '정정' },
  })
})

it.each([
  ['an event is cancelled', '2건, 70,000원'],
  ['entries are withdrawn', '1건, 40,000원'],
])('shows the amount to refund before %s', async (what, held) => {
  const [one, other, third] = entriesOf(1)
  for (const entry of entriesOf(1)) Object.assign(entry, { lines: [], registration: 'registered' })
  for (const entry of entriesOf(1).slice(20)) entry.event = 2
  const line = { id: 1, date: '2026-03-02', kind: 'income' as const, amount: 40_000, note: '', voided: false }
  one!.lines = [line]
  other!.lines = [{ ...line, voided: true }]
  third!.lines = [line, { ...line, id: 2, kind: 'refund', amount: 10_000 }]
  await open()
  if (what === 'an event is cancelled') {
    await press('행사 더보기')
    await press('행사 취소')
  } else {
    await choose(2)
    await act('선택 항목 변경')
    await pick('변경할 상태', '참가 취소')
  }
  await says(`받은 참가비는 ${held}입니다.`)
})

it('asks whether a message should also go to withdrawn participants', async () => {
  const [one, other] = entriesOf(1)
  Object.assign(one!, { registration: 'registered' })
  Object.assign(other!, { registration: 'registered' })
  await open()
  await choose(2)
  // The participant withdraws after the list was loaded.
  Object.assign(one!, { registration: 'cancelled' })
  await act('문자 보내기')
  await says('모두에게 보낼까요?')
  await says('참가 취소 1명: ')
})
