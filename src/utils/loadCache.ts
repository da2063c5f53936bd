/**
 * A cache for recently loaded values. Calls with the same key share the running load; a failure isn't stored; the oldest entry is
 * removed first.
 */
export function createLoadCache<Value>({
  lifetime,
  limit,
  now = Date.now,
}: {
  lifetime: number
  limit: number
  now?: () => number
}) {
  const stored = new Map<string, { value: Value; at: number }>()
  const running = new Map<string, { value: Promise<Value>; isRenewal: boolean }>()
  return { get, peek, renew, set, clear }

  async function get(key: string, load: () => Promise<Value>): Promise<Value> {
    const known = fresh(key)
    return known ? known.value : (running.get(key)?.value ?? start(key, load, false))
  }

  /** Returns the stored value if it is still fresh, without a request. */
  function peek(key: string) {
    return fresh(key)?.value
  }

  /**
   * Loads the value again. The stored one stays if that fails. Doesn't wait for an ordinary load that is running, whose response
   * may be older.
   */
  async function renew(key: string, load: () => Promise<Value>): Promise<Value> {
    const known = running.get(key)
    return known?.isRenewal ? known.value : start(key, load, true)
  }

  function set(key: string, value: Value) {
    stored.delete(key)
    stored.set(key, { value, at: now() })
    if (stored.size > limit) stored.delete(stored.keys().next().value!)
  }

  /** Removes one value, or all without a key. Responses of running loads are then ignored. */
  function clear(key?: string) {
    for (const map of [stored, running])
      if (key === undefined) map.clear()
      else map.delete(key)
  }

  function fresh(key: string) {
    const known = stored.get(key)
    return known && now() - known.at < lifetime ? known : undefined
  }

  async function start(key: string, load: () => Promise<Value>, isRenewal: boolean) {
    const own = { value: load(), isRenewal }
    running.set(key, own)
    const isLatest = () => running.get(key) === own
    try {
      const value = await own.value
      if (isLatest()) set(key, value)
      return value
    } finally {
      if (isLatest()) running.delete(key)
    }
  }
}
