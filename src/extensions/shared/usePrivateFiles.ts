import { onScopeDispose, shallowReactive, watch } from 'vue'

export type ReadFile = (id: string, signal: AbortSignal) => Promise<Blob>

/**
 * Loads private files, which have no public address, once each and creates an object URL for them. It is
 * revoked when the file leaves the list. `scope` identifies the record that the files belong to: a change
 * drops all of them.
 */
export function usePrivateFiles(options: { scope: () => unknown; ids: () => string[]; read: ReadFile }) {
  const { scope, ids } = options
  const addresses = shallowReactive(new Map<string, string>())
  const failed = shallowReactive(new Set<string>())
  const reads = new Map<string, AbortController>()
  watch([scope, () => ids().join()], ([now], [before]) => follow(now !== before), {
    immediate: true,
    flush: 'sync',
  })
  onScopeDispose(() => forget(known()))

  return {
    /** Returns `undefined` until the file has been loaded. */
    addressOf: (id: string) => addresses.get(id),
    hasFailed: (id: string) => failed.has(id),
    retry: load,
  }

  function known() {
    return [...addresses.keys(), ...failed, ...reads.keys()]
  }

  function follow(isOtherScope: boolean) {
    const wanted = ids()
    forget(known().filter((id) => isOtherScope || !wanted.includes(id)))
    const here = known()
    for (const id of wanted) if (!here.includes(id)) void load(id)
  }

  async function load(id: string) {
    if (reads.has(id)) return
    failed.delete(id)
    const call = new AbortController()
    reads.set(id, call)
    try {
      const file = await options.read(id, call.signal)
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

/**
 * Caches loaded files as long as the returned function is in use, so that a file can be shown again without a
 * connection.
 */
export function withFileCache(read: ReadFile): ReadFile {
  const files = new Map<string, Blob>()
  return async (id, signal) => {
    const file = files.get(id) ?? (await read(id, signal))
    files.set(id, file)
    return file
  }
}
