/*
 * Checks three-way merging: a form's version and the latest version are compared with the base
 * from which both started. The first table covers lists of items, where edits, additions, removals
 * and moves meet. The later tests cover a whole record with different rules by field, and the
 * lines of a text area.
 */
import { expect, it } from 'vitest'
import { fieldsOf, itemsBy, mergeLines, mergeRecord, wholeList } from './mergeRecord'

/** Parses items such as "a b1": the first character is the id, the rest the text. "_" stands for an empty id. */
const items = (text: string) =>
  text
    .split(' ')
    .filter(Boolean)
    .map((one) => ({ id: one[0]!.replace('_', ''), text: one.slice(1) }))
const told = (list: { id: string; text: string }[]) =>
  list.map(({ id, text }) => (id || '_') + text).join(' ')
/**
 * The key has an empty rule, so it never causes a warning. A contested text is reported by
 * position, id and field, as in "1번 a 내용".
 */
const mergeItems = itemsBy<ReturnType<typeof items>[number]>(
  ({ id }) => id,
  ({ id }, place) => `${place + 1}번 ${id}`,
  { id: '', text: '내용' },
)

// The columns are the case, the form's list, the latest list, the result and the reported names.
// The base is 'a b c' throughout, so "b1" is an edited item and "d1" a new one.
it.each([
  ['nobody did anything', 'a b c', 'a b c', 'a b c', ''],
  ['each edited another one', 'a1 b c', 'a b c2', 'a1 b c2', ''],
  [
    'both edited the same: what was typed here counts, and is named',
    'a1 b c',
    'a2 b c',
    'a1 b c',
    '1번 a 내용',
  ],
  ['each added one', 'a b d1 c', 'a b c e2', 'a b d1 c e2', ''],
  ['each removed another one', 'b c', 'a b', 'b', ''],
  ['removed here, edited there', 'a b', 'a b c2', 'a b c2', ''],
  ['edited here, removed there', 'a b1 c', 'a c', 'a b1 c', '2번 b'],
  ['moved here, added there', 'c a b', 'a b d2 c', 'c a b d2', ''],
  ['moved there, added here', 'a d1 b c', 'c b a', 'c b a d1', ''],
  ['two new ones without an id', 'a _1 _2 b c', 'a b c d3', 'a _1 _2 b c d3', ''],
  ['all replaced here', 'd1', 'a b c', 'd1', ''],
])('%s', (_case, mine, latest, merged, named) => {
  const names: string[] = []
  expect(told(mergeItems(items(latest), items(mine), items('a b c'), (name) => names.push(name)))).toBe(
    merged,
  )
  expect(names.join()).toBe(named)
})

it('keeps a colleague’s corrections in fields that weren’t edited here, and names the fields that both have changed', () => {
  const base = {
    revision: 1,
    title: '시험',
    date: '2026-03-01',
    memo: '',
    options: { total: false, place: '1층', floor: '' },
    tags: ['가', '나', '다'],
    answer: ['A'],
    paper: [
      { id: 1, points: '5', body: '하나' },
      { id: 2, points: '5', body: '둘' },
    ],
  }
  // ' 같은 말 ' differs from the latest memo only by outer spaces. It counts as the same change, so
  // the memo isn't contested.
  const mine = {
    ...base,
    title: '내 시험',
    memo: ' 같은 말 ',
    options: { total: true, place: '2층', floor: '' },
    tags: ['나', '다', '라'],
    answer: ['B'],
    paper: [{ id: 1, points: '7', body: '하나!' }, base.paper[1]!],
  }
  const latest = {
    revision: 2,
    title: '동료의 시험',
    date: '2026-03-02',
    memo: '같은 말',
    options: { total: false, place: '3층', floor: '넓음' },
    tags: ['가', '나', '알레르기 주의'],
    answer: ['C'],
    paper: [
      { id: 1, points: '6', body: '하나' },
      { id: 2, points: '5', body: '둘!' },
    ],
  }
  const { merged, contested } = mergeRecord(latest, mine, base, {
    revision: '',
    title: '시험명',
    date: '시험일',
    memo: '메모',
    options: fieldsOf({ place: '장소', floor: '층' }),
    tags: '태그',
    answer: wholeList('정답'),
    paper: itemsBy(
      ({ id }) => id,
      (_item, place) => `${place + 1}번`,
      { id: '', points: '배점', body: '문제' },
    ),
  })
  // For the tags, the form removed 가 and added 라, while the latest version removed 다 and added
  // 알레르기 주의. Both removals and both additions survive. The first paper item keeps the form's
  // points and body, the second takes the body from the latest version.
  expect(merged).toEqual({
    ...mine,
    revision: 2,
    date: '2026-03-02',
    options: { total: true, place: '2층', floor: '넓음' },
    tags: ['나', '라', '알레르기 주의'],
    paper: [mine.paper[0], latest.paper[1]],
  })
  expect(contested).toEqual(['시험명', '장소', '정답', '1번 배점'])
  // The result must be a deep copy: writing to it may not change the form's own items.
  merged.paper[0]!.body = ''
  expect(mine.paper[0]!.body).toBe('하나!')
})

it('keeps the lines of both', () => {
  // Sorted before comparing, so the test fixes which lines remain but not their order.
  expect(mergeLines('하나\n셋', '둘 \n\n하나', '하나').split('\n').toSorted()).toEqual(['둘', '셋', '하나'])
})
