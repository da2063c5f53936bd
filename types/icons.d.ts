declare module 'virtual:nuxt-ui-icons' {
  /** Hands over every icon that the client's files name. */
  export function init(add: (name: string, icon: { body: string }) => void): void
}
