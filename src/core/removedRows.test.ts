import { beforeAll, expect, it, vi } from 'vitest'
import { keepFocusNearRemovedRows } from './removedRows'

beforeAll(keepFocusNearRemovedRows)

it.each([
  ['the next row', 'b', 'c'],
  ['the row before where it was the last', 'c', 'b'],
])('moves the focus to %s after one was removed', async (_, taken, next) => {
  document.body.innerHTML = `<ul>${['a', 'b', 'c'].map((id) => `<li id="${id}"><p><button>제외</button></p></li>`).join('')}</ul>`
  const button = document.querySelector<HTMLElement>(`#${taken} button`)!
  button.onclick = () => document.getElementById(taken)!.remove()
  button.focus()
  button.click()
  await vi.waitFor(() => expect(document.activeElement?.id).toBe(next))
})

it('moves the focus to the next row if a question came first and the row disappeared before it had closed', async () => {
  document.body.innerHTML = `<ul>${['a', 'b'].map((id) => `<li id="${id}"><button>삭제</button></li>`).join('')}</ul>
    <div role="alertdialog"><button>취소</button><button>삭제</button></div>`
  const [row, question] = [document.getElementById('a')!, document.querySelector('[role=alertdialog]')!]
  row.querySelector('button')!.click()
  const answer = [...question.querySelectorAll('button')].at(-1)!
  answer.focus()
  answer.click()
  row.remove()
  await new Promise(requestAnimationFrame)
  expect(document.activeElement).toBe(answer)
  question.remove()
  await vi.waitFor(() => expect(document.activeElement?.id).toBe('b'))
})

it('leaves the focus on another element that has got it meanwhile', async () => {
  document.body.innerHTML = '<ul><li><button>삭제</button></li><li><button>삭제</button></li></ul><input />'
  const [button, input] = [document.querySelector('button')!, document.querySelector('input')!]
  button.onclick = () => (button.parentElement!.remove(), input.focus())
  button.click()
  await new Promise(requestAnimationFrame)
  expect(document.activeElement).toBe(input)
})
