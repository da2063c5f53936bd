import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { settled } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button } from '../../../tests/page'
import AttendanceCardModal from './AttendanceCardModal.vue'

const saved: string[] = []
const page = () => document.body.textContent!.replace(/\s+/g, ' ')
const cards = () => [...document.querySelectorAll('img')].map(({ alt }) => alt)

// The test environment can't draw or load fonts. The look of the cards isn't tested here.
beforeEach(() => {
  // Configurable, because the function returned below deletes the property again after each test.
  Object.defineProperty(document, 'fonts', { value: {}, configurable: true })
  saved.length = 0
  // Every property reads as a function that returns an empty object, so any drawing call succeeds
  // without a real canvas.
  const context = new Proxy({}, { get: () => () => ({}) }) as CanvasRenderingContext2D
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(context as never)
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('data:image/png;base64,AQI=')
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:card')
  // Records the file name instead of downloading. It is a regular function because `this` must be
  // the clicked link.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.push(this.download)
  })
  return () => void Reflect.deleteProperty(document, 'fonts')
})

const people = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: index, name: `하늘${index}`, member_id: 1000 + index }))
async function open(members: object[]) {
  const props = reactive({ modelValue: true, members })
  await mountApp(AttendanceCardModal, props)
  await flushPromises()
  return props
}

// Of 15 members, one lacks a name and one a number, so both are left out. The other 13 fill pages
// of 6, 6 and 1; the last card belongs to index 12, hence number 1012.
it('shows six cards per page and names members without one', async () => {
  await open([
    ...people(13),
    { id: 20, name: '', member_id: '12' },
    { id: 21, name: '김번호', member_id: '' },
  ])
  expect(page()).toContain('현재 목록 15명')
  expect(page()).toContain('회원번호를 확인해야 하는 2명은 제외됩니다: 이름 없음, 김번호')
  await vi.waitFor(() => expect(cards()).toHaveLength(6))
  for (const shown of ['2 / 3', '3 / 3']) {
    button('다음 카드').click()
    await vi.waitFor(() => expect(page()).toContain(shown))
  }
  await vi.waitFor(() => expect(cards()).toEqual(['하늘12 출석카드 1012']))
  expect(button('다음 카드').disabled).toBe(true)
})

it('saves all cards, but none after the dialog is closed', async () => {
  const props = await open(people(2))
  await vi.waitFor(() => expect(button('이미지 저장').disabled).toBe(false))
  button('이미지 저장').click()
  await vi.waitFor(() => expect(saved).toEqual(['출석카드_qr_2명.zip']))

  await vi.waitFor(() => expect(button('이미지 저장').disabled).toBe(false))
  button('이미지 저장').click()
  // Closes the dialog in the same step as the click, while the cards are still being made. Waiting
  // for everything to settle gives a late download the chance to show up.
  props.modelValue = false
  await settled()
  expect(saved).toHaveLength(1)
})

it("can't print cards for members without a number", async () => {
  await open([{ id: 1, name: '김번호', member_id: '' }])
  expect(page()).toContain('만들 수 있는 출석카드 없음')
  expect([button('인쇄').disabled, button('이미지 저장').disabled]).toEqual([true, true])
})
