interface Entry<Value> {
  value: Promise<Value>
  /** When the answer arrived; absent while it is on its way. */
  loadedAt?: number
}

/** Short-lived answers by key. Callers of one key share the running load; a failure is not kept; the oldest key goes first. */
export function createLoadCache<Value>({
  lifetime,
  limit,
  now = Date.now,
}: {
  lifetime: number
  limit: number
  now?: () => number
}) {
  const entries = new Map<string, Entry<Value>>()
  const isUsable = ({ loadedAt }: Entry<Value>) => loadedAt === undefined || now() - loadedAt < lifetime

  return { get, clear }

  function get(key: string, load: () => Promise<Value>): Promise<Value> {
    const known = entries.get(key)
    if (known && isUsable(known)) return known.value
    const entry: Entry<Value> = { value: load() }
    entries.delete(key)
    entries.set(key, entry)
    if (entries.size > limit) entries.delete(entries.keys().next().value!)
    entry.value.then(
      () => (entry.loadedAt = now()),
      () => entries.get(key) === entry && entries.delete(key),
    )
    return entry.value
  }

  function clear(key?: string) {
    if (key === undefined) entries.clear()
    else entries.delete(key)
  }
}
