/*
 * Checks that `quickSelectors` takes child selectors out of `:where` and `:is` only where they
 * still match the same elements. `:where` stays around both halves, so they still add no
 * specificity.
 */
import { expect, it } from 'vitest'
import { quickSelectors } from '../../scripts/quickStyles'

it.each([
  [':where(.space-y-2 > :not(:last-child)) {}', ':where(.space-y-2) > :where(:not(:last-child)) {}'],
  [':is(.\\*\\:px-2 > *) {}', '.\\*\\:px-2 > * {}'],
  [
    'a {} :is(.data-\\[x\\=y\\]\\:\\*\\:m-0[data-x="y"]>*):first-child {}',
    'a {} .data-\\[x\\=y\\]\\:\\*\\:m-0[data-x="y"] > *:first-child {}',
  ],
  // Here the same class would be asked of another element.
  ['.card:is(.list > *) {}', '.card:is(.list > *) {}'],
  ['.dark :is(.list > *) {}', '.dark :is(.list > *) {}'],
])('%s', (written, quick) => expect(quickSelectors(written)).toBe(quick))
