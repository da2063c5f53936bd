/*
 * Sends reservation writes to the local test server and records the `member-navigation-changed`
 * events that reach `window`. The first cancellation raises one event with the centre code; the
 * refused write and the read add none, so the count stays at one.
 */
import { expect, it, vi } from 'vitest'
import { useLocalServer } from '../../tests/localServer'
import { lessonReservationsApi } from './lessonReservations'

const server = useLocalServer()

it('tells the members’ menu of each successful write, and of nothing else', async () => {
  await server.signIn()
  const heard = vi.fn()
  const listen = ({ detail }: WindowEventMap['member-navigation-changed']) => heard(detail)
  window.addEventListener('member-navigation-changed', listen)
  const cancellation = { action: 'cancel', revision: 1, reason: '휴가', operation_id: 'one' } as const
  await lessonReservationsApi.cancelSlot('A1', 12, 11, cancellation)
  expect(heard.mock.calls).toEqual([[{ code: 'A1' }]])
  // A new `operation_id` makes this a separate operation instead of a repeat, so the outdated
  // revision is refused with 409.
  const stale = { ...cancellation, operation_id: 'two' }
  await expect(lessonReservationsApi.cancelSlot('A1', 12, 11, stale)).rejects.toMatchObject({
    response: { status: 409 },
  })
  await lessonReservationsApi.list('A1', 12, server.world.today)
  expect(heard).toHaveBeenCalledOnce()
  window.removeEventListener('member-navigation-changed', listen)
})
