/**
 * Short-lived answers by key. Callers of one key share the running load; a failure is not kept; the key that was stored longest
 * ago goes first.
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

  /** What is still fresh, without a request. */
  function peek(key: string) {
    return fresh(key)?.value
  }

  /** Reads anew whatever is known, which stays where that fails. An ordinary load under way may bring an older answer. */
  async function renew(key: string, load: () => Promise<Value>): Promise<Value> {
    const known = running.get(key)
    return known?.isRenewal ? known.value : start(key, load, true)
  }

  function set(key: string, value: Value) {
    stored.delete(key)
    stored.set(key, { value, at: now() })
    if (stored.size > limit) stored.delete(stored.keys().next().value!)
  }

  /** Also drops what is still on its way. */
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
