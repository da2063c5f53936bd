import { onScopeDispose, ref, shallowRef } from 'vue'
import { recordByNumber, type KioskAction, type KioskRefusal } from '@/api/attendanceKiosk'
import { useWrite } from '@/composables/useWrite'
import { useMemberTitle } from '@/core/center/memberTitle'
import type { FailureKind } from '@/core/errors'
import { answerFields } from '@/core/refusal'
import { readStored, writeStored } from '@/utils/storedText'
import type { KioskMode } from './attendancePreferences'
import type { KioskNumber } from './useKioskNumber'
import type { KioskSounds } from './useKioskSounds'

export interface KioskMessage {
  text: string
  kind: 'success' | 'warning' | 'error'
  /** Time from which a departure that was too early will be accepted. */
  availableAt?: string
}

const SHOWN_MS = 3_000
const SHORTEST_NUMBER = 4
/** Time within which a second press counts as a double press. */
const DOUBLE_PRESS_MS = 600
const RECORDED = { att: '출석 처리되었습니다.', leave: '하원 처리되었습니다.' }
const UNCERTAIN = '처리 결과를 확인하지 못했습니다. 관리자에게 출결 기록 확인을 요청해 주세요.'

/** Records arrivals and departures by member number, one at a time, and shows the result. */
export function useKioskRecording(options: {
  center: string
  lesson: string
  mode: () => KioskMode
  number: KioskNumber
  sounds: KioskSounds
}) {
  const { center, lesson, mode, number, sounds } = options
  const memberTitle = useMemberTitle('', center)
  /** The action that is being recorded. */
  const running = ref<KioskAction>()
  const message = shallowRef<KioskMessage>()
  const lastActionKey = `ua_last_action:${center}:${lesson}`
  const lastAction = ref<KioskAction>(
    mode() === 'both' && readStored(lastActionKey) === 'leave' ? 'leave' : 'att',
  )
  let timer: ReturnType<typeof setTimeout> | undefined
  let recordedAt = -Infinity
  /** Data of the last rejection besides its text. */
  let refusal: KioskRefusal = {}
  const write = useWrite(UNCERTAIN, { uncertain: UNCERTAIN, tell: tellRefusal })
  onScopeDispose(() => clearTimeout(timer))

  return { running, message, lastAction, choose, refuse, record, recordCurrent }

  /** Sets the action for Enter and cards, if the kiosk records both arrivals and departures. */
  function choose(action: KioskAction) {
    lastAction.value = action
    if (mode() === 'both') writeStored(lastActionKey, action)
  }

  /** Shows a message. `stays` keeps it until the next action, because staff must check it. */
  function tell(told: KioskMessage, stays = false) {
    message.value = told
    sounds.play(told.kind === 'success' ? 'success' : 'error')
    clearTimeout(timer)
    if (!stays) timer = setTimeout(() => (message.value = undefined), SHOWN_MS)
  }

  function refuse(text: string) {
    tell({ text, kind: 'error' })
  }

  function recordCurrent() {
    const { value: own } = lastAction
    const chosen = mode()
    return record(chosen === 'both' ? own : chosen)
  }

  async function record(action: KioskAction) {
    if (running.value) return
    const digits = number.digits.value
    // The member has just been recorded, which cleared the number: a double press must not show an error.
    if (!digits && Date.now() - recordedAt < DOUBLE_PRESS_MS) return
    if (digits.length < SHORTEST_NUMBER)
      return refuse(`${memberTitle.value} 번호를 ${SHORTEST_NUMBER}자리 이상 입력해 주세요.`)
    choose(action)
    running.value = action
    // Remove the previous child's message and sound.
    clearTimeout(timer)
    message.value = undefined
    sounds.stop()
    await write.run(
      () =>
        recordByNumber(center, lesson, action, digits).catch((cause) => {
          refusal = action === 'leave' ? answerFields(cause) : {}
          throw cause
        }),
      (answer) => {
        tell({ text: answer?.message || RECORDED[action], kind: 'success' })
        number.set('')
        recordedAt = Date.now()
      },
    )
    running.value = undefined
  }

  function tellRefusal(text: string, problem: FailureKind) {
    number.refuse()
    const { available_at_label: availableAt, remaining_minutes } = refusal
    tell({ text, kind: remaining_minutes ? 'warning' : 'error', availableAt }, problem === 'uncertain')
  }
}
export type KioskRecording = ReturnType<typeof useKioskRecording>
