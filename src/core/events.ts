/** Changes that several areas of the client follow, told by window events; each with its detail. */
interface AppEvents {
  'staff-access-updated': { code?: string }
  'member-navigation-changed': { code?: string } | undefined
  /** With a reason there may be something new in it. */
  'notification-inbox-changed': { reason: 'push' | 'bell' } | undefined
  /** A centre's extension was switched on or off; what is known of it by now. */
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
  /** The guided start of a centre is to be shown again. */
  'orvena:getting-started-changed': { code: string }
  'orvena:open-help': undefined
  'orvena:session-ended': undefined
  /** The id of the account that is about to be kept; nothing when it goes. */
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
