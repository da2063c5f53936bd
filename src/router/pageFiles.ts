import type { Component } from 'vue'

/** Every file that may stand at an address. */
export const pageFiles = import.meta.glob<{ default: Component }>([
  '/src/pages/**/*.vue',
  '!/src/pages/user/*.vue',
  '/src/extensions/*/*.vue',
  '!/src/extensions/shared/*.vue',
  '/src/utilities/Utilit{iesApp,iesList,yNotFound}.vue',
  '/src/utilities/*/*App.vue',
  '/shop/pages/*.vue',
])
