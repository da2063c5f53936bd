/*
 * Checks the helpers that turn values from records into text for the screen: counts, rates,
 * months, dates, tag colours and formatted notes. The formatters share one table, since they take
 * a single unknown value and return what is shown, with unusable input giving a fallback instead
 * of an error. The remaining cases cover the Korean business day, the text colour on tags, and the
 * conversion of markup to plain text.
 */
import { describe, expect, it } from 'vitest'
import {
  briefTime,
  dottedDate,
  dottedTime,
  seoulDate,
  seoulMinute,
  weekdayOrder,
  writtenDate,
  writtenTime,
} from './dates'
import { formatCount } from './count'
import { formatMonthLabel, formatRate, formatSignedCount } from './figures'
import { fieldText, plainLines, plainText, textPreview } from './plainText'
import { tagBadgeStyle } from './tagColor'

// A time with an offset moves to Korean time, while one without is taken as it stands: 20:05Z on 4
// March becomes 05:05 on 5 March. `dottedDate` differs from `dottedTime` here, as it keeps the
// written day of 23:30Z.
it.each<[(value: unknown) => unknown, unknown, unknown]>([
  [formatCount, 1234.9, '1,234'],
  [formatCount, -3, '0'],
  [formatCount, '없음', '0'],
  [formatRate, 66.66, '66.7%'],
  [formatRate, 150, '100.0%'],
  [formatRate, undefined, '0.0%'],
  [formatSignedCount, 1200, '+1,200'],
  [formatSignedCount, -4, '-4'],
  [formatSignedCount, undefined, '0'],
  [formatMonthLabel, '2025-03', '25.03'],
  [formatMonthLabel, '3월', '3월'],
  [formatMonthLabel, '', '-'],
  [dottedDate, '2026-03-04', '2026.03.04'],
  [dottedDate, '2026-03-04T23:30:00Z', '2026.03.04'],
  [dottedDate, '모름', ''],
  [dottedDate, null, ''],
  [seoulMinute, '2026-03-04 14:05', '2026-03-04T14:05'],
  [seoulMinute, '2026-03-04T14:05:37+09:00', '2026-03-04T14:05'],
  [seoulMinute, '2026-03-04T20:05:00.123456Z', '2026-03-05T05:05'],
  [seoulMinute, new Date('2026-03-04T20:05:37Z'), '2026-03-05T05:05'],
  [seoulMinute, '모름', ''],
  [seoulMinute, null, ''],
  [dottedDate, '2026/3/4', '2026.03.04'],
  [dottedTime, '2026-03-04T09:05:59', '2026.03.04 09:05'],
  [dottedTime, '2026-03-04T23:30:00Z', '2026.03.05 08:30'],
  [writtenTime, '2026-03-04', '2026. 03. 04. 00:00'],
  [writtenTime, '모름', ''],
  [briefTime, '2026-03-04T20:05:00Z', '2026. 3. 5. 05:05'],
  [writtenDate, '2026-10-04T09:05', '2026. 10. 4.'],
  [writtenDate, null, ''],
  [weekdayOrder, '수', 2],
  [weekdayOrder, '휴일', 7],
])('%o reads %j as %j', (format, value, shown) => expect(format(value)).toBe(shown))

it('counts the business day in Korea, also before nine in the morning', () => {
  // Korea is nine hours ahead of UTC, so 23:30Z is already 08:30 on the next day, while 14:59Z is
  // 23:59 on the same day.
  expect(seoulDate(new Date('2026-03-04T23:30:00Z'))).toBe('2026-03-05')
  expect(seoulDate(new Date('2026-03-04T14:59:00Z'))).toBe('2026-03-04')
})

it.each([
  ['#FFFF00', '#000'],
  ['#000080', '#fff'],
  ['#A0A0A0', '#fff'],
  ['red', '#fff'],
  ['', '#fff'],
])('uses a readable text colour on a tag in %j: %s', (color, text) =>
  expect(tagBadgeStyle(color).color).toBe(text),
)

describe('formatted text', () => {
  it('becomes one line of plain text', () => {
    const html = '<p>체험 <strong>만족</strong>&amp;\n 등록</p><script>alert(1)</script><style>p{}</style>'
    expect(plainText(html)).toBe('체험 만족& 등록')
    expect(plainText('<p>등록 <b>예정</b></p><ul><li>월<ul><li>수</li></ul></li></ul>차량<br>이용')).toBe(
      '등록 예정 월 수 차량 이용',
    )
    expect([plainText('  '), plainText(null)]).toEqual(['', ''])
  })

  it('keeps its lines in plainLines', () => {
    expect(plainLines('<p>월요일</p>\n<p>앞차기<br>돌려차기</p>')).toBe('월요일\n앞차기\n돌려차기')
    expect(plainLines(' 월요일\n\n앞차기 < 30번 ')).toBe('월요일\n\n앞차기 < 30번')
  })

  // The first two texts mention tags but were typed, so they must come back unchanged, blank line
  // included. The third is markup: its entities are decoded and the list item gets its own line.
  it.each([
    ['지문 <A>와 <B>를 비교해 오세요.', '지문 <A>와 <B>를 비교해 오세요.'],
    [
      '<p>와 <br>의 차이\n\n 예: <p>앞차기<br></p> 두 줄',
      '<p>와 <br>의 차이\n\n 예: <p>앞차기<br></p> 두 줄',
    ],
    ['<p>지문 &lt;A&gt;</p><ul><li><b>앞차기</b></li></ul>\n', '지문 <A>\n앞차기'],
  ])('is distinguished from typed text: %j', (text, shown) => expect(fieldText(text)).toBe(shown))

  it('is cut after thirty characters', () => {
    // With one more letter the text has exactly thirty characters and stays whole. With a space
    // before that letter it has 31, and the cut also drops the space before the dots.
    const text = '가'.repeat(29)
    expect(textPreview(`<p>${text}나</p>`)).toBe(`${text}나`)
    expect(textPreview(`<p>${text} 나</p>`)).toBe(`${text}...`)
  })
})
