/*
 * Mounts a small component that calls `useRecheck`, then answers its question or reads its notices
 * as a user would. `look` passes the rows shown on screen together with a `read` that returns
 * their current state, and resolves to the ids that the action may go on with.
 */
import { expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { mountApp } from '../../tests/mountApp'
import { press, says } from '../../tests/page'
import { useRecheck } from './useRecheck'

interface Row {
  id: number
  name: string
  status: string
}
const row = (id: number, name: string, status = ''): Row => ({ id, name, status })
const shown = [row(1, '김하늘'), row(2, '이바다'), row(3, '강도윤')]

const isOnScreen = ref(true)
/**
 * `unknown` is spread last, so a test can add or replace fields of the look.
 */
async function look(read: () => Promise<Row[]>, rows = shown, unknown = {}) {
  let again!: ReturnType<typeof useRecheck>
  const Screen = defineComponent({ setup: () => ((again = useRecheck()), () => null) })
  isOnScreen.value = true
  await mountApp({ render: () => isOnScreen.value && h(Screen) })
  const meant = again.recheck(rows, {
    read,
    keyOf: ({ id }) => id,
    distinctName: ({ name }) => name,
    warningFor: ({ status }) => status === '이용종료' && status,
    blockedFor: ({ status }) => status === '납부' && '이미 납부',
    ...unknown,
  })
  return meant.then((those) => those?.map(({ id }) => id))
}

// Only row 2 has a warning, so two of three rows still fit and the question appears.
it.each([
  ['나머지 2명만 진행', [1, 3]],
  ['모두 진행', [1, 2, 3]],
  ['취소', undefined],
])('names people whom the action no longer fits, and respects the choice: %s', async (choice, expected) => {
  const meant = look(async () => [row(1, '김하늘'), row(2, '이바다', '이용종료'), row(3, '강도윤')])
  await says('이용종료 1명: 이바다')
  await press(choice)
  expect(await meant).toEqual(expected)
})

// Row 2 is missing from the new rows and row 3 is blocked. What remains has no warning, so nothing
// is asked.
it('leaves out people who have paid or were deleted, without asking, and names them', async () => {
  const meant = await look(async () => [row(1, '김하늘'), row(3, '강도윤', '납부')])
  await says('제외했습니다. 삭제됨 1명: 이바다 · 이미 납부 1명: 강도윤')
  expect(meant).toEqual([1])
  expect(await look(async () => [row(3, '강도윤', '납부')], [shown[2]!])).toBeUndefined()
  await says('진행하지 않았습니다. 이미 납부 1명: 강도윤')
})

it('cancels with a notice if the user has left the page before the question', async () => {
  let answer!: (rows: Row[]) => void
  const meant = look(() => new Promise((resolve) => (answer = resolve)))
  // `answer` is set once `read` is called, which happens after mounting.
  await vi.waitFor(() => expect(answer).toBeDefined())
  isOnScreen.value = false
  // Lets the component unmount before the rows arrive; otherwise the question would still be
  // asked.
  await nextTick()
  answer([row(1, '김하늘'), row(2, '이바다', '이용종료'), row(3, '강도윤')])
  await says('진행하지 않았습니다. 이용종료 1명: 이바다')
  expect(await meant).toBeUndefined()
})

// `unknown` reports the failure and goes on with the shown rows, while `needed` stops the action.
it('continues with the shown rows if they cannot be loaded again, unless the action needs current data', async () => {
  const fail = () => Promise.reject(new Error('Network Error'))
  expect(await look(fail, shown, { unknown: '목록에 표시된 대로 보냈습니다.' })).toEqual([1, 2, 3])
  await says('목록에 표시된 대로 보냈습니다.')
  expect(await look(fail, shown, { needed: '연락처를 확인하지 못했습니다.' })).toBeUndefined()
  await says('연락처를 확인하지 못했습니다.')
})
