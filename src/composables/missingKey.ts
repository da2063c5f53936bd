import { getCurrentInstance } from 'vue'

/** Logs an error during development if a page requires a prop that its route doesn't set: the page would stay blank. */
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
