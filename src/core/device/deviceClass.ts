interface DeviceClass {
  isMobile: boolean
  isTablet: boolean
}

const PHONE_WIDTH = 768
const TABLET_WIDTH = 1024
const COMPACT_WIDTH_IN_REM = 60

/** Returns the kind of device. Narrow windows count as phones, and so do touch screens whose shorter side is narrow. */
export function getDeviceClass(view: Window = window): DeviceClass {
  const width = view.innerWidth || TABLET_WIDTH
  const shortSide = Math.min(view.screen?.width ?? 0, view.screen?.height ?? 0)
  const isTouch = view.matchMedia?.('(pointer: coarse)').matches ?? false
  const isMobile = width < PHONE_WIDTH || (isTouch && shortSide > 0 && shortSide < PHONE_WIDTH)
  return { isMobile, isTablet: !isMobile && width <= TABLET_WIDTH }
}

/** Whether there is no room for a docked side menu. Larger text needs a wider window. */
export function isCompactLayout(view: Window = window): boolean {
  const size = Number.parseFloat(view.getComputedStyle(view.document.documentElement).fontSize)
  const rootFont = size > 0 ? size : 16
  return getDeviceClass(view).isMobile || (view.innerWidth || TABLET_WIDTH) < COMPACT_WIDTH_IN_REM * rootFont
}
