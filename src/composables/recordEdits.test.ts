/*
 * Checks how form edits are merged into a record that is read again before each save. A save
 * passes through `begin`, which creates a fresh edits object, so the calls within one test build
 * on each other: earlier attempts and refused values change what a later call returns. Reordering
 * them changes the expected results.
 */
import { describe, expect, it } from 'vitest'
import { itemsBy } from '@/utils/mergeRecord'
import { createRecordEdits } from './recordEdits'

interface Item {
  id: number
  fee: number
  note?: string
}
interface Input {
  memo?: string
  tel?: string
  tags?: string[]
  items?: Item[]
}
const before = { memo: '', tel: '010-****-9474', tags: ['가', '나'], items: [{ id: 1, fee: 5, note: '' }] }

function begin() {
  const edits = createRecordEdits<Input>('x', {
    memo: '메모',
    tel: '연락처',
    tags: '태그',
    items: itemsBy(
      ({ id }) => id,
      ({ id }) => `${id}번`,
      { id: '', fee: '금액', note: '비고' },
    ),
  })
  return {
    edits,
    // Fields missing from `form` keep their initial values and count as unedited. A refusal
    // becomes a string, so its message can be checked like a result.
    save: (form: Input, present: Input) =>
      edits.mergeWhole(Promise.resolve(present), { ...before, ...form }, before).catch(String),
  }
}

it('reports a colleague’s change once, and ignores text that the server has only trimmed', async () => {
  const { save } = begin()
  const form = { ...before, memo: ' 땅콩 알레르기 \n', tel: '010-1234-5678' }
  const present = { ...before, tel: '01012345678' }
  expect(await save(form, { ...present, memo: '땅콩 알레르기' })).toEqual(form)
  expect(await save(form, { ...present, memo: '우유 알레르기' })).toContain('변경된 항목이 있습니다: 메모.')
  // The refusal has made the colleague's memo known, so the same form now goes through and
  // replaces it.
  expect(await save(form, { ...present, memo: '우유 알레르기' })).toEqual({ ...form, tel: present.tel })
  // Reverting one's own edit afterwards keeps the colleague's text.
  expect(await save({}, { ...before, memo: '우유 알레르기' })).toEqual({ ...before, memo: '우유 알레르기' })
})

it('merges lists that both people have changed', async () => {
  const { save } = begin()
  const form = { tags: ['나', '다'], items: [{ id: 1, fee: 5, note: '할인' }] }
  const present = { ...before, tags: ['가', '나', '알레르기 주의'], items: [{ id: 1, fee: 3, note: '' }] }
  const merged = { tags: ['나', '다', '알레르기 주의'], items: [{ id: 1, fee: 3, note: '할인' }] }
  expect(await save(form, present)).toEqual({ ...before, ...merged })
  // The request has succeeded without a response, and one of the words is removed again.
  const next = { ...form, tags: ['나'] }
  // The record equals the first merge, so that attempt's tags 나 and 다 are the base: 다 counts as
  // removed, while the colleague's tag stays.
  expect(await save(next, { ...before, ...merged })).toEqual({
    ...before,
    ...merged,
    tags: ['나', '알레르기 주의'],
  })
  // The fee was 5, the colleague set 3 and the form wants 4, so neither side can win silently.
  expect(await save({ items: [{ id: 1, fee: 4, note: '' }] }, present)).toContain(
    '항목이 있습니다: 1번 금액.',
  )
})

describe('a save clears only fields that the user has cleared', () => {
  const form = { ...before, memo: '새 메모' }
  /** The server doesn't send the lists to this user. */
  const present = { memo: '', tel: '010-****-9474' }

  it.each([
    ['mergeWhole', { memo: '새 메모', tel: '010-****-9474' }],
    ['mergeWithoutBlanks', { memo: '새 메모' }],
  ] as const)('%s', async (way, sent) => {
    expect(await begin().edits[way](Promise.resolve(present), form, before)).toEqual(sent)
  })

  it('sends a text that the user has cleared', async () => {
    const emptied = begin().edits.mergeWithoutBlanks(Promise.resolve(before), { ...before, tel: '' }, before)
    expect(await emptied).toEqual({ tel: '', tags: before.tags, items: before.items })
  })
})
