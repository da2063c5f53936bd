import { expect, it } from 'vitest'
import { permanentProblem } from './permanentProblem'
import { NOT_FOUND } from './refusal'

it.each([
  ['', '심사를 찾을 수 없습니다.'],
  [NOT_FOUND, '심사를 찾을 수 없습니다.'],
  ['다른 센터의 심사입니다.', '다른 센터의 심사입니다.'],
])('reports once that something is gone, with the server’s reason "%s" if there is one', (reason, told) => {
  const problem = permanentProblem({ response: { status: 404 } }, '심사를 불러오지 못했습니다.', reason)
  expect(problem).toBe(`${told} 삭제되었거나 접근 권한이 변경되었을 수 있습니다.`)
})
