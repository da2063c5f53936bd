declare module 'virtual:nuxt-ui-icons' {
  /** Calls `add` for every icon that the client's source files name. */
  export function init(add: (name: string, icon: { body: string }) => void): void
}
