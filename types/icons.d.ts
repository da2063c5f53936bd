declare module 'virtual:nuxt-ui-icons' {
  import type { addIcon } from '@iconify/vue'
  /** Hands over every icon that the client's files name. */
  export function init(add: typeof addIcon): void
}
