import { expect, it } from 'vitest'
import {
  actionFingerprint,
  assignmentStatusLabel,
  createInventoryRequestIdKeeper,
  inventoryOperationSummary,
  mergeItemFields,
  normalizeItemFields,
} from './records'

it('compares records and forms in a common format', () => {
  const form = { name: '미트', category: 'teaching', unit: '개', specification: '', minimum: '', note: '' }
  expect(normalizeItemFields(form)).toEqual(
    normalizeItemFields({ ...form, minimum: null, note: undefined, archived: false }),
  )
  expect(normalizeItemFields({ ...form, minimum: '5', quantity: '3' }, true)).toMatchObject({
    minimum: 5,
    quantity: 3,
    location: '',
  })
})

it('merges two edits of one item, and returns fields with different values', () => {
  const base = { name: '미트', category: 'teaching', unit: '개', minimum: 5, note: '' }
  const merge = (mine: object, latest: object) =>
    mergeItemFields({ ...base, ...mine }, base, { ...base, ...latest })
  expect(merge({ name: '큰 미트' }, { category: 'equipment' })).toMatchObject({
    values: { name: '큰 미트', category: 'equipment' },
    conflicts: [],
  })
  expect(merge({ note: '새것' }, { note: '새것' }).conflicts).toEqual([])
  expect(merge({ minimum: '3' }, { minimum: 9 })).toMatchObject({
    values: { minimum: 3 },
    conflicts: ['minimum'],
  })
})

it('ignores the revision when it recognises a repeated request', () => {
  const stamp = createInventoryRequestIdKeeper()
  const idOf = (quantity: number, revision: number) => stamp({ quantity, revision }).request_id
  const first = idOf(1, 1)
  expect(idOf(1, 2)).toBe(first)
  expect(new Set([first, idOf(2, 2), idOf(1, 2)]).size).toBe(3)
})

it('ignores the order of recipients', () => {
  const form = { quantity: '1', damaged: '0', unavailable: 0 }
  const one = { kind: 'member' as const, id: 7 }
  const other = { kind: 'staff' as const, id: 7 }
  const before = actionFingerprint(form, [one, other], false)
  expect(actionFingerprint({ ...form, quantity: 1 }, [other, one], false)).toBe(before)
  expect(actionFingerprint(form, [one], false)).not.toBe(before)
})

const loan = { kind: 'loan' as const, quantity: 3, remaining: 3, overdue: false, cancelled: false }
it.each([
  [{ overdue: true, cancelled: true }, '취소됨'],
  [{ overdue: true }, '반납 지연'],
  [{ remaining: 1 }, '일부 반납·처리'],
  [{ remaining: 0 }, '처리 완료'],
  [{}, '대여 중'],
  [{ kind: 'issue' as const, remaining: 0 }, '회수 완료'],
  [{ kind: 'issue' as const, remaining: 2 }, '일부 회수'],
  [{ kind: 'issue' as const }, '지급 완료'],
])('labels a loan with %j as "%s"', (change, label) =>
  expect(assignmentStatusLabel({ ...loan, ...change })).toBe(label),
)

it.each([
  ['issue', { recipients: ['가', '나', '다', '라', '마'], location: '창고' }, '가, 나, 다 외 2명 · 메모'],
  ['move', { location: '창고', destination: '' }, '창고 · → 위치 미지정 · 메모'],
  ['return', { location: '', damaged: 1 }, '위치 미지정 · 사용 불가 1개 · 메모'],
  ['cancel', { original_action: 'unknown' }, '기록 취소 · 메모'],
  ['edit', {}, '물품 정보 변경'],
  [
    'adjust',
    { before_available: 5, actual_available: 4, before_unavailable: 0, actual_unavailable: 1 },
    '위치 미지정 · 사용 가능 5 → 4, 사용 불가 0 → 1',
  ],
] as const)('tells in short what "%s" did', (action, details, text) =>
  expect(inventoryOperationSummary({ action, details: details as object, unit: '개', note: '메모' })).toBe(
    text,
  ),
)
