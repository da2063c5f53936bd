import { nextTick, ref, type Ref } from 'vue'
import { useEventListener } from '@vueuse/core'
import { useNarrowScreen } from '../useNarrowScreen'

/** Closes the menus of every list on screen and waits until they are gone. */
export async function closeTableMenus() {
  window.dispatchEvent(new Event('close-base-table-dropdown'))
  await nextTick()
}

/** The menus of a list, of which one can be open at a time, and whether the layout is narrow. */
export function useTableMenus() {
  const showFilterMenu = ref(false)
  const showSortMenu = ref(false)
  const showDropdownMenu = ref(false)
  const menus = [showFilterMenu, showSortMenu, showDropdownMenu]
  const isMobile = useNarrowScreen()

  useEventListener(window, 'close-base-table-dropdown', closeMenus)
  useEventListener(window, 'close-all-dropdowns', closeTableMenus)

  return {
    showFilterMenu,
    showSortMenu,
    showDropdownMenu,
    isMobile,
    toggleFilterMenu: () => toggle(showFilterMenu),
    toggleSortMenu: () => toggle(showSortMenu),
    toggleDropdownMenu: () => toggle(showDropdownMenu),
    closeFilterMenu: () => (showFilterMenu.value = false),
    closeSortMenu: () => (showSortMenu.value = false),
  }

  function toggle(menu: Ref<boolean>) {
    const open = !menu.value
    closeMenus()
    menu.value = open
  }

  function closeMenus() {
    for (const menu of menus) menu.value = false
  }
}
