import { getCurrentInstance } from 'vue'

/** During development: a page that waits for a key which its address doesn't bring would stay blank without a word. */
export function tellMissingKey() {
  const { type, props = {} } = getCurrentInstance() ?? {}
  const declared = (type as { props?: Record<string, { required?: boolean }> })?.props ?? {}
  const missing = Object.keys(declared).filter(
    (name) => declared[name]?.required && props[name] === undefined,
  )
  if (missing.length)
    console.error(
      `useLoad has no key: nothing hands over "${missing}". A page gets it by its name in the route.`,
    )
}
