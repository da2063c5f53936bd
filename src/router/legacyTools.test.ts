import { expect, test } from 'vitest'
import { legacyToolsRedirect } from './legacyTools'

test.each([
  ['', '', '/center/C1/extensions'],
  ['', 'tab=utility', '/center/C1/utilities'],
  ['/random-draw/', 'x=1', '/center/C1/utilities/random-draw?x=1#h', '#h'],
  ['', 'tool=random-draw&tab=utility', '/center/C1/utilities/random-draw'],
  ['/timer', 'tab=utility', '/center/C1/utilities'],
  ['/evaluation-sheets/12', 'tab=list&member=3', '/center/C1/extensions/evaluation-sheets/12?member=3'],
  ['/grades', 'a=1&a=2', '/center/C1/extensions/grades?a=1&a=2'],
  ['', 'tool=grade-management', '/center/C1/extensions?tool=grade-management'],
])('tools%s with "%s" moved to %s', (rest, query, target, hash = '') => {
  expect(legacyToolsRedirect(`/center/C1/tools${rest}`, query, hash)).toBe(target)
})
