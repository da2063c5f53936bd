import { useNotifications } from '@/core/overlay/notifications'

/** Notices of one screen that replace each other: a new one dismisses the last, which is outdated by then. */
export function useLatestNotice() {
  const notify = useNotifications()
  let last: string | number | undefined

  return { info: inPlace('info'), success: inPlace('success'), error: inPlace('error') }

  function inPlace(kind: 'info' | 'success' | 'error') {
    return (text: string) => {
      if (last !== undefined) notify.dismiss(last)
      last = notify[kind](text)
    }
  }
}
