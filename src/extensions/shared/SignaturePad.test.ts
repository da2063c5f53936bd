import { beforeEach, expect, it } from 'vitest'
import { defineComponent, h, nextTick, ref, shallowReactive } from 'vue'
import { mountApp } from '../../../tests/mountApp'
import { button } from '../../../tests/page'
import type { SignatureRecord } from './signature'
import SignaturePad from './SignaturePad.vue'

const signature = ref<SignatureRecord | null>(null)
const props = shallowReactive({ disabled: false })
const Owner = defineComponent(() => () => {
  const take = (record: SignatureRecord | null) => (signature.value = record)
  return h(SignaturePad, { ...props, modelValue: signature.value, 'onUpdate:modelValue': take })
})
let area: Element

beforeEach(async () => {
  signature.value = null
  props.disabled = false
  await mountApp(Owner)
  area = document.querySelector('[role=application]')!
  // The drawing area is shown at half its size, ten pixels from the left.
  Object.assign(area, { getScreenCTM: () => ({ inverse: () => ({}) }), setPointerCapture: () => {} })
  Object.assign(globalThis, {
    DOMPoint: class {
      constructor(
        readonly x: number,
        readonly y: number,
      ) {}
      matrixTransform = () => ({ x: (this.x - 10) * 2, y: this.y * 2 })
    },
  })
})
const point = (type: string, x = 0, y = 0, more: object = {}) =>
  area.dispatchEvent(
    Object.assign(new Event(type, { bubbles: true, cancelable: true }), {
      clientX: x,
      clientY: y,
      button: 0,
      pointerId: 1,
      ...more,
    }),
  )
const key = (name: string, more: KeyboardEventInit = {}) =>
  area.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true, ...more }))
const drawn = () => signature.value?.strokes.map((stroke) => stroke.map(({ x, y }) => [x, y]))

it('draws every move, even several before the next render, and keeps the stroke inside the area', async () => {
  point('pointerdown', 20, 10)
  point('pointermove', 30.2, 20)
  point('pointermove', 900, -5)
  await nextTick()
  point('pointermove', 40, 20, { pointerId: 2 })
  point('pointerup')
  point('pointermove', 50, 20)
  point('pointerdown', 60, 20, { button: 2 })
  point('pointerdown', 60, 20)
  expect(signature.value).toMatchObject({ width: 600, height: 200 })
  expect(drawn()).toEqual([
    [
      [20, 20],
      [40, 40],
      [600, 0],
    ],
    [[100, 40]],
  ])
})

it('continues from the value that its parent sets, not from the one it last emitted', async () => {
  point('pointerdown', 20, 10)
  signature.value = null
  await nextTick()
  point('pointermove', 30, 20)
  expect(drawn()).toBeUndefined()
})

it('can be drawn with the keyboard alone, and cleared', async () => {
  key('Enter')
  key('ArrowRight')
  key('ArrowUp', { shiftKey: true })
  key('Enter')
  key('ArrowLeft')
  expect(drawn()).toEqual([
    [
      [150, 100],
      [155, 100],
      [155, 85],
    ],
  ])
  await nextTick()
  button('다시 서명').click()
  expect(signature.value).toBeNull()
  expect(key('Tab')).toBe(true)
})

it('stops at 5,000 points, but still starts new strokes', async () => {
  const long = Array.from({ length: 4998 }, (_, x) => ({ x: x % 600, y: 9 }))
  signature.value = { width: 600, height: 200, strokes: [long] }
  await nextTick()
  point('pointerdown', 20, 10)
  for (const x of [30, 40, 50]) point('pointermove', x, 10)
  point('pointerup')
  point('pointerdown', 20, 10)
  point('pointermove', 30, 10)
  expect(signature.value.strokes.map(({ length }) => length)).toEqual([4998, 2, 1])
})

it('ignores keys and clicks while it is disabled', async () => {
  props.disabled = true
  await nextTick()
  expect([point('pointerdown', 20, 10), key('Enter'), key('Delete'), key('ArrowUp')]).not.toContain(false)
  expect(signature.value).toBeNull()
})
