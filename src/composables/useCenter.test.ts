import { expect, it } from 'vitest'
import { mountApp } from '../../tests/mountApp'
import { useCenter } from './useCenter'

it.each([
  ['/center/A1/member', 'A1'],
  ['/login', ''],
])('at %s the centre is "%s"', async (address, center) => {
  let found: string | undefined
  await mountApp({ setup: () => ((found = useCenter()), () => null) }, {}, address)
  expect(found).toBe(center)
})
