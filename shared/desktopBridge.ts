/** What the desktop shell gives the pages of its window, as `window.desktopBridge`. */
export interface DesktopBridge {
  readonly isDesktop: true
  readonly isDesktopShell: true
  getPlatform(): string
  getAppInfo(): Promise<AppInfo>
  /** Rejects for every address that is not http, https, mailto or tel. */
  openExternal(url: string): Promise<true>
  /** Opens the print preview; the shell never prints directly. */
  print(): Promise<PrintPreviewResult>
  printPreview(): Promise<PrintPreviewResult>
  /** Sends the context given last, filled up from browser storage and the current address. */
  syncQuickNavigation(): boolean
  /** Replaces the whole context: what is not given counts as empty. */
  setQuickNavigationContext(context: QuickNavigationInput): boolean
  reload(): Promise<true>
  reloadIgnoringCache(): Promise<true>
}

/** What the shell's menu offers the user to jump to depends on these; `currentPath` defaults to the address shown. */
export type QuickNavigationInput = Partial<QuickNavigationContext>

export interface QuickNavigationContext {
  role: string
  centerCode: string
  currentPath: string
  memberTitle: string
  /** Screens of the role that this account may not open. */
  closedPaths: string[]
}

export interface AppInfo {
  name: string
  version: string
  platform: string
}

export type PrintPreviewResult =
  | { success: true; /** An open preview shows the new print, in front. */ reused: boolean }
  | { success: false; failureReason: string }

declare global {
  interface Window {
    /** Present in the desktop shell only. */
    desktopBridge?: DesktopBridge
  }
}
