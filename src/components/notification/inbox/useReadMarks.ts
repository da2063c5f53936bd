import { reactive } from 'vue'
import { markInboxItemRead, type InboxItem } from '@/api/inbox'
import { isCancelled, logFailure } from '@/core/errors'
import { sendEvent } from '@/core/events'
import { timestampOf } from '@/utils/dates'

type Id = InboxItem['id']

/** Marks notifications as read. They count as read only after the server has returned the time. */
export function useReadMarks(done: (id: Id, readAt: string) => void) {
  const marks = reactive(new Map<Id, 'pending' | 'failed'>())
  return { stateOf: (id: Id | undefined) => id !== undefined && marks.get(id), mark }

  async function mark({ id, read_at }: InboxItem) {
    if (!id || read_at || marks.get(id) === 'pending') return
    marks.set(id, 'pending')
    try {
      const readAt = (await markInboxItemRead(id))?.read_at
      if (!readAt || Number.isNaN(timestampOf(readAt))) return void marks.set(id, 'failed')
      marks.delete(id)
      done(id, readAt)
      sendEvent('notification-inbox-changed')
    } catch (cause) {
      marks.set(id, 'failed')
      if (!isCancelled(cause)) logFailure('inbox', cause)
    }
  }
}
