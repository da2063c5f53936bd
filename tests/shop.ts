import { afterAll, beforeEach } from 'vitest'
import { startShop, stopShop } from '../shop/store'

/** The shop keeps its cart and its buyer for as long as the window lives: every test begins anew. */
export function useShop() {
  beforeEach(startShop)
  afterAll(stopShop)
}
