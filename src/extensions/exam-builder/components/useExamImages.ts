import { onScopeDispose, shallowReactive, watch } from 'vue'
import { examBuilderApi as api } from '../api'

/**
 * Pictures of questions are private files of the centre: each is fetched once and shown under an address of its own, which is
 * given back when the picture leaves the list.
 */
export function useExamImages(code: () => string, ids: () => string[]) {
  const addresses = shallowReactive(new Map<string, string>())
  const failed = shallowReactive(new Set<string>())
  const reads = new Map<string, AbortController>()
  watch([code, () => ids().join()], ([center], [before]) => follow(center !== before), {
    immediate: true,
    flush: 'sync',
  })
  onScopeDispose(() => forget(known()))

  return {
    addressOf: (id: string) => addresses.get(id),
    hasFailed: (id: string) => failed.has(id),
    retry: load,
  }

  function known() {
    return [...addresses.keys(), ...failed, ...reads.keys()]
  }

  function follow(isOtherCenter: boolean) {
    const wanted = ids()
    forget(known().filter((id) => isOtherCenter || !wanted.includes(id)))
    const here = known()
    for (const id of wanted) if (!here.includes(id)) void load(id)
  }

  async function load(id: string) {
    failed.delete(id)
    const read = new AbortController()
    reads.set(id, read)
    try {
      const file = await api.asset(code(), id, read.signal)
      if (!read.signal.aborted) addresses.set(id, URL.createObjectURL(file))
    } catch {
      if (!read.signal.aborted) failed.add(id)
    }
    if (reads.get(id) === read) reads.delete(id)
  }

  function forget(gone: string[]) {
    for (const id of gone) {
      reads.get(id)?.abort()
      reads.delete(id)
      failed.delete(id)
      const address = addresses.get(id)
      if (address) URL.revokeObjectURL(address)
      addresses.delete(id)
    }
  }
}
