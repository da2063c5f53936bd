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
    save: (form: Input, present: Input) =>
      edits.layOver(Promise.resolve(present), { ...before, ...form }, before).catch(String),
  }
}

it('tells of a colleague’s change once, and of none where the server has only tidied the text', async () => {
  const { save } = begin()
  const form = { ...before, memo: ' 땅콩 알레르기 \n', tel: '010-1234-5678' }
  const present = { ...before, tel: '01012345678' }
  expect(await save(form, { ...present, memo: '땅콩 알레르기' })).toEqual(form)
  expect(await save(form, { ...present, memo: '우유 알레르기' })).toContain('변경된 항목이 있습니다: 메모.')
  expect(await save(form, { ...present, memo: '우유 알레르기' })).toEqual({ ...form, tel: present.tel })
  // Whoever gives their own words up after that leaves the colleague's alone.
  expect(await save({}, { ...before, memo: '우유 알레르기' })).toEqual({ ...before, memo: '우유 알레르기' })
})

it('puts lists together: what one has added, and the other removed or corrected', async () => {
  const { save } = begin()
  const form = { tags: ['나', '다'], items: [{ id: 1, fee: 5, note: '할인' }] }
  const present = { ...before, tags: ['가', '나', '알레르기 주의'], items: [{ id: 1, fee: 3, note: '' }] }
  const merged = { tags: ['나', '다', '알레르기 주의'], items: [{ id: 1, fee: 3, note: '할인' }] }
  expect(await save(form, present)).toEqual({ ...before, ...merged })
  // Its answer was lost, and one of the words is taken out again.
  const next = { ...form, tags: ['나'] }
  expect(await save(next, { ...before, ...merged })).toEqual({
    ...before,
    ...merged,
    tags: ['나', '알레르기 주의'],
  })
  expect(await save({ items: [{ id: 1, fee: 4, note: '' }] }, present)).toContain(
    '항목이 있습니다: 1번 금액.',
  )
})

describe('a save empties only what somebody emptied', () => {
  const form = { ...before, memo: '새 메모' }
  /** The server tells this user nothing of the lists. */
  const present = { memo: '', tel: '010-****-9474' }

  it.each([
    ['layOver', { memo: '새 메모', tel: '010-****-9474' }],
    ['sparing', { memo: '새 메모' }],
  ] as const)('%s', async (way, sent) => {
    expect(await begin().edits[way](Promise.resolve(present), form, before)).toEqual(sent)
  })

  it('sends an empty text that was emptied here', async () => {
    const emptied = begin().edits.sparing(Promise.resolve(before), { ...before, tel: '' }, before)
    expect(await emptied).toEqual({ tel: '', tags: before.tags, items: before.items })
  })
})
