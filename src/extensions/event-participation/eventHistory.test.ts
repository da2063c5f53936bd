/*
 * Checks the lines that describe a history entry, including the fallback text when nothing has
 * changed.
 */
import { expect, it } from 'vitest'
import { describeHistoryEntry } from './eventHistory'

// Lines follow the order of the field labels, not of the data; an unknown code such as `lost`
// appears unchanged, and a score of 0 isn't treated as missing.
it.each([
  [{}, ['작업을 완료했습니다.']],
  [{ before: { title: '봄' }, after: { title: '봄' } }, ['작업을 완료했습니다.']],
  [
    {
      before: { awards: [], registration: 'preparing' },
      after: { registration: 'lost', awards: ['금상', '인기상'] },
    },
    ['접수 상태: 준비 중 → lost', '수상명: 없음 → 금상 · 인기상'],
  ],
  [
    { after: { state: 'completed', score: 0 }, count: 3, name: '정하린', title: '대회' },
    ['점수: 없음 → 0', '행사 상태: 없음 → 마무리', '처리 대상: 3건', '대상: 정하린', '행사: 대회'],
  ],
  [{ fee: { received: 50_000, refunded: 0 } }, ['받은 금액 50,000원 · 돌려준 금액 0원']],
])('describes the changes of a history entry: %o', (data, lines) => {
  expect(describeHistoryEntry({ data })).toEqual(lines)
})
