export interface MenuEntry {
  label?: string
  id?: number
  isEnabled?: boolean
  shortcut?: string
  entries?: MenuEntry[]
}

/**
 * Draws the shell's menu above the page, protected from the page's styles. Its source text is sent to the page, so it can use
 * nothing from outside this function.
 */
export function showMenu(entries: MenuEntry[], at: { x: number; y: number }, choose: (id: number) => void) {
  const frame = document.createElement('div')
  frame.popover = 'auto'
  frame.style.cssText = `all:initial;position:fixed;inset:auto;border:0;padding:0;overflow:visible;background:none`
  const root = frame.attachShadow({ mode: 'open' })
  const style = new CSSStyleSheet()
  style.replaceSync(`
    menu { position: fixed; margin: 0; padding: 4px; min-width: 190px; max-height: 100vh; box-sizing: border-box;
      border: 1px solid #c4c4cc; border-radius: 6px; background: #fff; color: #1c1c22; box-shadow: 0 4px 14px #0003 }
    menu menu { visibility: hidden }
    div:hover > menu, div:focus-within > menu { visibility: visible }
    button { all: unset; display: flex; justify-content: space-between; gap: 24px; box-sizing: border-box; width: 100%;
      padding: 5px 12px; border-radius: 4px; font: 14px/20px 'Pretendard Variable', sans-serif; cursor: default }
    button:hover:enabled, button:focus-visible, div:hover > button { background: #ececf3 }
    button:disabled { color: #9a9aa5 }
    hr { margin: 4px 8px; border: 0; border-top: 1px solid #dcdce3 }`)
  root.adoptedStyleSheets = [style]
  root.append(drawMenu(entries))
  document.documentElement.append(frame)
  frame.showPopover()
  place(root.querySelector('menu')!, at.x, at.y)
  frame.addEventListener('toggle', () => {
    if (!frame.matches(':popover-open')) frame.remove()
  })

  function drawMenu(list: MenuEntry[]) {
    const menu = document.createElement('menu')
    menu.role = 'menu'
    for (const entry of list)
      menu.append(entry.label === undefined ? document.createElement('hr') : draw(entry))
    return menu
  }
  function draw({ label, id, isEnabled, shortcut, entries: children }: MenuEntry) {
    const button = document.createElement('button')
    button.role = 'menuitem'
    for (const text of [label!, children ? '›' : (shortcut ?? '')])
      button.appendChild(document.createElement('span')).textContent = text
    // Keep the page's focus and selection: the editing commands apply to them.
    button.onmousedown = (event) => event.preventDefault()
    if (!children) {
      button.disabled = !isEnabled
      button.onclick = () => {
        frame.hidePopover()
        choose(id!)
      }
      return button
    }
    const group = document.createElement('div')
    const menu = drawMenu(children)
    group.append(button, menu)
    group.onpointerenter = () => {
      const { right, left, top: y } = group.getBoundingClientRect()
      place(menu, right + menu.offsetWidth > innerWidth ? left - menu.offsetWidth : right, y - 5)
    }
    return group
  }
  /** Places a menu at a point, moved so that it stays inside the window. */
  function place(menu: HTMLElement, x: number, y: number) {
    menu.style.left = `${Math.max(0, Math.min(x, innerWidth - menu.offsetWidth))}px`
    menu.style.top = `${Math.max(0, Math.min(y, innerHeight - menu.offsetHeight))}px`
  }
}
