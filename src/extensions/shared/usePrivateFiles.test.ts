import { flushPromises } from '@vue/test-utils'
import { effectScope, ref } from 'vue'
import { expect, it, onTestFinished } from 'vitest'
import { withFileCache, usePrivateFiles } from './usePrivateFiles'

it('loads each private file once and releases its object URL', async () => {
  const reads: string[] = []
  const center = ref('A1')
  const ids = ref(['a', 'b'])
  const before = [URL.createObjectURL, URL.revokeObjectURL] as const
  onTestFinished(() => void ([URL.createObjectURL, URL.revokeObjectURL] = before))
  const addresses = new Set<string>()
  URL.createObjectURL = (blob) => {
    const address = `blob:${(blob as File).name}`
    addresses.add(address)
    return address
  }
  URL.revokeObjectURL = (address) => void addresses.delete(address)
  const read = withFileCache(async (id) => {
    reads.push(id)
    if (id === 'b' && reads.length < 3) throw new Error('gone')
    return new File([id], id)
  })
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const files = scope.run(() => usePrivateFiles({ scope: () => center.value, ids: () => ids.value, read }))!
  await flushPromises()
  expect([files.addressOf('a'), files.hasFailed('b')]).toEqual(['blob:a', true])
  void files.retry('b')
  await flushPromises()
  expect([...addresses]).toEqual(['blob:a', 'blob:b'])
  ids.value = ['b']
  expect([...addresses]).toEqual(['blob:b'])
  ids.value = ['a', 'b']
  await flushPromises()
  expect(reads).toEqual(['a', 'b', 'b'])
  scope.stop()
  expect(addresses.size).toBe(0)
})
