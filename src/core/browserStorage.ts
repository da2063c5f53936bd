/**
 * Storage in memory for browsers that refuse theirs; lost when the page closes. Import this file before all
 * others.
 */
function createMemory(): Storage {
  const kept = new Map<string, string>()
  return new Proxy({} as Storage, {
    get(_target, name: string) {
      if (name === 'length') return kept.size
      if (name === 'getItem') return (key: string) => kept.get(key) ?? null
      if (name === 'setItem') return (key: string, value: string) => void kept.set(key, String(value))
      if (name === 'removeItem') return (key: string) => void kept.delete(key)
      if (name === 'clear') return () => kept.clear()
      if (name === 'key') return (at: number) => [...kept.keys()][at] ?? null
      return kept.get(name)
    },
    ownKeys: () => [...kept.keys()],
    getOwnPropertyDescriptor: () => ({ enumerable: true, configurable: true }),
  })
}
for (const name of ['localStorage', 'sessionStorage'] as const)
  try {
    void window[name].length
  } catch {
    Object.defineProperty(window, name, { value: createMemory() })
  }
export {}
