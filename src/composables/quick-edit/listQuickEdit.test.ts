import { describe, expect, it } from 'vitest'
import {
  hasQuickEditConflict,
  normalizeQuickEditValues,
  QUICK_EDIT_RESOURCES,
  quickEditChanges,
  quickEditUpdate,
  validateQuickEdit,
} from './listQuickEdit'

const { member, staff, vehicle, consultation, space } = QUICK_EDIT_RESOURCES
const values = normalizeQuickEditValues

it('ignores a value that only differs in its format', () => {
  const original = values({
    name: '김하늘',
    tel: '010-1234-5678',
    scheduled_at: '2026-03-02T10:00:00+09:00',
    tags_detail: [{ id: 12 }, { id: 3 }],
  })
  expect(original).toMatchObject({
    tel: '01012345678',
    scheduled_at: '2026-03-02T01:00:00.000Z',
    tag_ids: '3,12',
    email: '',
  })
  const draft = { ...original, name: ' 김하늘 ', tel: '010 12345678', tag_ids: '12,3,3' }
  expect(quickEditChanges(consultation, original, draft)).toEqual({})
  expect(quickEditChanges(member, original, { ...draft, email: 'a@b.kr' })).toMatchObject({ email: 'a@b.kr' })
})

describe('validation', () => {
  it.each([
    ['name', ' ', '이름을 입력해 주세요.'],
    ['name', '가'.repeat(21), '20자 이하로 입력해 주세요.'],
    ['name', '😊'.repeat(20), undefined],
    ['tel', '전화 없음', '전화번호는 숫자 11자리 이하로 입력해 주세요.'],
    ['tel', '012345678901', '전화번호는 숫자 11자리 이하로 입력해 주세요.'],
    ['email', 'a@b', '이메일 형식을 확인해 주세요.'],
    ['email', '', undefined],
    ['gender', '기타', '성별을 다시 선택해 주세요.'],
    ['birth', '2015-02-29', '올바른 생년월일을 입력해 주세요.'],
    ['birth', '2016-02-29', undefined],
    ['address_detail', '가'.repeat(51), '50자 이하로 입력해 주세요.'],
  ])('%s "%s": %s', (key, value, message) => {
    const original = values({ name: '김하늘', tel: '01011112222', email: 'old', birth: '2015-03-02' })
    const errors = validateQuickEdit(member, original, { ...original, [key]: value })
    expect(errors).toEqual(message ? { [key]: message } : {})
  })

  it('applies the rules of each resource', () => {
    const original = values({ email: 'a@b.kr', label: '1', location: '2층' })
    const long = `${'a'.repeat(60)}@b.kr`
    expect(validateQuickEdit(staff, original, { ...original, email: long })).toEqual({})
    expect(validateQuickEdit(space, original, { ...original, location: '' })).toEqual({
      location: '위치를 입력해 주세요.',
    })
    const draft = { ...original, status: 'lost', tag_ids: '1' }
    expect(validateQuickEdit(consultation, original, draft, ['tag_ids'])).toEqual({
      status: '상태를 선택해 주세요.',
      tag_ids: '선택 정보를 다시 조회한 후 저장해 주세요.',
    })
  })
})

it.each<[string, object, object, object, boolean]>([
  ['the same field', { tel: '1' }, { tel: '2' }, { tel: '3' }, true],
  ['the same field to the same value', { tel: '1' }, { tel: '2' }, { tel: '2' }, false],
  ['another field', { tel: '1', name: 'a' }, { tel: '2' }, { tel: '1', name: 'b' }, false],
  [
    'the other half of the address',
    { address: 'a' },
    { address: 'b' },
    { address: 'a', address_detail: 'c' },
    true,
  ],
])('detects a conflict when somebody else changes %s', (_case, original, change, record, expected) => {
  const start = values(original)
  const draft = { ...start, ...change }
  expect(hasQuickEditConflict(member, { original: start, draft, server: values(record) })).toBe(expected)
})

it('sends changes together with the expected server values', () => {
  expect(quickEditUpdate({ address_detail: '2호' }, values({ address: '서울' }))).toEqual({
    address_detail: '2호',
    expected_values: { address: '서울', address_detail: '' },
  })
  expect(quickEditUpdate({ birth: '', name: '' }, values({ birth: '2015-03-02', name: 'a' }))).toEqual({
    birth: null,
    name: '',
    expected_values: { birth: '2015-03-02', name: 'a' },
  })
  expect(quickEditUpdate({ tag_ids: '2,10' }, values({ tag_ids: [10, 9] }))).toEqual({
    tag_ids: [2, 10],
    expected_values: { tag_ids: [9, 10] },
  })
  expect(vehicle.keys).toEqual(['name', 'driver'])
})
