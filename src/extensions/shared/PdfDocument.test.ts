import { beforeEach, expect, it, vi, type MockInstance } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import * as renderer from '@/utils/pdf/renderer'
import { mountApp } from '../../../tests/mountApp'
import { button, press, says } from '../../../tests/page'
import PdfDocument from './PdfDocument.vue'

let open: MockInstance<typeof renderer.openPdfDocument>

/** Pages being drawn; each test finishes or fails them. */
const drawings: { finish: () => void; fail: () => void; look: { canvas: HTMLCanvasElement } }[] = []
const released = vi.fn()
const told: unknown[] = []
const blob = ref<Blob>()
const Owner = defineComponent(
  () => () =>
    h(PdfDocument, {
      blob: blob.value,
      texts: { unseen: (count) => `${count}쪽을 모두 열어 주세요.`, reviewed: '모두 열었습니다.' },
      onLoaded: (document) => told.push(document),
      onReviewed: () => told.push('reviewed'),
      onError: (sentence) => told.push(sentence),
    }),
)
/** Text streams without async iteration, as in Safari. The text of page 2 can't be read. */
const textOf = (number: number) => ({
  getReader() {
    const parts = [`${number}쪽의`, '글'].map((str) => ({ value: { items: [{ str }] }, done: false }))
    const read = async () => {
      if (number === 2) throw new TypeError('unreadable')
      return parts.shift() ?? { done: true }
    }
    return { read }
  },
})
const page = (number: number, [width, height]: number[]) => ({
  getViewport: ({ scale }: { scale: number }) => ({ width: width! * scale, height: height! * scale }),
  streamTextContent: () => textOf(number),
  cleanup: () => true,
})
const show = (count: number, size = [600, 800]) => {
  const doc = { numPages: count, getPage: async (number: number) => page(number, size) }
  open.mockResolvedValueOnce({ doc, release: released } as never)
  blob.value = new Blob([`${count}`])
}
const drawing = (number: number) => vi.waitFor(() => expect(drawings).toHaveLength(number))

beforeEach(async () => {
  drawings.length = told.length = 0
  released.mockClear()
  blob.value = undefined
  open = vi.spyOn(renderer, 'openPdfDocument')
  vi.spyOn(renderer, 'renderPage').mockImplementation((_doc, _page, look) => {
    let fail = () => {}
    const promise = new Promise<void>((finish, reject) => {
      fail = () => reject(new Error('blank'))
      drawings.push({ finish, fail, look: look as never })
    })
    return { promise, cancel: fail }
  })
})

it('reports the document as reviewed only after every page has been drawn', async () => {
  show(3)
  await mountApp(Owner)
  await drawing(1)
  expect(told).toEqual([{ pages: 3 }])
  expect(button('PDF 다음 페이지').disabled).toBe(true)
  drawings[0]!.finish()
  await says('1쪽의 글')
  for (const number of [2, 3]) {
    await press('PDF 다음 페이지')
    await drawing(number)
    expect(told).toHaveLength(1)
    await says('3쪽을 모두 열어 주세요.')
    drawings[number - 1]!.finish()
    await vi.waitFor(() => expect(button('PDF 이전 페이지').disabled).toBe(false))
  }
  await says('3쪽의 글')
  await says('모두 열었습니다.')
  expect(told).toEqual([{ pages: 3 }, 'reviewed'])
})

it('does not count a page that failed, and starts over after reloading', async () => {
  show(1)
  await mountApp(Owner)
  await drawing(1)
  drawings[0]!.fail()
  await says('이 페이지를 표시하지 못했습니다. 다시 불러온 뒤 내용을 확인해 주세요.')
  open.mockRejectedValueOnce(new Error('offline'))
  await press('다시 불러오기')
  await says('PDF를 표시하지 못했습니다. 다시 불러오거나 PDF 파일을 확인해 주세요.')
  expect(told).toEqual([{ pages: 1 }, expect.any(String), expect.any(String)])
  show(1)
  await drawing(2)
  drawings[1]!.finish()
  await says('모두 열었습니다.')
})

it('releases the previous file when another one comes, and everything when unmounted', async () => {
  show(2)
  const { wrapper } = await mountApp(Owner)
  await drawing(1)
  show(1)
  await drawing(2)
  drawings[0]!.finish()
  expect(told).toEqual([{ pages: 2 }, { pages: 1 }])
  const { canvas } = drawings[1]!.look
  wrapper.unmount()
  drawings[1]!.finish()
  await Promise.resolve()
  expect([told.length, released.mock.calls.length, canvas.width]).toEqual([2, 2, 0])
})

it('limits the pixels of a very long page to what a phone can hold', async () => {
  show(1, [100, 100_000])
  await mountApp(Owner)
  await drawing(1)
  const { width, height, style } = drawings[0]!.look.canvas
  expect(width * height).toBeLessThanOrEqual(8_000_000)
  expect(style.width).toBe('180px')
})
