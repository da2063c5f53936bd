import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, getActivePinia } from 'pinia'
import { afterAll, beforeEach, onTestFinished } from 'vitest'
import { h } from 'vue'
import { createMemoryHistory, createRouter, RouterView, type RouteRecordRaw } from 'vue-router'
import ui from '@nuxt/ui/vue-plugin'
import AppQuestions from '@/components/common/AppQuestions.vue'
import UApp from '@nuxt/ui/components/App.vue'
import { ko } from '@nuxt/ui/locale'
import { withKeys } from '@/router/keys'
import { centerShopRoutes, shopRoutes } from '@/router/shop'
import { forgetPublicData } from '../shop/publicData'
import type { ShopCartLine } from '../shop/records'
import { saveCartLines, startShop, stopShop } from '../shop/store'

/** Resets the shop before each test: it keeps cart, buyer and loaded data as long as the window is open. */
export function useShop() {
  beforeEach(() => {
    forgetPublicData()
    startShop()
  })
  afterAll(stopShop)
}

let leaveLast = () => {}
/** Opens a shop page by its address, public or inside a centre. Closes the previous one. */
export async function openShop(address: string, { isPaused = false } = {}) {
  leaveLast()
  const elsewhere: RouteRecordRaw = { path: '/elsewhere', component: { template: '<p>다른 곳</p>' } }
  const center = { path: '/center/:code', children: [centerShopRoutes(isPaused)] }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: withKeys([shopRoutes(isPaused), center, elsewhere]),
  })
  await router.push(address)
  const App = () => h(UApp, { locale: ko }, { default: () => [h(RouterView), h(AppQuestions)] })
  const plugins = [router, ui, getActivePinia() ?? createPinia()]
  const page = mount(App, { attachTo: document.body, global: { plugins } })
  leaveLast = () => {
    page.unmount()
    leaveLast = () => {}
  }
  onTestFinished(() => leaveLast())
  await flushPromises()
  return router
}

/** Fills the cart with sample belts. Each argument changes one line of the cart. */
export function fillCart(...lines: Partial<ShopCartLine>[]) {
  const belt = { product_id: 'p2', product_option_id: '', name: '흰 띠 1', option_name: '', image: '' }
  const price = { price: 5_000, unit_price: 5_000, quantity: 1 }
  saveCartLines((lines.length ? lines : [{}]).map((line) => ({ ...belt, ...price, ...line })))
}
