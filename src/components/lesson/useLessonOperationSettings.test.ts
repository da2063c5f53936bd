/*
 * Runs the settings composable against a local server. Each test gets loaded settings from `open`,
 * edits the draft, and checks the payload, the error or the conflict state. Some tests also change
 * the server's row directly or hold back a response to imitate a colleague or a slow load.
 */
import { effectScope, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { lessons } from '../../../local-server/tables/lessons'
import { settled, useLocalServer } from '../../../tests/localServer'
import { readRefusal } from '@/core/refusal'
import { useLessonOperationSettings } from './useLessonOperationSettings'

const server = useLocalServer()
const rowOf = (id: number) => server.world.rows(lessons, 'A1').get(id)

/**
 * The effect scope gives the composable's watcher and `onScopeDispose` an owner outside a
 * component. `lesson` is returned so that a test can switch lessons.
 */
async function open(account = 'owner') {
  await server.signIn(account)
  const lesson = ref<number | undefined>(1)
  const settings = effectScope().run(() =>
    useLessonOperationSettings(
      () => 'A1',
      () => lesson.value,
    ),
  )!
  await settings.load()
  return { settings, lesson }
}

it('sends changed settings only', async () => {
  const { settings } = await open()
  expect([settings.draft.cancelHours, settings.buildPayload()]).toEqual([24, {}])
  // Switching on and off again leaves no change, as the draft is compared with the saved values.
  settings.draft.reservationEnabled = true
  settings.draft.reservationEnabled = false
  settings.draft.makeupEnabled = true
  expect(settings.buildPayload()).toEqual({ makeup: { enabled: true, previous: false } })
  settings.draft.cancelHours = '0'
  const { revision } = rowOf(1).operations.reservation
  expect(settings.buildPayload().reservation).toEqual({ enabled: false, cancel_hours: 0, revision })
})

// The empty string needs its own check, since `Number('')` is 0; 8761 is just above the limit.
it.each(['', 1.5, -1, 8761, '하루'])(
  'rejects %j hours, even while reservations are switched off',
  async (hours) => {
    const { settings } = await open()
    settings.draft.cancelHours = hours
    const refused = vi.fn()
    try {
      settings.buildPayload()
    } catch (error) {
      refused(await readRefusal(error, ''), (error as { response: object }).response)
    }
    const detail = '변경·취소 마감은 0~8760시간 사이의 정수로 입력해 주세요.'
    expect(refused).toHaveBeenCalledWith({ text: detail, fields: {} }, { status: 400, data: { detail } })
    expect(settings.error.value).toBe(detail)
  },
)

it("blocks saving after a colleague's change, and keeps the input when the latest settings load", async () => {
  const { settings } = await open()
  const { reservation } = rowOf(1).operations
  // Changes the stored row after loading, so the draft still rests on the old revision.
  Object.assign(reservation, { cancel_hours: 48, revision: 7 })
  settings.draft.reservationEnabled = true
  await settings.markConflict(Object.assign(new Error(), { response: { status: 409, data: {} } }))
  expect([settings.conflict.value, settings.draft.reservationEnabled]).toEqual([true, true])
  expect(settings.buildPayload).toThrow()
  await settings.load()
  expect([settings.conflict.value, settings.draft.reservationEnabled]).toEqual([false, true])
  // The user's edit survives, but the revision comes from the new load.
  expect(settings.buildPayload().reservation).toMatchObject({ enabled: true, revision: 7 })
})

it('ignores the response for a previous lesson', async () => {
  const { settings, lesson } = await open()
  const answer = server.hold('GET /lesson/{id}/operation-settings/')
  const loading = settings.load()
  // The watcher runs synchronously, so the held load is already outdated when its response
  // arrives.
  lesson.value = 2
  answer.release()
  await settled()
  expect([await loading, settings.state.value, settings.loading.value]).toEqual([null, null, false])
})
