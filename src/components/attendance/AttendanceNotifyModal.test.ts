/*
 * Checks the dialog that sends attendance notices for a lesson: its summary of the results, its
 * behaviour after an unclear outcome, and a change of date while a response is pending.
 */
import { expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, press, says } from '../../../tests/page'
import AttendanceNotifyModal from './AttendanceNotifyModal.vue'

const server = useLocalServer()
const ROUTE = 'POST /lesson/{id}/attendance/notify'
const dialog = () => document.querySelector('[role=dialog]')

async function open(memberIds = ['1', '2', '3']) {
  await server.signIn('teacher')
  const onDone = vi.fn()
  const props = reactive({
    modelValue: true,
    lessonId: '2',
    date: '2026-03-04',
    memberIds,
    onDone,
    'onUpdate:modelValue': (isOpen: boolean) => (props.modelValue = isOpen),
  })
  await mountApp(AttendanceNotifyModal, props, '/center/A1/lesson/2/attendance/admin')
  await says(`${memberIds.length}명에게 출석 알림을 전송합니다.`)
  return { props, onDone }
}

// Three members but two results: one reached, one failed, and the remaining one counts as left out
// by the server. An empty message is replaced by a general failure text.
it("counts members that the server has left out, and names those it couldn't reach", async () => {
  const { onDone } = await open()
  const results = [
    { success: true, member: '가온' },
    { member: '나윤', message: '' },
  ]
  server.world.faults.push({ route: ROUTE, status: 200, body: { results } })
  await press('전송')
  await says('알림 요청 성공 1건 · 실패 1건')
  await says('1명은 알림 설정·연락처·출결 상태에 따라 요청 대상에서 제외되었습니다.')
  await says('나윤: 알림 요청 실패')
  await press('확인')
  await vi.waitFor(() => expect(onDone).toHaveBeenCalledOnce())
})

// In all three cases the notices may have gone out already, so the send button disappears to
// prevent duplicates.
it.each([{ lost: true }, { status: 500 }, { status: 200, body: { results: null } }])(
  'says where to look after %o, and sends nothing again',
  async (fault) => {
    await open()
    server.world.faults.push({ route: ROUTE, ...fault })
    await press('전송')
    await says('다시 보내기 전에 발송 내역을 확인해 주세요.')
    expect(buttons('전송')).toEqual([])
  },
)

it('ignores the response for another day', async () => {
  const { props } = await open()
  // Holds the response back so that the date can change first. Until then Escape must not close
  // the dialog.
  const { release, asked } = server.hold(ROUTE)
  await press('전송')
  await asked
  await says('알림 요청 결과를 확인하고 있습니다.')
  document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  expect(dialog()).not.toBeNull()
  props.date = '2026-03-05'
  await says('알림을 전송할까요?')
  // The late response belongs to the earlier date. The dialog must stay at its question, so that
  // the new date can still be sent.
  release()
  await press('전송')
  await says('알림 요청 성공 2건 · 실패 1건')
})
