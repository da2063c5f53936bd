import { defineComponent, h, reactive } from 'vue'
import { expect, it } from 'vitest'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { buttons, field, fill, press, says } from '../../../../tests/page'
import { createQuestion } from '../questions'
import type { ExamQuestion } from '../records'
import QuestionEditor from './QuestionEditor.vue'

const server = useLocalServer()
async function edit(given: Partial<ExamQuestion>) {
  await server.signIn()
  const owner = reactive({ question: { ...createQuestion(given.type), ...given } })
  const Owner = defineComponent(
    () => () =>
      h(QuestionEditor, {
        modelValue: owner.question,
        'onUpdate:modelValue': (question: ExamQuestion) => (owner.question = question),
      }),
  )
  await mountApp(Owner, {}, '/center/A1')
  await settled()
  return owner
}
const box = (label: string) => document.querySelector<HTMLElement>(`[role=checkbox][aria-label="${label}"]`)!
async function changeType(label: string) {
  const select = document.querySelector<HTMLElement>('[role=combobox]')!
  select.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await settled()
  const option = [...document.querySelectorAll('[role=option]')].find((one) => one.textContent === label)!
  option.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await settled()
}

it.each([
  ['choice', ['2'], ['b']],
  ['multiple', ['1', '2'], ['a', 'b']],
] as const)('sets the correct choices of a %s question', async (type, marks, solutions) => {
  const choices = ['a', 'b', 'c'].map((id) => ({ id, text: id }))
  const owner = await edit({ type, choices })
  for (const at of ['1', '2']) box(`${at}번 보기 정답`).click()
  await settled()
  expect(owner.question.solutions).toEqual(solutions)
  expect(marks.map((at) => box(`${at}번 보기 정답`).getAttribute('aria-checked'))).toEqual(
    marks.map(() => 'true'),
  )
  await press('2번 보기 삭제')
  expect(owner.question.solutions).toEqual(solutions.filter((id) => id !== 'b'))
  expect(buttons(/번 보기 삭제/)).toHaveLength(0)
  for (let more = 0; more < 6; more++) await press('보기 추가')
  expect(buttons('보기 추가')).toHaveLength(0)
  expect(owner.question.choices).toHaveLength(8)
})

it('clears the answers when the type changes, and keeps everything else', async () => {
  const given = { points: '2.5', body: '<p>문제</p>', explanation: '<p>해설</p>', case_sensitive: false }
  const owner = await edit({ ...given, solutions: ['x'] })
  const { id } = owner.question
  await changeType('O/X')
  expect(owner.question).toMatchObject({ ...given, id, type: 'ox', solutions: [] })
  expect(owner.question.choices.map((one) => one.id)).toEqual(['o', 'x'])
  expect(buttons('보기 추가')).toHaveLength(0)
  await changeType('객관식')
  expect(owner.question.choices.map(({ text }) => text)).toEqual(['', '', '', ''])
  await fill('배점', '1.50')
  expect(owner.question.points).toBe('1.50')
})

it('shows whether an answer would be accepted, but not after the text has changed', async () => {
  const owner = await edit({ type: 'short' })
  await fill('인정할 정답', 'apple\n\npear')
  expect(owner.question.solutions).toEqual(['apple', '', 'pear'])
  await press('정답 인정 여부 확인')
  await fill('예시 답안', 'pear')
  await press('확인')
  await says('정답으로 인정합니다.')
  await fill('예시 답안', 'Pear')
  expect(document.body.textContent).not.toContain('정답으로')

  const held = server.hold('POST /exam-builder/questions/check/')
  await press('확인')
  await fill(field('인정할 정답'), 'Pear')
  await held.release()
  await settled()
  expect(document.body.textContent).not.toContain('정답으로')
  await press('확인')
  await says('정답으로 인정합니다.')
})
