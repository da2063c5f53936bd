import { onScopeDispose, shallowReactive, watch } from 'vue'

export type ReadFile = (id: string, signal: AbortSignal) => Promise<Blob>

/**
 * Pictures and files that no public address leads to: each is read once and shown under an address of its own, which is given
 * back when the file leaves the list. `scope` names what they belong to: nothing of another one stays.
 */
export function usePrivateFiles(options: {
  scope: () => unknown
  ids: () => string[]
  read: ReadFile
  /** For a failure that says more than that the file didn't come. */
  failed?: (id: string, cause: unknown) => unknown
}) {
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
    /** Nothing until the file is there. */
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
    } catch (cause) {
      if (!call.signal.aborted) {
        failed.add(id)
        options.failed?.(id, cause)
      }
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

/** Keeps what was read for as long as somebody holds this function: whoever comes back to a file, perhaps in a tunnel, sees it. */
export function readingOnce(read: ReadFile): ReadFile {
  const files = new Map<string, Blob>()
  return async (id, signal) => {
    const file = files.get(id) ?? (await read(id, signal))
    files.set(id, file)
    return file
  }
}
