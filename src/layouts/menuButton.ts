/** Gives the focus to the button that opens the menu: the header's on wide screens, the bottom bar's on phones. */
export function focusMenuButton() {
  const buttons = document.querySelectorAll<HTMLElement>(
    'button[aria-label="사이드바"], button[aria-controls="mobile-all-menu"]',
  )
  const usable = [...buttons].find((button) => isVisible(button) && !button.closest('[inert]'))
  usable?.focus({ preventScroll: true })
}

export const isVisible = (element: Element) => element.isConnected && element.getClientRects().length > 0
