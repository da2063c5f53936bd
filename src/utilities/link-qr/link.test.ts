/*
 * Checks which typed addresses become a QR link and in what form, which are refused with which
 * message, and how the title and file name follow from the input.
 */
import { describe, expect, it } from 'vitest'
import { normalizeQrUrl, qrFileName, validateQrInput } from './link'

const SCHEME = 'http:// 또는 https://로 시작하는 웹 주소를 입력해 주세요.'
const HOST = /^사이트 주소를 확인해 주세요/

describe('web addresses for QR codes', () => {
  it.each([
    ['example.com', 'https://example.com/'],
    ['localhost:8080', 'https://localhost:8080/'],
    ['example.com:8080/a?b=1#c', 'https://example.com:8080/a?b=1#c'],
    ['HTTP://Example.com./', 'http://example.com./'],
    ['http://[::1]/', 'http://[::1]/'],
    ['192.168.0.1', 'https://192.168.0.1/'],
    ['한글.kr/신청', 'https://xn--bj0bj06e.kr/%EC%8B%A0%EC%B2%AD'],
  ])('reads %s', (typed, href) => expect(normalizeQrUrl(typed)).toBe(href))

  it.each([
    [' ', 'QR로 연결할 웹 주소를 입력해 주세요.'],
    ['example.com/a b', '주소 안의 공백·줄바꿈을 지우고 다시 입력해 주세요.'],
    ['example.com\u200b', '주소 안의 공백·줄바꿈을 지우고 다시 입력해 주세요.'],
    ['//example.com', SCHEME],
    ['mailto:a@example.com', SCHEME],
    ['javascript:alert(1)', SCHEME],
    ['ftp://example.com', SCHEME],
    ['https://', /^웹 주소를 확인해 주세요/],
    ['https://user@example.com', '아이디·비밀번호가 포함되지 않은 웹 주소를 입력해 주세요.'],
    ['intranet', HOST],
    [`${'a'.repeat(64)}.com`, HOST],
    [`example.com/${'가'.repeat(132)}`, '주소가 너무 깁니다. 해당 사이트의 공유용 주소를 사용해 주세요.'],
  ])('refuses %s', (typed, message) => expect(() => normalizeQrUrl(typed)).toThrow(message))

  it('validates the address before the title, and names the file after either', () => {
    expect(() => validateQrInput('', 'a'.repeat(61))).toThrow(/웹 주소를 입력/)
    expect(() => validateQrInput('example.com', 'a'.repeat(61))).toThrow(/60자 이내/)
    expect(() => validateQrInput('example.com', 'a\tb')).toThrow(/줄바꿈 없이/)
    // An empty title falls back to the host name, but `...` is not empty, so it ends in the fixed
    // fallback word.
    const name = (title: string) => qrFileName({ href: 'https://example.com/', title })
    expect([name('수강 신청하기'), name(''), name('...'), name('a/b')]).toEqual([
      '수강 신청하기-QR.png',
      'example.com-QR.png',
      '링크-QR.png',
      'a_b-QR.png',
    ])
  })
})
