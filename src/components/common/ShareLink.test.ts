import { expect, it, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import { buttons, field, press, says } from '../../../tests/page'
import ShareLink from './ShareLink.vue'

const link = 'https://web.test/forms/a1'
const clipboard = (writeText: () => Promise<void>) =>
  vi.spyOn(navigator.clipboard, 'writeText').mockImplementation(writeText)

it('copies the link only while it may be shared', async () => {
  const write = clipboard(async () => {})
  let isOpen = true
  await mountApp(ShareLink, { link, ready: async () => isOpen })
  await press('링크 복사')
  await press('복사 완료')
  isOpen = false
  await press('복사 완료')
  expect(write.mock.calls).toEqual([[link], [link]])
  expect(buttons('링크 복사')).toHaveLength(1)
})

it('selects the link if the clipboard refuses, and explains a missing one', async () => {
  clipboard(() => Promise.reject(new Error('denied')))
  const { wrapper } = await mountApp(ShareLink, { link, label: '작성 링크' })
  await press('링크 복사')
  await says('링크가 선택되었습니다. 복사해서 전달해 주세요.')
  const input = field('작성 링크')
  expect([document.activeElement, input.selectionStart, input.selectionEnd]).toEqual([input, 0, link.length])
  wrapper.unmount()

  await mountApp(ShareLink, { link: '', unavailable: '웹에서 작성 링크를 전달해 주세요.' })
  await press('링크 복사')
  await says('웹에서 작성 링크를 전달해 주세요.')
})
