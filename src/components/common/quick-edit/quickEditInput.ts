import { shallowRef, type Component } from 'vue'
import { loadScreenComponent } from '@/core/navigation/screenLoader'

/** The input of a cell, one for all: it brings calendars and choice lists, and comes when quick edit begins. */
export const quickEditInput = shallowRef<Component>()

const load = () => import('./QuickEditInput.vue')
export async function fetchQuickEditInput() {
  quickEditInput.value = await loadScreenComponent(load, 'QuickEditInput')
}
