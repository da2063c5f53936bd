import type { Component } from 'vue'

type Page = { default: Component }

/** Every file that can be the page of an address. */
export const pageFiles = {
  ...import.meta.glob<Page>([
    '/src/pages/**/*.vue',
    '!/src/pages/user/*.vue',
    '/src/extensions/*/*.vue',
    '!/src/extensions/shared/*.vue',
    '!/src/extensions/documents/PublicForm.vue',
    '/src/utilities/Utilit{iesApp,iesList,yNotFound}.vue',
    '/src/utilities/*/*App.vue',
    '/shop/pages/*.vue',
  ]),
  ...import.meta.glob<Page>('/src/extensions/shared/ToolAccessGate.vue'),
}
