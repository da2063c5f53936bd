import { expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { gradeEntries, gradeEvents, gradeExams } from '../../../../local-server/tables/grades'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, field, fill, press, says } from '../../../../tests/page'
import { gradeManagementApi } from '../api'
import ActionModal from './ActionModal.vue'
import type { GradeAction } from './gradeActions'

const server = useLocalServer()
const ROOT = '/grade-management/exams/{id}/'

async function open(action: GradeAction, more: object = {}) {
  await server.signIn()
  const exam = await gradeManagementApi.exam('A1', '1')
  const { results } = await gradeManagementApi.entries('A1', '1', { state: 'confirmed', page_size: 20 })
  const told: unknown[] = []
  const props = reactive({
    modelValue: true,
    code: 'A1',
    exam,
    selected: results,
    action,
    today: '2026-03-04',
    ...more,
    'onUpdate:modelValue': (isOpen: boolean) => (props.modelValue = isOpen),
    onDone: (message: string) => told.push(message),
    onCopied: ({ title }: { title: string }) => told.push(['copied', title]),
    onDeleted: () => told.push('deleted'),
    onOutdated: () => told.push('outdated'),
  })
  await mountApp(ActionModal, props, '/center/A1/extensions/grade-management/1')
  return { told, selected: results }
}
const entries = () => server.world.rows(gradeEntries, 'A1').rows.filter(({ exam }) => exam === 1)
const events = (action: string) =>
  server.world.rows(gradeEvents, 'A1').rows.filter((event) => event.action === action)
/** Clicks twice, like an impatient user. */
const pressTwice = async (name: string) => {
  await vi.waitFor(() => expect(button(name).disabled).toBe(false))
  const found = button(name)
  found.click()
  found.click()
  await settled()
  found.click()
}
const tells = (told: unknown[], ...expected: unknown[]) => vi.waitFor(() => expect(told).toEqual(expected))

it('confirms entries together with their edits', async () => {
  const [first] = entries()
  const { told } = await open('confirm', {
    changes: [
      {
        id: '00000000-0000-4000-8000-000000000001',
        revision: 1,
        answers: { 1: { score: '77' } },
        state: 'confirmed',
      },
    ],
  })
  await press('선택한 성적 확정')
  await tells(told, '변경 내용을 저장했습니다.')
  expect(entries()[0]).toMatchObject({
    id: first!.id,
    revision: 2,
    state: 'confirmed',
    answers: { 1: { score: '77' } },
  })
})

it('requires a reason, and shows the server’s refusal', async () => {
  const { told, selected } = await open('remove')
  const before = entries().length
  // Members who have scores are removed only if the user ticks the box for them.
  await says(`성적 있음 ${selected.length}명`)
  expect(button('대상에서 제외').disabled).toBe(true)
  document.querySelector<HTMLElement>('[role=checkbox]')!.click()
  await settled()
  await press('대상에서 제외')
  await says('사유를 입력해 주세요.')
  await fill(document.querySelector<HTMLTextAreaElement>('[aria-label="처리 사유"]')!, '전학')
  await pressTwice('대상에서 제외')
  await tells(told, '변경 내용을 저장했습니다.')
  expect(entries()).toHaveLength(before - selected.length)
})

it('previews the report cards as families will see them, then publishes them once', async () => {
  const { told, selected } = await open('publish')
  await says('꾸준히 복습한 결과가 보입니다.')
  const late = server.hold(`POST ${ROOT}publish/`)
  document.querySelectorAll<HTMLElement>('[role=checkbox]')[0]!.click()
  await settled()
  expect(button('성적 공개').disabled).toBe(true)
  late.release()
  await settled()
  expect(document.body.textContent).not.toContain('꾸준히 복습한 결과가 보입니다.')
  await pressTwice('성적 공개')
  await tells(told, `${selected.length}명의 성적을 공개했습니다.`)
  expect(events('published')).toHaveLength(1)
  expect(entries()[0]!.published!.comment).toBe('')
})

const [OLD, NEW] = ['지난 의견', '새 의견']
// Comments of three children: as currently written, and as published for their families (`null`: never published).
it.each([
  ['for the first time', [NEW, NEW, NEW], [null, null, null], [NEW, NEW, NEW], []],
  ['again after a correction', [NEW, NEW, NEW], [OLD, OLD, OLD], [NEW, NEW, NEW], []],
  [
    'again after one was added or held back',
    [NEW, NEW, NEW],
    [OLD, '', OLD],
    [NEW, NEW, NEW],
    ['지난번에 공개하지 않은 내용도 공개합니다: 임지우'],
  ],
  [
    'again after all were added or held back',
    [NEW, NEW, NEW],
    ['', '', null],
    ['', '', ''],
    ['지난번에 공개하지 않아 이번에도 공개하지 않습니다: 황소율, 임지우'],
  ],
  ['again with a child that was absent', [NEW, '', NEW], [OLD, '', OLD], [NEW, '', NEW], []],
  ['again with a child that joined later', [NEW, NEW, NEW], [OLD, OLD, null], [NEW, NEW, NEW], []],
])('publishes comments %s', async (_when, written, read, published, note) => {
  await server.signIn()
  const rows = entries()
    .filter(({ state }) => state === 'confirmed')
    .slice(0, 3)
  const list = () => gradeManagementApi.entries('A1', '1', { state: 'confirmed', page_size: 3 })
  const { results } = await list()
  for (const [at, row] of rows.entries()) {
    const before = read[at]
    row.comment = written[at]!
    row.published = before === null ? null : { ...results[at]!.result, comment: before! }
    row.published_at = before === null ? null : '2026-03-04T09:00:00Z'
  }
  const { told } = await open('publish', { selected: (await list()).results })
  await vi.waitFor(() => expect(button('성적 공개').disabled).toBe(false))
  const notes = [...document.querySelectorAll('[role=dialog] [data-slot=description]')]
  expect(notes.map(({ textContent }) => textContent).filter((text) => text.startsWith('지난번'))).toEqual(
    note,
  )
  await press('성적 공개')
  const isHeldBack = !published.some(Boolean)
  await tells(told, `3명의 성적을 공개했습니다.${isHeldBack ? ' 공개하지 않은 내용: 개인 의견' : ''}`)
  expect(rows.map((row) => row.published!.comment)).toEqual(published)
})

it('doesn’t close an exam with open scores', async () => {
  await open('close')
  await press('입력 마감')
  await says('확정하지 않은 성적이 있습니다.')
})

it('loads the page again after a refusal caused by a colleague’s change', async () => {
  const { told } = await open('unpublish')
  entries().find(({ published }) => published)!.revision++
  await press('공개 취소')
  await says('다른 곳에서 성적이나 시험 정보가 변경되었습니다.')
  await press('돌아가기')
  await tells(told, 'outdated')
})

it('sends a notification once, even if the request gets no response', async () => {
  const { told } = await open('notify')
  await says('미공개 3명')
  await says('앱 알림함 2건 · 연결되지 않은 회원 0명')
  server.world.faults.push({ route: `POST ${ROOT}notifications/`, lost: true })
  await press('앱 알림함에 보내기')
  await says('같은 안내는 한 번만 발송됩니다.')
  await press('앱 알림함에 보내기')
  await tells(told, '앱 알림함에 2건 저장했습니다.')
  expect(events('notified')).toHaveLength(1)
})

it('creates one copy with the same criteria, even if the request gets no response', async () => {
  const { told } = await open('copy')
  const before = server.world.rows(gradeExams, 'A1').rows.length
  server.world.faults.push({ route: `POST ${ROOT}action/`, lost: true })
  await press('새 시험 만들기')
  await says('다시 눌러도 한 번만 처리됩니다.')
  expect(field('새 시험명').closest('fieldset')!.disabled).toBe(true)
  await pressTwice('새 시험 만들기')
  await tells(told, ['copied', '12월 학력 평가 복사'])
  const rows = server.world.rows(gradeExams, 'A1').rows
  expect(rows).toHaveLength(before + 1)
  expect(rows.at(-1)).toMatchObject({ date: '2026-03-04', family_exam_id: '1' })
})

it('skips no page of the history after a failure, and repeats no line when a colleague saves meanwhile', async () => {
  await server.signIn()
  const publish = (actor: string) =>
    server.world
      .rows(gradeEvents, 'A1')
      .add({ exam: 1, action: 'published', actor, at: '2026-03-04T01:00:00Z', data: {} })
  for (let count = 1; count <= 24; count++) publish(`직원${count}`)
  await open('history')
  await says('직원24')
  publish('이동료')
  server.world.faults.push({ route: `GET ${ROOT}history/`, status: 500 })
  await press('이력 더 보기')
  await press('다시 조회')
  await says('시험 등록')
  await says('직원1 ·')
  expect(document.querySelectorAll('[role=dialog] li')).toHaveLength(25)
  expect(document.body.textContent).not.toContain('이력 더 보기')
})
