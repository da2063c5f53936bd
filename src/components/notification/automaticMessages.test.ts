import { expect, test } from 'vitest'
import { messageSize, messageValues, variableProblem } from './automaticMessages'

test.each([
  ['{{ 이름}}님 {{상호명 }}', 'message', ''],
  ['{{ 연락처 }} {{ 하원시간 }} #{{이름}}', 'message', ''],
  [
    '#{이름} #{호칭}이 {{ 출석시간 }}에 출석',
    'message',
    '지원하지 않는 변수: #{이름}, #{호칭}. 변수 이름을 확인해 주세요.',
  ],
  ['{{ 성함 }} {{ 반 }} {{성함}}', 'message', '지원하지 않는 변수: 성함, 반. 변수 이름을 확인해 주세요.'],
  [
    '#{ 학생명 } {{ 이름 }}',
    'template',
    '지원하지 않는 변수: 학생명, {{ 이름 }}. 변수 이름을 확인해 주세요.',
  ],
] as const)('%s as a %s', (text, channel, problem) => expect(variableProblem(text, channel)).toBe(problem))

test.each([
  [20, { bytes: 60, kind: 'SMS' }],
  [30, { bytes: 90, kind: 'SMS' }],
  [31, { bytes: 93, kind: 'LMS' }],
])('%i syllables', (count, size) => expect(messageSize('가'.repeat(count))).toEqual(size))

test('a text that the centre has emptied stays empty; a missing one has its default', () => {
  const values = messageValues({ leave_message: '', off_message: null })
  expect(values.leave_message).toBe('')
  expect(values.off_message).toBe('{{ 이름 }} {{ 호칭 }}이 차량에서 하차했습니다.\n\n{{ 상호명 }}')
  expect(Object.keys(values)).toHaveLength(22)
})
