import './gallery.css'
import { createApp } from 'vue'
import { createPinia } from 'pinia'
import { createMemoryHistory, createRouter } from 'vue-router'
import ui from '@nuxt/ui/vue-plugin'
import lucide from '@iconify-json/lucide/icons.json'
import { addIcons } from '@/core/icons'
import { notificationPlugin } from '@/core/overlay/notifications'
import { routesWithoutPages } from '../tests/routesWithoutPages'
import Gallery from './Gallery.vue'

addIcons(lucide.icons)
// Older names of the same icons.
const icons: Record<string, { body: string }> = lucide.icons
addIcons(
  Object.fromEntries(Object.entries(lucide.aliases).map(([name, { parent }]) => [name, icons[parent]!])),
)
const router = createRouter({ history: createMemoryHistory(), routes: routesWithoutPages() })
// Set the route before mounting: some blocks hold unsaved input and would ask before a route change.
await router.push('/center/A1')
createApp(Gallery).use(createPinia()).use(router).use(ui).use(notificationPlugin).mount('#app')
