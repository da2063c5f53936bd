import type { MenuItemConstructorOptions } from 'electron'
import type { Page } from './page'
import type { MenuEntry } from './menuScript'
import type { Window } from './window'

/** The items of the last opened menu. The page refers to them by their index. */
let shown: MenuItemConstructorOptions[] = []

export const Menu = {
  setApplicationMenu() {},
  buildFromTemplate: (template: MenuItemConstructorOptions[]) => ({
    popup({ window: { webContents: page } }: { window: Window }) {
      shown = []
      page.tellBridge({ menu: describe(template), at: page.pointer })
    },
  }),
}

export function chooseMenuItem(page: Page, id: number) {
  const item = shown[id]
  if (item?.role) page.edit(item.role)
  else (item?.click as (() => void) | undefined)?.()
}

const describe = (items: MenuItemConstructorOptions[]): MenuEntry[] =>
  items.map((item) => {
    if (item.type === 'separator') return {}
    if (Array.isArray(item.submenu)) return { label: item.label, entries: describe(item.submenu) }
    return {
      label: item.label,
      isEnabled: item.enabled ?? true,
      shortcut: item.accelerator?.toString().replace('CmdOrCtrl', 'Ctrl'),
      id: shown.push(item) - 1,
    }
  })
