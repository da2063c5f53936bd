/*
 * Checks the rules that forms share on both sides: validating answers, choosing fields, mapping
 * the server's errors, comparing submissions, judging signatures, and building consent texts and
 * public links. The helpers are called directly with small inputs, without a server. Only the
 * validation cases set the clock, because the latest possible birthday is today's date in Seoul.
 */
import { expect, it, vi } from 'vitest'
import { registrationValues } from '@/components/shared/person-form/memberFormState'
import { buildPublicLink } from './buildPublicLink'
import {
  defaultConsentItem,
  formRequestFields,
  hasConsentPlaceholder,
  isFormSignatureValid,
  mapSubmissionErrors,
  memberFields,
  submissionFingerprint,
  validateFormAnswers,
} from './helpers'

// Length is measured after trimming, so 20 characters between spaces pass and 21 fail. `123-4567`
// has only 7 digits where 8 are needed. 30 February fits the date pattern, but doesn't survive the
// conversion to a date and back.
it.each([
  ['name', '  ', '회원 이름을 입력해 주세요.'],
  ['name', '가'.repeat(21), '20자 이내로 입력해 주세요.'],
  ['name', ` ${'가'.repeat(20)} `, undefined],
  ['tel', '010-1234-5678', undefined],
  ['tel', '(02) 123 4567', undefined],
  ['tel', '123-4567', '연락처를 확인해 주세요.'],
  ['sub_tel', '', undefined],
  ['email', 'mina@example', '이메일 주소를 확인해 주세요.'],
  ['email', 'mina@example.com', undefined],
  ['birth', '2000-01-01', undefined],
  ['birth', '2001-02-30', '생년월일을 확인해 주세요.'],
  ['birth', '1899-12-31', '생년월일을 확인해 주세요.'],
  ['birth', '2026-03-05', '생년월일을 확인해 주세요.'],
  // At this time it is already 4 March in Korea, but still 3 March in UTC.
  ['birth', '2026-03-04', undefined],
])('%s "%s": %s', (key, answer, problem) => {
  // Only `Date` is faked, so timers keep running as usual.
  vi.useFakeTimers({ now: new Date('2026-03-03T16:00:00Z'), toFake: ['Date'] })
  const field = memberFields().filter((one) => one.key === key)
  // A valid answer adds no key to the errors, hence `undefined` instead of an empty text.
  expect(validateFormAnswers(field, { [key]: answer })[key]).toBe(problem)
})

it('fills the member form with all answers of an application', () => {
  // Every known field gets a value, so a field that is added to the forms but not carried over to
  // the member form makes this fail.
  const answers = Object.fromEntries(memberFields().map(({ key }) => [key, '010-1234-5678']))
  expect(registrationValues(answers)).toEqual(answers)
})

it("shows the fields that the form had when it was sent, with its centre's word for members", () => {
  const size = { key: 'size', label: '도복 크기' }
  // Covers each way to find a field: `size` through the form's own definitions, `name` through the
  // standard ones, and the last one as a complete object. `gone` is in neither list and is
  // dropped, so four entries give three labels.
  const form = { fields: ['size', 'name', 'gone', size], field_definitions: [size] }
  const labels = formRequestFields(form, (text) => text.replace('회원', '원생')).map(({ label }) => label)
  expect(labels).toEqual(['도복 크기', '원생 이름', '도복 크기'])
  expect(formRequestFields(undefined)).toEqual([])
})

it("assigns the server's errors to their fields", () => {
  // Several messages are joined with a space, and an empty list still marks its field with a
  // general text. `detail` belongs to no field and is ignored.
  const body = {
    answers: { tel: ['너무 짧습니다.', '확인해 주세요.'], name: [] },
    consents: [],
    detail: ['틀림'],
  }
  expect(mapSubmissionErrors(body)).toEqual({
    tel: '너무 짧습니다. 확인해 주세요.',
    name: '입력 내용을 확인해 주세요.',
    consents: '필수 동의 항목을 확인해 주세요.',
  })
  expect(mapSubmissionErrors(['틀림'])).toEqual({})
})

it('recognises the same content in a different order, and detects every change', () => {
  const form = {
    answers: { a: '1', b: '2' },
    consents: ['x', 'y'],
    signer_name: '김',
    signer_relation: '본인',
  }
  // Answers are sorted by key and consents by value before they are serialised, so both orders
  // give the same text.
  const same = submissionFingerprint({ ...form, answers: { b: '2', a: '1' }, consents: ['y', 'x'] })
  expect(same).toBe(submissionFingerprint(form))
  // Each case changes one part and keeps the others, so a part missing from the fingerprint would
  // be noticed.
  for (const change of [
    { answers: { a: '1' } },
    { consents: ['x'] },
    { signer_name: '이' },
    { signer_relation: '' },
  ])
    expect(submissionFingerprint({ ...form, ...change })).not.toBe(same)
})

it('accepts only a signature with at least one line', () => {
  // All points share one `y`, so only `x` decides whether a stroke moves.
  const at = (x: number) => ({ x, y: 10 })
  const signature = (strokes: { x: number; y: number }[][], width = 600) => ({ width, height: 200, strokes })
  // The first stroke is a dot, and the second moves only at its third point. One such stroke is
  // enough.
  expect(isFormSignatureValid(signature([[at(1)], [at(1), at(1), at(2)]]))).toBe(true)
  // Two dots in different places don't make a line, because points are compared only within their
  // own stroke. A line on an area without width doesn't count either.
  for (const none of [
    null,
    signature([]),
    signature([[at(1)], [at(2), at(2)]]),
    signature([[at(1), at(2)]], 0),
  ])
    expect(isFormSignatureValid(none)).toBe(false)
})

it('provides an example that lists the collected data and marks where the centre must add text', () => {
  const item = defaultConsentItem(['tel', 'name'])
  // The fields are passed as `tel`, `name` but listed in the order of the form. The writer's
  // details are added at the end, whichever fields are chosen.
  expect(item.body).toContain('2. 수집 항목\n회원 이름, 주 연락처, 작성자 이름·관계·서명\n\n3.')
  expect(item.required).toBe(false)
  expect(hasConsentPlaceholder([item])).toBe(true)
  // The marker is also found in the label, and spaces before its colon are allowed. Without a
  // colon, as in the next case, it is ordinary text.
  expect(hasConsentPlaceholder([{ ...item, body: '', label: '[작성  : 제목]' }])).toBe(true)
  expect(hasConsentPlaceholder([{ ...item, body: '[작성] 완료' }])).toBe(false)
  expect(hasConsentPlaceholder()).toBe(false)
})

// Only `/forms/` followed by exactly one segment, without a query, becomes a link. Everything else
// gives an empty text.
it.each([
  ['/forms/A1-abc', true],
  ['/forms/', false],
  ['/forms/a/b', false],
  ['/forms/a?b=1', false],
  ['/center/A1', false],
  [undefined, false],
])('accepts the path %s: %s', (path, isHandedOn) =>
  expect(buildPublicLink(path, path ?? '')).toBe(isHandedOn ? `${location.origin}${path}` : ''),
)
