import { beforeEach, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import * as pdfDocument from '@/extensions/shared/PdfDocument.vue'
import { settled } from './localServer'

/** Replaces the PDF viewer. Its button reports that all pages have been viewed. */
const Viewer = defineComponent({
  emits: ['loaded', 'reviewed', 'error'],
  setup: (_, { emit }) => {
    emit('loaded')
    return () => h('button', { type: 'button', onClick: () => emit('reviewed') }, '모든 쪽 보기')
  },
})
/**
 * Uses the replacement in each test. `vi.mock` wouldn't work: test files share their modules, and another
 * one may have loaded the real viewer already.
 */
export const useOwnViewer = () =>
  beforeEach(() => void vi.spyOn(pdfDocument, 'default', 'get').mockReturnValue(Viewer as never))

export async function confirmAll() {
  for (const box of document.querySelectorAll<HTMLElement>('[role=checkbox]')) box.click()
  await settled()
}

/** Signs with the keyboard. A few steps to the right are long enough for a signature. */
export async function sign(keys = ['Enter', 'ArrowRight', 'ArrowRight', 'ArrowDown', 'Enter']) {
  const pad = document.querySelector('[role=application]')!
  for (const key of keys)
    pad.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
  await settled()
}
