import { expect, it, vi } from 'vitest'
import { createScreenLoader } from './screenLoader'

const HOME = 'https://app.example/assets/screenLoader-a1.js'
const Screen = { name: 'Screen' }
const failedToFetch = (address: string) =>
  new Error(`Failed to fetch dynamically imported module: ${address}`)

it('fetches a screen once for everybody and keeps it', async () => {
  const load = createScreenLoader(HOME, vi.fn())
  const loader = vi.fn(async () => ({ default: Screen }))
  expect(await Promise.all([load(loader, 'Screen'), load(loader, 'Screen')])).toEqual([Screen, Screen])
  expect(await load(loader, 'Screen')).toBe(Screen)
  expect(loader).toHaveBeenCalledOnce()
})

it.each([
  ['its own file', 'MemoPanel', 'https://app.example/assets/MemoPanel-x_9-Z.js', true],
  ['another screen', 'MemoPanel', 'https://app.example/assets/StaffPanel-x9.js', false],
  ['another host', 'MemoPanel', 'https://cdn.example/assets/MemoPanel-x9.js', false],
  ['another folder', 'MemoPanel', 'https://app.example/assets/old/MemoPanel-x9.js', false],
  ['a folder above', 'MemoPanel', 'https://app.example/MemoPanel-x9.js', false],
  ['a name that is none', 'Memo-Panel', 'https://app.example/assets/Memo-Panel-x9.js', false],
])('asks for %s anew after a failure: %j', async (_case, name, address, isFetchedAnew) => {
  vi.useFakeTimers({ now: 1000 })
  const importFile = vi.fn().mockRejectedValueOnce(failedToFetch(address)).mockResolvedValue(Screen)
  const loader = vi.fn().mockRejectedValueOnce(failedToFetch(address)).mockResolvedValue(Screen)
  const load = createScreenLoader(HOME, importFile)
  await expect(load(loader, name)).rejects.toThrow('Failed to fetch')
  if (isFetchedAnew) {
    await expect(load(loader, name)).rejects.toThrow('Failed to fetch')
    vi.setSystemTime(2000)
  }
  expect(await load(loader, name)).toBe(Screen)
  expect(importFile.mock.calls.flat()).toEqual(
    isFetchedAnew ? [`${address}?modal_retry=1000`, `${address}?modal_retry=2000`] : [],
  )
})
