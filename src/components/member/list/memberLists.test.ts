import { describe, expect, it } from 'vitest'
import {
  failureFileName,
  normalizedWorkbook,
  readUpload,
  uploadTemplate,
} from '@/components/shared/upload/peopleUpload'
import { readWorkbook, type SheetRow } from '@/utils/workbook/read'
import { memberSheet } from '../upload/memberSheet'
import { birthdayBadge, birthdayLine, daysUntilBirthday, sortByBirthday } from './birthday'

describe('birthdays', () => {
  it.each([
    ['2015-12-31', '2025-12-31', 0],
    ['2015-01-02', '2025-12-31', 2],
    ['2016-02-29', '2025-03-01', 0],
    ['2016-02-29', '2025-03-02', 364],
    ['2016-02-29', '2028-03-02', 363],
    ['', '2025-03-02', Number.MAX_SAFE_INTEGER],
  ])('counts from %s on %s', (birth, today, days) =>
    expect(daysUntilBirthday(birth, new Date(`${today}T12:00`))).toBe(days),
  )
  it('orders by nearness and name, and writes age and badge', () => {
    const now = new Date('2025-03-02T12:00')
    const people = [
      { name: '나', birth: '2015-03-03' },
      null,
      { name: '다' },
      { name: '가', birth: '2015-03-03' },
    ]
    expect(sortByBirthday(people, now).map(({ person }) => person.name)).toEqual(['가', '나', '다'])
    expect([birthdayBadge(1), birthdayBadge(5), birthdayBadge(8)]).toEqual(['내일', 'D-5', ''])
    expect([birthdayLine({ birth: '2015-03-03' }, now), birthdayLine({ age: 12 }, now)]).toEqual([
      '15.03.03 · 9세',
      '- · 12세',
    ])
  })
})

describe('member upload', () => {
  const sheet = (...rows: (string | number)[][]): SheetRow[] =>
    rows.map((row) => row.map((value) => (value === '' ? undefined : { value, text: String(value) })))

  it('finds the list below titles and hints', () => {
    const preview = readUpload(
      sheet(
        ['봄학기 명단'],
        [],
        ['\uFEFF원생번호', '이름', '비고'],
        ['필수 · 숫자', '필수 · 최대 20자', '선택'],
        ['', '', ''],
        ['7', '필수영', ''],
      ),
      memberSheet('원생'),
    )
    expect([preview.numberHeader, preview.rows.map((row) => row.map(({ text }) => text))]).toEqual([
      '원생번호',
      [['7', '필수영', '']],
    ])
  })

  it.each([
    ['회원번호', '123456', '회원번호는 1~5자리여야 합니다.'],
    ['이름', '가'.repeat(21), '이름은 20자 이하로 입력해 주세요.'],
    ['이름', '', '이름은 필수 항목입니다.'],
    ['생년월일', '2015-02-30', '날짜 형식이 올바르지 않습니다.'],
    ['생년월일', '2015/3/2 10:00', undefined],
    ['전화번호', '010 1234 5678', '전화번호 형식이 올바르지 않습니다.'],
    ['전화번호', 1012345678, undefined],
    ['전화번호', '010-1234-5678', undefined],
  ])('checks %s "%s"', (header, value, error) => {
    const row = { 회원번호: '1', 이름: '하은', [header]: value }
    const preview = readUpload(sheet(Object.keys(row), Object.values(row)), memberSheet('회원'))
    expect(preview.rows[0]![preview.headers.indexOf(header)]!.error).toBe(error)
  })

  it('does not let one person of a file replace another', () => {
    const rows = [
      ['7', '하은'],
      ['8', '도윤'],
      ['7', '하은'],
      ['7', '서준'],
    ]
    const preview = readUpload(sheet(['원생번호', '이름'], ...rows), memberSheet('원생'))
    expect(preview.rows.map(([number]) => number!.error)).toEqual([
      undefined,
      undefined,
      undefined,
      '2행과 원생번호가 같습니다.',
    ])
  })

  it.each([
    ['회원번호', { value: 1234, text: '1,234' }, '1234'],
    ['회원번호', { value: 7, text: '00007' }, '00007'],
    ['연락처', { value: 1012345678, text: '1012345678' }, '01012345678'],
    ['연락처', { value: 1012345678, text: '010-1234-5678' }, '010-1234-5678'],
    ['비고', { value: 1012345678, text: '1,012,345,678' }, '1,012,345,678'],
    ['가입일', { value: new Date(Date.UTC(2026, 2, 4)), text: '2026년 3월 4일' }, '2026-03-04'],
    ['비고', { value: new Date(Date.UTC(1899, 11, 31, 16)), text: '16:00' }, '16:00'],
  ])('reads the %s %j as %s', (header, cell, text) => {
    const [heads, first] = sheet(['회원번호', '이름', header], ['1', '하은'])
    const preview = readUpload(
      [heads!, header === '회원번호' ? [cell, first![1]] : [...first!, cell]],
      memberSheet('회원'),
    )
    expect(preview.rows[0]![header === '회원번호' ? 0 : 2]).toMatchObject({ text, error: undefined })
  })

  it.each([
    [undefined, /시트를 찾을 수 없습니다/],
    [sheet(['회원번호']), /데이터가 없습니다/],
    [sheet(['번호', '이름'], ['1', '하은']), /필수 헤더 누락/],
    [sheet(['회원번호', '이름'], ['', '']), /업로드할 데이터/],
    [sheet(['회원번호', '이름'], ...Array(1001).fill(['1', '하은'])), /1,000명까지/],
  ])('refuses what is no list', (rows, message) =>
    expect(() => readUpload(rows, memberSheet('회원'))).toThrow(message),
  )

  it('sends a clean workbook that keeps leading zeros', async () => {
    const file = new File([], 'Members.XLSX')
    const preview = readUpload(
      sheet(['회원 번호', '이름', '연락처'], ['007', '하은', '01012345678']),
      memberSheet('회원'),
    )
    const sent = await normalizedWorkbook(file, preview, memberSheet('회원'))
    const rows = readWorkbook(new Uint8Array(await sent.arrayBuffer()))!
    expect([sent.name, rows.map((row) => row.map((cell) => cell?.value))]).toEqual([
      'Members_normalized.xlsx',
      [
        ['회원번호', '이름', '연락처'],
        ['007', '하은', '01012345678'],
      ],
    ])
  })

  it('accepts its own template', async () => {
    const rows = readWorkbook(
      new Uint8Array(await (await uploadTemplate(memberSheet('회원'))).arrayBuffer()),
    )!
    const filled = [...rows.slice(0, 2), ...sheet(['1', '하은', '010-1234-5678'])]
    expect(readUpload(filled, memberSheet('회원'))).toMatchObject({ hasErrors: false, rows: { length: 1 } })
    expect(failureFileName('원/생', new Date('2026-03-04T09:05:07+09:00'))).toBe(
      '원_생_업로드_실패목록_20260304_090507.xlsx',
    )
  })
})
