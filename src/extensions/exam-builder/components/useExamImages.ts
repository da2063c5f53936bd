import { inject, onScopeDispose, provide, shallowReactive, watch, type InjectionKey } from 'vue'
import { examBuilderApi as api } from '../api'

const READ: InjectionKey<typeof api.asset> = Symbol('exam pictures')

/** Below this component each picture comes once: whoever turns back to a question, perhaps in a tunnel, still sees it. */
export function keepExamImages() {
  const files = new Map<string, Blob>()
  provide(READ, async (center, id, signal) => {
    const file = files.get(id) ?? (await api.asset(center, id, signal))
    files.set(id, file)
    return file
  })
}

/**
 * Pictures of questions are private files of the centre: each is fetched once and shown under an address of its own, which is
 * given back when the picture leaves the list.
 */
export function useExamImages(code: () => string, ids: () => string[]) {
  const read = inject(READ, api.asset)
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
    const call = new AbortController()
    reads.set(id, call)
    try {
      const file = await read(code(), id, call.signal)
      if (!call.signal.aborted) addresses.set(id, URL.createObjectURL(file))
    } catch {
      if (!call.signal.aborted) failed.add(id)
    }
    if (reads.get(id) === call) reads.delete(id)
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
