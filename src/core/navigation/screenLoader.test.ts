import { expect, it, vi } from 'vitest'
import { createScreenLoader } from './screenLoader'

const HOME = 'https://app.example/assets/screenLoader-a1.js'
const Screen = { name: 'Screen' }
/** A loader as it stands in the bundle. */
const importOf = (file: string, pick = '') => ({
  toString: () => `()=>p(()=>import(\`${file}\`)${pick},__deps([3,0]))`,
})

it('fetches a screen once for everybody and keeps it', async () => {
  const load = createScreenLoader(HOME, vi.fn())
  const loader = vi.fn(async () => ({ default: Screen }))
  expect(await Promise.all([load(loader, 'Screen'), load(loader, 'Screen')])).toEqual([Screen, Screen])
  expect(await load(loader, 'Screen')).toBe(Screen)
  expect(loader).toHaveBeenCalledOnce()
})

it.each([
  ['a file of its own', './MemoPanel-x_9-Z.js', '', 'https://app.example/assets/MemoPanel-x_9-Z.js'],
  ['a file that holds several screens', './MemoPanel-x9.js', '.then(e=>e.t)', undefined],
  ['another screen', './StaffPanel-x9.js', '', undefined],
  ['a file outside the bundle', 'https://cdn.example/MemoPanel-x9.js', '', undefined],
])(
  'after a failure, whatever the browser says, asks anew only for its own file: %s',
  async (_case, file, pick, address) => {
    vi.useFakeTimers({ now: 1000 })
    const failure = new TypeError('Importing a module script failed.')
    const importFile = vi.fn().mockRejectedValueOnce(failure).mockResolvedValue(Screen)
    const loader = Object.assign(
      vi.fn().mockRejectedValueOnce(failure).mockResolvedValue(Screen),
      importOf(file, pick),
    )
    const load = createScreenLoader(HOME, importFile)
    await expect(load(loader, 'MemoPanel')).rejects.toBe(failure)
    if (address) {
      await expect(load(loader, 'MemoPanel')).rejects.toBe(failure)
      vi.setSystemTime(2000)
    }
    expect(await load(loader, 'MemoPanel')).toBe(Screen)
    expect(importFile.mock.calls.flat()).toEqual(
      address ? [`${address}?modal_retry=1000`, `${address}?modal_retry=2000`] : [],
    )
  },
)
