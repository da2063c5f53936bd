/** Functions of the desktop shell that the client's pages can call, as `window.desktopBridge`. */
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
  /**
   * Sends the shell the data for its menu again. Values that the page hasn't set are read from browser
   * storage and the address.
   */
  syncQuickNavigation(): boolean
  /** Sets the data for the shell's menu. Missing values count as empty. */
  setQuickNavigationContext(context: QuickNavigationInput): boolean
  reload(): Promise<true>
  reloadIgnoringCache(): Promise<true>
}

/** Data from which the shell creates its menu of screens. `currentPath` defaults to the current address. */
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
  | {
      success: true
      /** Whether the preview was already open. It shows the new print now. */
      reused: boolean
    }
  | { success: false; failureReason: string }

declare global {
  interface Window {
    /** Present in the desktop shell only. */
    desktopBridge?: DesktopBridge
  }
}
