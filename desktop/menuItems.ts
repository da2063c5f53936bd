/*
 * Builds menu templates as plain data and opens nothing itself. The context menu is put together
 * from groups that depend on the clicked element, and its actions are passed in by the caller. The
 * editing group serves both menus: with the page's flags in the context menu and without them in
 * the macOS menu.
 */
import type { ContextMenuParams, MenuItemConstructorOptions } from 'electron'
import { isAllowedExternalUrl } from './addresses'

/** The element that was right-clicked, and whether the window can go back and forward. */
export interface MenuSpot extends Pick<
  ContextMenuParams,
  'isEditable' | 'editFlags' | 'selectionText' | 'linkURL'
> {
  canGoBack: boolean
  canGoForward: boolean
}

export interface MenuActions {
  openLink(url: string): void
  copyLink(url: string): void
  goBack(): void
  goForward(): void
  reload(): void
  print(): void
}

export function contextMenuItems(
  spot: MenuSpot,
  quickNavigation: MenuItemConstructorOptions,
  actions: MenuActions,
): MenuItemConstructorOptions[] {
  const menu: MenuItemConstructorOptions[] = []
  // In a field the editing entries come first and quick navigation follows further down. Elsewhere
  // quick navigation leads.
  if (spot.isEditable) menu.push(...editingItems(spot.editFlags))
  else menu.push(quickNavigation)

  // Fields already have a copy entry among the editing ones. A selection of nothing but white
  // space counts as none.
  if (!spot.isEditable && spot.selectionText.trim()) {
    pushSeparator(menu)
    menu.push({ label: '복사', role: 'copy' })
  }
  if (isAllowedExternalUrl(spot.linkURL)) {
    pushSeparator(menu)
    menu.push(
      { label: '외부에서 열기', click: () => actions.openLink(spot.linkURL) },
      { label: '링크 주소 복사', click: () => actions.copyLink(spot.linkURL) },
    )
  }
  if (spot.isEditable) {
    pushSeparator(menu)
    menu.push(quickNavigation)
  }
  pushSeparator(menu)
  // The actions are handed over without their object, so they must not rely on `this`.
  menu.push(
    { label: '뒤로', enabled: spot.canGoBack, click: actions.goBack },
    { label: '앞으로', enabled: spot.canGoForward, click: actions.goForward },
    { label: '새로고침', click: actions.reload },
    { type: 'separator' },
    // Only shows the key: `registerKeyboardShortcuts` handles it.
    { label: '인쇄', accelerator: 'CmdOrCtrl+P', registerAccelerator: false, click: actions.print },
  )
  return menu
}

/** Only for macOS, which takes the keys for copying, pasting and quitting from the application's menu. */
export const macMenuItems = (): MenuItemConstructorOptions[] => [
  { label: '오르베나', submenu: [{ label: '오르베나 종료', role: 'quit' }] },
  { label: '편집', submenu: editingItems() },
]

/**
 * Without flags `enabled` is undefined, and Electron then leaves the entry enabled.
 */
const editingItems = (can: Partial<MenuSpot['editFlags']> = {}): MenuItemConstructorOptions[] => [
  { label: '실행 취소', role: 'undo', enabled: can.canUndo },
  { label: '다시 실행', role: 'redo', enabled: can.canRedo },
  { type: 'separator' },
  { label: '잘라내기', role: 'cut', enabled: can.canCut },
  { label: '복사', role: 'copy', enabled: can.canCopy },
  { label: '붙여넣기', role: 'paste', enabled: can.canPaste },
  { label: '삭제', role: 'delete', enabled: can.canDelete },
  { type: 'separator' },
  { label: '전체 선택', role: 'selectAll' },
]

/** Adds a separator, unless the menu is empty or already ends with one. */
export function pushSeparator(menu: MenuItemConstructorOptions[]) {
  // Groups that may be absent can each ask for a separator: after one entry the first call adds it
  // and a second call adds nothing.
  if (menu.length && menu.at(-1)!.type !== 'separator') menu.push({ type: 'separator' })
}
