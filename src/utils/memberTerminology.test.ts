/*
 * Checks how the words for members are replaced together with their particles, and how a centre's
 * own word is cached in the browser.
 */
import { describe, expect, it } from 'vitest'
import { applyMemberTitle, loadMemberTitle, saveMemberTitle } from './memberTerminology'

// Each row gives a text and its results for a word ending in a vowel, in a consonant and in ㄹ. The
// last takes 로 like a vowel, but 은 and 과 like a consonant.
it.each([
  ['회원을 선택해 주세요.', '크루를 선택해 주세요.', '학생을 선택해 주세요.', '아이들을 선택해 주세요.'],
  ['회원으로 전환', '크루로 전환', '학생으로 전환', '아이들로 전환'],
  ['수강생이 없습니다', '크루가 없습니다', '학생이 없습니다', '아이들이 없습니다'],
  [
    '회원과의 상담, 회원와의 상담',
    '크루와의 상담, 크루와의 상담',
    '학생과의 상담, 학생과의 상담',
    '아이들과의 상담, 아이들과의 상담',
  ],
  ['관원은)', '크루은)', '학생은)', '아이들은)'],
  ['회원가입한 정회원님', '크루가입한 정크루님', '학생가입한 정학생님', '아이들가입한 정아이들님'],
  ['회원으로서 회원는', '크루으로서 크루는', '학생으로서 학생은', '아이들으로서 아이들은'],
])('%s', (text, ...expected) => {
  expect(['크루', ' 학생 ', '아이들'].map((title) => applyMemberTitle(text, title))).toEqual(expected)
})

it('accepts any value, and uses 회원 if a centre has no word of its own', () => {
  expect([applyMemberTitle(null), applyMemberTitle(7), applyMemberTitle('수강생를 ', ' ')]).toEqual([
    '',
    '7',
    '회원을 ',
  ])
})

describe('the cached title', () => {
  it('is read from the tab first and never belongs to another centre', () => {
    saveMemberTitle('A1', ' 관원 ')
    // Differs from the session value on purpose, to show which one is read first and which remains
    // after the session is cleared.
    localStorage.setItem('member_title_A1', '원생')
    expect([loadMemberTitle('A1'), loadMemberTitle('B2'), loadMemberTitle('')]).toEqual(['관원', '', ''])
    sessionStorage.clear()
    expect(loadMemberTitle('A1')).toBe('원생')
  })
})
