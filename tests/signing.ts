import { defineComponent, h } from 'vue'
import { settled } from './localServer'

/** In place of the viewer: it tells of drawn pages when a test says so. */
export const viewer = {
  default: defineComponent({
    emits: ['loaded', 'reviewed', 'error'],
    setup: (_, { emit }) => {
      emit('loaded')
      return () => h('button', { type: 'button', onClick: () => emit('reviewed') }, '모든 쪽 보기')
    },
  }),
}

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
