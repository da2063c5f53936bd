/*
 * Compares the caching `tv` with the kit's own function over combinations of style definitions,
 * choices and later requests. The kit's answers are the expected values, so no class names are
 * written down here.
 */
import { tv as build } from 'virtual:kit-variants'
import { expect, it } from 'vitest'
import { tv } from './variants'

const theme = {
  slots: { base: 'inline-flex px-2', icon: 'size-4' },
  variants: {
    size: { sm: { base: 'text-sm', icon: 'size-3' }, md: { base: 'text-base' } },
    active: { true: { base: 'font-bold' }, false: { base: '' } },
  },
  compoundVariants: [{ size: 'sm', active: true, class: { base: 'underline' } }],
  defaultVariants: { size: 'md' },
}
type Parts = Record<'base' | 'icon', (choices?: object) => string>

it('returns the same classes as the kit, whatever was requested before', () => {
  const looks = [{}, { slots: { base: 'p-1' } }, { variants: { active: { true: { base: 'italic' } } } }]
  // `undefined` and `{ size: undefined }` share the cache key `{}`, while `null` has its own.
  const choices = [
    undefined,
    { size: 'sm' },
    { size: 'sm', active: true },
    { size: null },
    { size: undefined },
  ]
  const asked = [undefined, { class: ['px-4', undefined] }, { class: 'size-5', active: true }]
  const all = (make: typeof tv) =>
    looks.flatMap((look) =>
      choices.flatMap((choice) => {
        // Cloning gives equal definitions new objects, so they can be recognised only by content.
        const parts = make({ extend: theme, ...structuredClone(look) })(choice) as Parts
        return asked.flatMap((one) => [parts.base(one), parts.icon(one)])
      }),
    )
  const expected = all(build)
  // Guards against a comparison that passes because all the answers are alike.
  expect(new Set(expected).size).toBeGreaterThan(20)
  expect(all(tv)).toEqual(expected)
  // The second run is answered from the cache.
  expect(all(tv)).toEqual(expected)
})
