import { expect, it } from 'vitest'
import { layOutBracket } from './boardLayout'
import { matchSides, matchStatusText } from './matchTexts'
import { isNamed, parseParticipantLines, validateBracketDraft } from './participants'
import { participantLabel, type BracketMatch, type BracketRound } from './records'

const rounds = (...sizes: number[]): BracketRound[] =>
  sizes.map((size, round) => ({
    name: `${round + 1}회전`,
    matches: Array.from({ length: size }, (_, index) => match({ id: `${round}-${index}`, round, index })),
  }))
const match = (by: Partial<BracketMatch> = {}): BracketMatch => ({
  id: 'm',
  round: 0,
  index: 0,
  status: 'ready',
  participants: [null, null],
  ...by,
})
const person = (id: string, name: string, label = '') => ({ id, name, label, member_id: null })

it('parses pasted lines, and two spreadsheet columns as name and label', () => {
  expect(parseParticipantLines('김하나\t가온초\t3\r\n\n 이두리 \n\t새솔초')).toEqual([
    { name: '김하나', label: '가온초' },
    { name: '이두리', label: '' },
    { name: '', label: '새솔초' },
  ])
  expect(isNamed({ name: '', label: '새솔초' })).toBe(false)
  expect(participantLabel(person('1', '김하나', '가온초'))).toBe('김하나 (가온초)')
  expect(participantLabel(person('1', '이두리'))).toBe('이두리')
})

it.each([
  [' ', 2, '김', '대진표 이름을 입력해 주세요.'],
  ['대회', 128, '김', ''],
  ['대회', 129, '', '참가자는 최대 128명(팀)까지 추가할 수 있습니다.'],
  ['대회', 2, ' ', '참가자 이름과 구분명을 60자 이내로 확인해 주세요.'],
  ['대회', 2, '가'.repeat(61), '참가자 이름과 구분명을 60자 이내로 확인해 주세요.'],
])('doesn’t save a draft "%s" with %i participants "%s": %s', (title, count, name, message) => {
  const participants = Array.from({ length: count }, (_, at) => person(String(at), name))
  expect(validateBracketDraft({ title, date: null, kind: 'team', participants })).toBe(message)
})

it('centres each match between the two that lead to it', () => {
  expect(layOutBracket(rounds(1))).toMatchObject({ width: 224, height: 156, lines: [] })
  const four = layOutBracket(rounds(2, 1))
  expect(four.lines).toEqual(['M224 96H240V156H256', 'M224 216H240V156H256'])
  const whole = layOutBracket(rounds(64, 32, 16, 8, 4, 2, 1))
  expect([whole.width, whole.height, whole.columns.at(-1)!.cards[0]!.top]).toEqual([1760, 7716, 3830])
})

it('shows who is in a match, or will be', () => {
  const participants = new Map([['a', person('a', '김하나')]])
  const of = (by: Partial<BracketMatch>, before?: BracketRound) =>
    matchSides(match(by), before, participants).map(({ text, outcome }) => [text, outcome])
  expect(of({ participants: ['a', null], winner: 'a' })).toEqual([
    ['김하나', '승'],
    ['상대 없음 (부전승)', ''],
  ])
  expect(of({ participants: ['a', null], index: 1, scores: [0, null] }, rounds(4)[0])).toEqual([
    ['김하나', '0'],
    ['1회전 4경기 승자', ''],
  ])
})

it.each([
  ['bye', 'played', true, '경기 없이 진출'],
  ['done', 'forfeit', true, '상대 불참·기권'],
  ['done', undefined, true, '경기 완료'],
  ['ready', undefined, true, '결과 입력'],
  ['ready', undefined, false, '경기 예정'],
  ['waiting', undefined, true, '앞 경기 대기'],
] as const)('tells how a match stands: %s, %s, %s', (status, reason, active, text) =>
  expect(matchStatusText(match({ status, reason }), active)).toBe(text),
)
