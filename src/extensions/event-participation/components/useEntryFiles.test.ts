import { flushPromises } from '@vue/test-utils'
import { effectScope, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { useEntryFiles } from './useEntryFiles'

/** Starts loading 300 entries, of which every hundredth has a picture. */
function ask(broken = new Set<number>()) {
  const open = ref(true)
  const asked: number[] = []
  const now = { atOnce: 0, most: 0 }
  const files = effectScope().run(() =>
    useEntryFiles({
      open,
      entries: Array.from({ length: 300 }, (_, at) => at),
      async read(id) {
        asked.push(id)
        // The count rises before the await and falls after it; without that pause the peak would
        // be 1.
        now.most = Math.max(now.most, ++now.atOnce)
        await Promise.resolve()
        now.atOnce--
        if (broken.has(id)) throw new Error('unreachable')
        return { attachments: id % 100 ? [] : [{ id, name: `사진 ${id}` }] }
      },
    }),
  )!
  return { open, asked, now, files }
}

it('loads hundreds of entries a few at a time, and after a failure only the missing ones', async () => {
  const broken = new Set([7, 200])
  const { asked, now, files } = ask(broken)
  await vi.waitFor(() => expect(files.error.value).not.toBe(''))
  expect([now.most, asked.length]).toEqual([4, 300])
  broken.clear()
  asked.length = 0
  await files.load()
  // The other 298 answers were kept from the first attempt.
  expect(asked).toEqual([7, 200])
  expect(files.files.value!.map(({ name }) => name)).toEqual(['사진 0', '사진 100', '사진 200'])
})

it('stops loading when the dialog is closed', async () => {
  const { open, asked } = ask()
  open.value = false
  await flushPromises()
  // The first four reads had already begun; later ids see the aborted signal and are never read.
  expect(asked).toHaveLength(4)
})
