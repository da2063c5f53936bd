/*
 * Checks when a failed import is repeated under a new address and when the loader is simply called
 * again. Each case gives the loader another source text, from which the importer reads the file
 * name.
 */
import { expect, it, vi } from 'vitest'
import { createImporter } from './bundleFiles'

const HOME = 'https://app.example/assets/bundleFiles-a1.js'
const FILE = 'https://app.example/assets/MemoPanel-x_9-Z.js'

it.each([
  ['a file of its own', 'import(`./MemoPanel-x_9-Z.js`)', [`${FILE}?retry=1000`, `${FILE}?retry=2000`]],
  ['a file that holds several modules', 'import(`./MemoPanel-x9.js`).then(e=>e.t)', []],
  ['a file outside the bundle', 'import("https://cdn.example/MemoPanel-x9.js")', []],
])(
  'requests a file under a new address after a failure, if the loader names it: %s',
  async (_case, code, asked) => {
    vi.useFakeTimers({ now: 1000 })
    const failure = new TypeError('Importing a module script failed.')
    const importFile = vi.fn().mockRejectedValueOnce(failure).mockResolvedValue('module')
    const loader = vi.fn().mockRejectedValueOnce(failure).mockResolvedValue('module')
    // The importer sees only this text, never a real import.
    loader.toString = () => `()=>p(()=>${code},__deps([3,0]))`
    const importFrom = createImporter(HOME, importFile)
    await expect(importFrom(loader)).rejects.toBe(failure)
    // With a readable file name, the second attempt goes to `importFile` and fails too; the third
    // carries the later time. Otherwise the second attempt calls the loader again, which now
    // succeeds.
    if (asked.length) {
      await expect(importFrom(loader)).rejects.toBe(failure)
      vi.setSystemTime(2000)
    }
    expect(await importFrom(loader)).toBe('module')
    expect(importFile.mock.calls.flat()).toEqual(asked)
  },
)
