import { expect, it, vi } from 'vitest'
import type { TagArea } from '@/api/tags'
import { tags } from '../../../local-server/tables/tags'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, field, fill } from '../../../tests/page'
import TagManager from './TagManager.vue'

const server = useLocalServer()
const stored = (area: TagArea = 'member') => server.world.rows(tags[area], 'A1').rows.map(({ name }) => name)

async function open(app: TagArea = 'member') {
  await server.signIn()
  const onDone = vi.fn()
  await mountApp(TagManager, { app, modelValue: true, onDone }, '/center/A1/member')
  await vi.waitFor(() => expect(document.querySelectorAll('li button').length).toBeGreaterThan(0))
  return onDone
}
const dialog = () => document.querySelector<HTMLElement>('[role="dialog"]')!
const row = (name: string) =>
  [...dialog().querySelectorAll('li')].find((one) => one.textContent?.includes(name))!
const typeKey = (input: HTMLElement, key: string, more = {}) =>
  input.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more }))

it('adds a tag by its trimmed name, of at most eight characters', async () => {
  const onDone = await open()
  await fill(field('태그 이름'), '  주말 반👍👍👍👍')
  expect(field('태그 이름').value).toBe('  주말 반👍👍')
  typeKey(field('태그 이름'), 'Enter', { isComposing: true })
  typeKey(field('태그 이름'), 'Enter')
  await vi.waitFor(() => expect(row('주말 반👍👍')).toBeDefined())
  expect(stored()).toContain('주말 반👍👍')
  expect(onDone).toHaveBeenCalledOnce()
  await vi.waitFor(() => expect(document.activeElement).toBe(field('태그 이름')))
  expect(field('태그 이름').value).toBe('')
})

it('shows a tag that a request without a response has created, so that it is not added twice', async () => {
  await open()
  server.world.faults = [{ route: 'POST /common/tag/member/', lost: true }]
  await fill(field('태그 이름'), '주말반')
  typeKey(field('태그 이름'), 'Enter')
  await vi.waitFor(() => expect(document.body.textContent).toContain('태그를 등록하지 못했습니다.'))
  await vi.waitFor(() => expect(row('주말반')).toBeDefined())
  typeKey(field('태그 이름'), 'Enter')
  await vi.waitFor(() => expect(document.body.textContent).toContain('중복 태그'))
  expect(stored().filter((name) => name === '주말반')).toHaveLength(1)
})

it('refuses a name that another tag has, and lets a tag keep its own', async () => {
  await open()
  await fill(field('태그 이름'), '초급 ')
  await vi.waitFor(() => expect(button('추가').disabled).toBe(true))
  button('수정', row('초급')).click()
  await vi.waitFor(() => expect(document.activeElement).toBe(field('태그 이름 수정')))
  await fill(field('태그 이름 수정'), '선수반')
  typeKey(field('태그 이름 수정'), 'Enter')
  await vi.waitFor(() => expect(document.body.textContent).toContain('중복 태그'))
  typeKey(field('태그 이름 수정'), 'Escape')
  await vi.waitFor(() => expect(document.activeElement).toBe(button('수정', row('초급'))))
  expect(dialog().dataset.state).toBe('open')
  expect(stored().slice(0, 2)).toEqual(['초급', '선수반'])
})

it('renames a tag and keeps the colour that a colleague has changed', async () => {
  await open()
  const [tag] = server.world.rows(tags.member, 'A1').rows
  button('수정', row('초급')).click()
  await vi.waitFor(() => expect(field('태그 이름 수정').value).toBe('초급'))
  await fill(field('태그 이름 수정'), '입문')
  tag!.color = '#123456'
  typeKey(field('태그 이름 수정'), 'Enter')
  await vi.waitFor(() => expect(row('입문')).toBeDefined())
  expect(tag).toMatchObject({ name: '입문', color: '#123456' })
})

it('asks before deleting, and reports a failure', async () => {
  await open('consultation')
  const remove = async () => {
    await vi.waitFor(() => expect(button('삭제', row('재상담')).disabled).toBe(false))
    button('삭제', row('재상담')).click()
    const question = () => [...document.querySelectorAll('[role="dialog"], [role="alertdialog"]')].at(-1)!
    await vi.waitFor(() => expect(question().textContent).toContain('정말 삭제할까요?'))
    button('삭제', question()).click()
  }
  server.world.faults = [{ route: 'DELETE /common/tag/consultation/{id}/', status: 500 }]
  await remove()
  await vi.waitFor(() => expect(document.body.textContent).toContain('태그를 삭제하지 못했습니다.'))
  expect(stored('consultation')).toContain('재상담')
  await remove()
  await vi.waitFor(() => expect(row('재상담')).toBeUndefined())
  expect(stored('consultation')).toEqual(['신규 상담', '진로 상담'])
})
