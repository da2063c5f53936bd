/** Window events, with their details, for changes that several areas of the client follow. */
interface AppEvents {
  'staff-access-updated': { code?: string }
  'member-navigation-changed': { code?: string } | undefined
  /** The number of unread notifications may have changed. With a `reason` there may be new ones: an open inbox loads again. */
  'notification-inbox-changed': { reason: 'push' | 'bell' } | undefined
  /**
   * A centre's extension was switched on or off. The optional values are left out if the sender doesn't
   * know them.
   */
  'tools-usage-changed': {
    code: string
    toolId: string
    enabled: boolean
    is_admin?: boolean
    active_attempts?: number
  }
  'tool-favorites-changed': { key: string }
  'theme-changed': { theme: 'dark' | 'light' }
  active_role_updated: undefined
  'app-resumed': undefined
  'close-all-dropdowns': undefined
  'close-base-table-dropdown': undefined
  /** The getting-started guide of a centre is to be shown again. */
  'orvena:getting-started-changed': { code: string }
  'orvena:open-help': undefined
  'orvena:session-ended': undefined
  /** Id of the account that is about to be stored; `undefined` when it is removed. */
  'orvena:user-context': number | undefined
}
type TypedEvents = { [Name in keyof AppEvents]: CustomEvent<AppEvents[Name]> }

declare global {
  interface WindowEventMap extends TypedEvents {}
}

export function sendEvent<Name extends keyof AppEvents>(
  name: Name,
  ...[detail]: undefined extends AppEvents[Name] ? [AppEvents[Name]?] : [AppEvents[Name]]
) {
  window.dispatchEvent(new CustomEvent(name, { detail }))
}
