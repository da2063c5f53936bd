/*
 * Checks one ordinary pair of particles and the pair 으로/로, which treats a final ㄹ like a vowel.
 */
import { expect, it } from 'vitest'
import { withParticle } from './particles'

// "5678" ends in 팔, so it takes 을 but 로. "(1012)" is skipped and 윤 decides, while "(1반)" isn't
// only digits, so 반 does.
it.each([
  ['태권도 기본 심사', '태권도 기본 심사를', '태권도 기본 심사로'],
  ['강도윤', '강도윤을', '강도윤으로'],
  ['아이들', '아이들을', '아이들로'],
  ['봄 발표회(1반)', '봄 발표회(1반)을', '봄 발표회(1반)으로'],
  ['정도윤(1012)', '정도윤(1012)을', '정도윤(1012)으로'],
  [5678, '5678을', '5678로'],
  ['010-0000-0002', '010-0000-0002를', '010-0000-0002로'],
  ['30,000', '30,000을', '30,000으로'],
  ['Level B', 'Level B를', 'Level B로'],
  ['team.xlsx', 'team.xlsx를', 'team.xlsx로'],
])('%s', (word, ...expected) => {
  expect([withParticle(word, '을'), withParticle(word, '로')]).toEqual(expected)
})
