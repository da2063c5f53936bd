import { beforeAll, expect, it, vi } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { attendance } from '../../../local-server/tables/attendance'
import { lessons } from '../../../local-server/tables/lessons'
import { makeups } from '../../../local-server/tables/makeups'
import { members } from '../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import type { Makeup } from '@/api/lessonMakeups'
import { instructorChoices, lessonChoices } from './makeup/makeupForm'
import { isMakeupOverdue } from './makeup/makeupTexts'
import MakeupPanel from './MakeupPanel.vue'

const server = useLocalServer()
const rows = () => server.world.rows(makeups, 'A1').rows
const dialog = () => document.querySelector('[role=dialog]')!

async function open(props: Record<string, unknown> = {}, account = 'owner') {
  await server.signIn(account)
  const heard: string[] = []
  const given = reactive({ code: 'A1', lessonId: '2', enabled: true, canManage: true, ...props })
  const Host = defineComponent({
    render: () =>
      h(MakeupPanel, {
        ...given,
        onRegistered: () => heard.push('registered'),
        onConsumePrefill: () => heard.push('consume-prefill'),
      }),
  })
  await mountApp(Host, {}, '/center/A1/lesson/2/attendance')
  await settled()
  return { given, heard }
}
/** Finds the row by its absence: the date of a make-up class may also be the date of another absence. */
async function openRow({ source_id }: { source_id: number }) {
  await vi.waitFor(() => expect(dialog()).toBeNull())
  const { member_id, date } = server.world.rows(attendance, 'A1').get(source_id)
  const absence = `${server.world.rows(members, 'A1').get(member_id).name}${date} · `
  const row = [...document.querySelectorAll('tbody tr')].find((one) => one.textContent!.includes(absence))!
  row.querySelector<HTMLElement>('.record-link')!.click()
  await says('변경 이력')
  await settled()
}
/** Opens the form for an absence that has no make-up class yet. */
async function openAbsence(given: Record<string, unknown>) {
  const taken = new Set(rows().map(({ source_id }) => source_id))
  const absence = server.world
    .rows(attendance, 'A1')
    .rows.find((row) => row.lesson_id === 2 && row.status === '결석' && !taken.has(row.id))!
  Object.assign(given, { prefill: { member_id: absence.member_id, date: absence.date } })
  await says('원래 결석')
  await settled()
  return absence
}
async function choose(label: string, option: string) {
  const key = { key: 'Enter', bubbles: true }
  field(label, dialog() ?? document).dispatchEvent(new KeyboardEvent('keydown', key))
  await says(option)
  button(option).dispatchEvent(new KeyboardEvent('keydown', key))
  await settled()
}
const save = async (name = '저장') => {
  await press(name, dialog())
  await settled()
}

beforeAll(() => import('./makeup/MakeupModal.vue'))

it('schedules a make-up class, moves it to another lesson and corrects it with a reason', async () => {
  const { given, heard } = await open()
  const absence = await openAbsence(given)
  expect(dialog().textContent).toContain(`${absence.date} · `)

  server.world.faults.push({ route: 'POST /lesson/{id}/makeups/', lost: true })
  await save()
  await says('내용을 바꾸기 전에 같은 요청으로 다시 시도해 주세요.')
  expect(dialog().querySelector('textarea')!.disabled, 'a corrected one would be a second').toBe(true)
  await save()
  const made = rows().filter(({ source_id }) => source_id === absence.id)
  expect(made).toMatchObject([{ status: 'pending', target_lesson_id: 2, date: null }])
  expect(heard).toEqual(['consume-prefill', 'registered'])

  await openRow(made[0]!)
  await press('일정 변경', dialog())
  await settled()
  await choose('보강할 수업', '품새반')
  await save()
  expect(made).toMatchObject([{ status: 'pending', target_lesson_id: 3 }])
})

it('warns when a make-up class is later than the end of its lesson', async () => {
  const { given } = await open()
  server.world.rows(lessons, 'A1').get(2).end_day = '2026-02-28'
  await openAbsence(given)
  await fill(
    document.querySelector<HTMLInputElement>('[role=dialog] [aria-label="보강 날짜"]')!,
    '2026-03-04',
  )
  await says('2026.02.28에 끝난 수업입니다.')
  await choose('보강할 수업', '품새반')
  await vi.waitFor(() => expect(dialog().textContent).not.toContain('끝난 수업입니다.'))
})

it('requires a reason and the latest data to correct a recorded make-up class', async () => {
  await open()
  const row = rows().find(({ status, target_lesson_id }) => status === 'scheduled' && target_lesson_id === 3)!
  const stored = () => rows().find(({ id }) => id === row.id)!
  await openRow(row)
  await press('출결 기록', dialog())
  await save()
  expect(row).toMatchObject({ status: 'completed', attendance_status: '출석' })

  await choose('상태', '전체')
  await openRow(row)
  await press('출결 기록', dialog())
  await choose('보강 출결', '결석')
  await fill('변경 사유', ' ')
  await save()
  await says('변경 사유를 입력해 주세요.')
  await fill('변경 사유', '다른 회원과 바뀌어 기록됨')
  Object.assign(row, { revision: row.revision + 1, due_date: '2030-01-02' })
  await save()
  await says('다른 곳에서 보강 정보가 변경되었습니다.')
  // The list behind the dialog shows the change as well.
  await vi.waitFor(() => expect(document.querySelector('tbody')!.textContent).toContain('2030-01-02'))
  expect([button('저장', dialog()).disabled, stored().status]).toEqual([true, 'completed'])

  await save('최신 내용 불러오기')
  await press('출결 기록', dialog())
  await choose('보강 출결', '결석')
  await fill('변경 사유', '다른 회원과 바뀌어 기록됨')
  await save()
  expect(stored()).toMatchObject({ status: 'missed', attendance_status: '결석' })
  await openRow(row)
  await says('다른 회원과 바뀌어 기록됨')
})

it('returns to the record after loading it again has failed', async () => {
  await open()
  const row = rows().find(({ status }) => status === 'scheduled')!
  await openRow(row)
  await press('출결 기록', dialog())
  row.revision = Number(row.revision) + 1
  await save()
  server.world.faults.push({ route: 'GET /lesson/{id}/makeups/{makeup}/', status: 500 })
  await save('최신 내용 불러오기')
  await press('취소', dialog())
  await says('변경 이력')
})

it('runs the latest action after an earlier one got no response', async () => {
  await open()
  const row = rows().find(({ status }) => status === 'scheduled')!
  await openRow(row)
  await press('일정 변경', dialog())
  await fill('메모', '준비물: 보호대')
  server.world.faults.push({ route: 'PATCH /lesson/{id}/makeups/{makeup}/', lost: true })
  await save()
  await says('같은 요청으로 다시 시도해 주세요.')
  await press('취소', dialog())
  await press('나가기')
  await settled()

  await press('출결 기록', dialog())
  await save()
  expect(row).toMatchObject({ note: '준비물: 보호대', status: 'completed', attendance_status: '출석' })
})

it('moves the end of a class along with its start', async () => {
  await open()
  const row = rows().find(({ status }) => status === 'scheduled')!
  Object.assign(row, { start_time: '19:00', end_time: '19:50' })
  await openRow(row)
  await press('일정 변경', dialog())
  await settled()
  await fill('시작 시간', '20:30')
  await save()
  expect(row).toMatchObject({ start_time: '20:30', end_time: '21:20' })
})

it('distinguishes absences of two children with the same name', async () => {
  const [first, second] = server.world
    .rows(attendance, 'A1')
    .rows.filter(({ lesson_id, status }) => lesson_id === 2 && status === '결석')
    .filter(({ member_id }, at, all) => all.findIndex((one) => one.member_id === member_id) === at)
    .slice(0, 2)
    .map(({ member_id }) =>
      Object.assign(server.world.rows(members, 'A1').get(member_id), { name: '문가온' }),
    )
  await open()
  await press('보강 등록')
  await fill('회원 이름 검색', '문가온')
  await press('검색', dialog())
  await settled()
  field('원래 결석', dialog()).dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await says(`문가온(${first!.member_id})`)
  await says(`문가온(${second!.member_id})`)
})

it('rejects an absence that a colleague has already registered', async () => {
  const { given } = await open()
  const absence = await openAbsence(given)
  rows().push({ ...rows()[0]!, id: 999, source_id: absence.id })
  await save()
  await says('이미 보강을 등록한 결석입니다.')
})

it('returns to the first page when the current one no longer exists', async () => {
  const [first] = rows()
  for (let id = 100; id < 140; id++) rows().push({ ...first!, id })
  await open()
  rows().length = 1
  await press('다음 페이지')
  await settled()
  expect(document.querySelectorAll('tbody tr')).toHaveLength(1)
})

it('asks before going back to a make-up class discards input', async () => {
  await open()
  await openRow(rows().find(({ status }) => status === 'scheduled')!)
  await press('일정 변경', dialog())
  await settled()
  await press('취소', dialog())
  await press('일정 변경', dialog())
  await fill('메모', '준비물: 보호대')
  await press('취소', dialog())
  await press('계속 작성')
  expect(field('메모', dialog()).value).toBe('준비물: 보호대')
  await press('취소', dialog())
  await press('나가기')
  await vi.waitFor(() => expect(buttons('일정 변경', dialog())).toHaveLength(1))
})

it("doesn't consume the given absence while make-up classes can't be registered", async () => {
  const { heard } = await open({ enabled: false, prefill: { member_id: 1, date: '2026-03-04' } })
  await says('보강 관리가 꺼져 있습니다.')
  expect([heard, dialog(), buttons('보강 등록').length]).toEqual([[], null, 0])
})

it.each([
  ['missed', '2026-03-03', true],
  ['scheduled', '2026-03-04', false],
  ['completed', '2026-03-03', false],
  ['pending', '', false],
] as const)('a %s make-up class due on "%s" is overdue: %s', (status, due_date, isOverdue) =>
  expect(isMakeupOverdue({ status, due_date }, '2026-03-04')).toBe(isOverdue),
)

it('keeps the chosen lesson and instructor when they are no longer offered', () => {
  const record = {
    target_lesson_id: 3,
    target_lesson_title: '품새반',
    instructor_id: 9,
    instructor_name: '박강사',
  } as Makeup
  const offered = [{ id: 2, title: '초등부', instructors: [{ id: 1, name: '김원장' }] }]
  const lessons = lessonChoices(offered, record)
  expect(lessons.map(({ title }) => title)).toEqual(['초등부', '품새반 (기존 배정)'])
  expect(instructorChoices(lessons, '3', record)).toEqual([{ id: 9, name: '박강사 (기존 배정)' }])
  expect(instructorChoices(lessons, '2', record)).toEqual(offered[0]!.instructors)
})
