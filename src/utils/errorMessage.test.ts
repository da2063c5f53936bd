import { describe, expect, it } from 'vitest'
import { errorMessage } from './errorMessage'

const FALLBACK = '목록을 불러오지 못했습니다.'
const answer = (data: unknown, headers = {}, status = 400) => ({ response: { status, headers, data } })
const bytes = (text: string, type = 'application/json') => new Blob([text], { type })
const nested = (levels: number): object => (levels ? [nested(levels - 1)] : ['깊은 곳'])

describe('messages of the server', () => {
  it.each<[string, unknown, string, number?]>([
    [
      'the detail, trimmed',
      { detail: ' 이미 등록된 회원입니다. ', message: 'no' },
      '이미 등록된 회원입니다.',
    ],
    ['the message without a detail', { detail: '', message: '다시 시도' }, '다시 시도'],
    [
      'all field errors in their order',
      { tel: ['번호 확인'], name: ['필수', '20자 이하'] },
      '번호 확인 필수 20자 이하',
    ],
    ['a structured detail', { detail: { a: ['하나'], b: { c: '둘' } } }, '하나 둘'],
    ['Korean words of a broken server', { detail: '점검 중입니다.' }, '점검 중입니다.', 503],
    ['line breaks', { detail: '한 줄\n두 줄' }, '한 줄\n두 줄'],
    ['bytes with JSON', bytes('{"detail":"권한 없음"}'), '권한 없음'],
    ['up to 2,000 characters', { a: '가'.repeat(1_999), b: '나' }, `${'가'.repeat(1_999)} 나`],
  ])('shows %s', async (_case, data, text, status) => {
    expect(await errorMessage(answer(data, {}, status), FALLBACK)).toBe(text)
  })

  it.each<[string, unknown]>([
    ['no answer', { code: 'ERR_NETWORK', message: 'Network Error' }],
    ['a web page', answer({ detail: 'x' }, { 'Content-Type': 'text/html; charset=utf-8' })],
    ['plain text', answer('Bad Gateway')],
    ['a JSON text', answer('"words"')],
    ['markup in one of the texts', answer({ a: '좋은 글', b: '나쁜 <b>글</b>' })],
    ['escaped markup', answer({ detail: '&lt;script&gt;' })],
    ['control characters', answer({ detail: 'a\u0007' })],
    ['2,001 characters', answer({ a: '가'.repeat(1_999), b: '나다' })],
    ['more than 500 values', answer({ detail: Array(500).fill(1) })],
    ['eleven levels', answer({ detail: nested(10) })],
    ['too many bytes', answer(bytes(JSON.stringify({ detail: 'x', pad: ' '.repeat(65_536) })))],
    ['English of a broken server', answer({ detail: 'Internal server error' }, {}, 500)],
    ['its insides', answer({ detail: 'Traceback:\n회원 번호가 중복되었습니다.' }, {}, 500)],
    ['its insides in one line', answer({ detail: 'IntegrityError: 중복 회원' }, {}, 500)],
    ['nothing', undefined],
  ])('returns the fallback for %s', async (_case, error) => {
    expect(await errorMessage(error, FALLBACK)).toBe(FALLBACK)
  })
})
