import type { Editor } from '@tiptap/core'
import { expect, it, vi } from 'vitest'
import { savedQuestions } from '../../../../local-server/tables/exams'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { buttons, fill, press, says } from '../../../../tests/page'
import { examBuilderApi as api } from '../api'
import QuestionBank from './QuestionBank.vue'

const server = useLocalServer()
const rows = () => server.world.rows(savedQuestions, 'A1').rows
async function open(props: object = {}) {
  await server.signIn()
  const settings = await api.settings('A1')
  await mountApp(QuestionBank, { code: 'A1', settings, ...props }, '/center/A1/extensions/exam-builder')
  await says('총 22개')
}
/** Opens a question by its position in the list. */
const openRow = (at: number) => press('보기', document.querySelectorAll('tbody tr')[at]!)

async function beginQuestion() {
  await press('문제 등록')
  await press('저장')
  await says('문제 내용을 입력해 주세요.')
  const { editor } = await vi.waitFor(
    () => document.querySelector('[role=dialog] .ProseMirror') as never as { editor: Editor },
  )
  editor.commands.setContent('<p>태권도의 띠는 몇 가지인가요?</p>', { emitUpdate: true })
  await settled()
}

it('emits the selected question, and offers no other actions', async () => {
  const onPick = vi.fn()
  await open({ pick: true, onPick })
  expect(buttons('문제 등록')).toHaveLength(0)
  await press('추가', document.querySelector('tbody tr')!)
  expect(onPick).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: '1' }))
  expect(document.querySelector('[role=dialog]')).toBeNull()
})

it('copies a question that belongs to somebody else', async () => {
  await open()
  const { id, content } = rows().find(({ can_edit }) => !can_edit)!
  await openRow(id - 1)
  await says('채점 방식:')
  expect(buttons('저장')).toHaveLength(0)
  expect(buttons('보관')).toHaveLength(0)
  await press('복사')
  await fill('단원', '복사한 단원')
  await press('저장')
  await says('총 23개')
  expect(rows().at(-1)).toMatchObject({ unit: '복사한 단원', content, can_edit: true })
  expect(rows().find((row) => row.id === id)!.unit).not.toBe('복사한 단원')
})

it.each([
  ['makes one question', beginQuestion, 'POST /exam-builder/questions/', 25],
  ['changes a question', () => openRow(0), 'PATCH /exam-builder/questions/{id}/', 24],
])('%s, including text typed after a lost response', async (_what, begin, route, count) => {
  await open()
  await begin()
  await fill('단원', '첫 단원')
  server.world.faults.push({ route, lost: true })
  await press('저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill('단원', '고친 단원')
  await press('저장')
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  expect(rows()).toHaveLength(count)
  expect(rows().filter(({ unit }) => ['첫 단원', '고친 단원'].includes(unit))).toMatchObject([
    { unit: '고친 단원' },
  ])
})

it("keeps a colleague's corrected answer when the same question was edited here", async () => {
  await open()
  await openRow(0)
  await fill('단원', '내 단원')
  const [question] = rows()
  server.world.rows(savedQuestions, 'A1').change(question!.id, {
    unit: '동료의 단원',
    content: { ...question!.content, points: '9' },
  })
  await press('저장')
  await press('최신 정보 확인하고 내 입력 유지')
  await says('다른 사람도 바꾼 항목: 단원.')
  await press('저장')
  await vi.waitFor(() => expect(rows()[0]!.unit).toBe('내 단원'))
  expect(rows()[0]!.content.points).toBe('9')
})

it("archives a question, and reloads the list after a conflict with a colleague's change", async () => {
  await open()
  await openRow(0)
  await press('보관')
  await says('총 21개')
  expect(rows()[0]!.archived).toBe(true)

  await openRow(0)
  await fill('단원', '내 단원')
  server.world.faults.push({ route: 'PATCH /exam-builder/questions/{id}/', status: 409 })
  await press('저장')
  await vi.waitFor(() => expect(document.querySelector('[role=dialog] [role=alert]')).not.toBeNull())
  Object.assign(rows()[1]!, { unit: '동료의 단원', revision: 2 })
  await press('취소')
  await press('나가기')
  await says('동료의 단원')
  await settled()
  expect(rows()[1]!.unit).toBe('동료의 단원')
})
