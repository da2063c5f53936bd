import { expect, it, vi } from 'vitest'
import { loadScreenComponent } from './screenLoader'

it('loads a screen once for all callers and keeps it', async () => {
  const Screen = { name: 'Screen' }
  const loader = vi.fn(async () => ({ default: Screen }))
  const load = () => loadScreenComponent(loader, 'Screen')
  expect(await Promise.all([load(), load()])).toEqual([Screen, Screen])
  expect(await load()).toBe(Screen)
  expect(loader).toHaveBeenCalledOnce()
})
