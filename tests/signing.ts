import { beforeEach, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import * as pdfDocument from '@/extensions/shared/PdfDocument.vue'
import { settled } from './localServer'

/** In place of the viewer: it tells of drawn pages when a test says so. */
const Viewer = defineComponent({
  emits: ['loaded', 'reviewed', 'error'],
  setup: (_, { emit }) => {
    emit('loaded')
    return () => h('button', { type: 'button', onClick: () => emit('reviewed') }, '모든 쪽 보기')
  },
})
/** Not by `vi.mock`: test files share their modules, and another one may have loaded the real viewer already. */
export const useOwnViewer = () =>
  beforeEach(() => void vi.spyOn(pdfDocument, 'default', 'get').mockReturnValue(Viewer as never))

export async function confirmAll() {
  for (const box of document.querySelectorAll<HTMLElement>('[role=checkbox]')) box.click()
  await settled()
}

/** By keyboard: a few steps to the right are long enough. */
export async function sign(keys = ['Enter', 'ArrowRight', 'ArrowRight', 'ArrowDown', 'Enter']) {
  const pad = document.querySelector('[role=application]')!
  for (const key of keys)
    pad.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
  await settled()
}
