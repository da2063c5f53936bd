import { expect, test } from 'vitest'
import {
  completeContext,
  extractCenterCode,
  extractRole,
  readGivenContext,
  routePathOf,
} from './bridgeContext'

test.each([
  ['A1', 'A1'],
  ['"A1"', 'A1'],
  ['20240001', '20240001'],
  // Read as numbers, these would name another centre.
  ['1e5', '1e5'],
  ['12345678901234567890', '12345678901234567890'],
  [{ value: { code: ' A1 ' } }, 'A1'],
  ['{"center":{"center_code":7}}', '7'],
  ['null', ''],
  ['{"name":"A1"}', ''],
  [undefined, ''],
])('the centre code in %j is %j', (value, code) => {
  expect(extractCenterCode(value)).toBe(code)
})

test('returns roles in lower case', () => {
  expect(extractRole({ membership: { role: ' Staff ' } })).toBe('staff')
})

const given = (context: object) => readGivenContext(context, '/center/B2/member/')
const page = { currentPath: '/center/%EA%B0%80/lesson', activeCenter: '', activeRole: '' }
test.each([
  [
    'what the page gave',
    given({
      centerCode: { code: 'A1' },
      role: 'ADMIN',
      memberTitle: `${'원'.repeat(40)}`,
      closedPaths: ['/center/A1/staff'],
    }),
    { ...page, activeCenter: 'C3', activeRole: 'driver' },
    {
      centerCode: 'A1',
      role: 'admin',
      currentPath: '/center/B2/member',
      memberTitle: '원'.repeat(30),
      closedPaths: ['/center/A1/staff'],
    },
  ],
  [
    'browser storage, where a plain centre tells no role',
    given({ memberTitle: ' ' }),
    { ...page, activeCenter: 'C3' },
    { centerCode: 'C3', role: '', currentPath: '/center/B2/member', memberTitle: '회원' },
  ],
  [
    'a stored record of the centre',
    given({}),
    { ...page, activeCenter: '{"code":"C3","role":"staff"}' },
    { centerCode: 'C3', role: 'staff', currentPath: '/center/B2/member', memberTitle: '회원' },
  ],
  [
    'the address',
    { ...given({}), currentPath: '' },
    page,
    { centerCode: '가', role: '', currentPath: '/center/%EA%B0%80/lesson', memberTitle: '회원' },
  ],
])('the context comes from %s', (_name, context, state, expected) => {
  expect(completeContext(context, state)).toEqual({ closedPaths: [], ...expected })
})

test('takes the route from the fragment, or from the path before there is one', () => {
  const path = (hash: string) => routePathOf({ hash, pathname: '/index.html' })
  expect([path('#/center/A1/member/?page=2'), path(''), path('#top')]).toEqual([
    '/center/A1/member',
    '/index.html',
    '/index.html',
  ])
})
