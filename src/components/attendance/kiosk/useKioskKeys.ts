import { useEventListener } from '@vueuse/core'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { isEditableTarget } from '@/core/navigation/shortcuts'
import { isComposingKey } from '@/utils/composing'
import { createCardScanReader } from './cardScanReader'
import type { KioskNumber } from './useKioskNumber'
import type { KioskRecording } from './useKioskRecording'

const SCAN_GAP = 100

/** Handles all key events at a kiosk, from the keyboard and card readers. */
export function useKioskKeys(options: {
  center: string
  number: KioskNumber
  recording: KioskRecording
  /** Returns true while the PIN prompt is open: it then receives the keys. */
  isLeaving: () => boolean
}) {
  const { center, number, recording, isLeaving } = options
  const memberText = useMemberTitleText(center)
  const reader = createCardScanReader(SCAN_GAP)
  /** Time of the last ignored key of a card that was scanned while the kiosk was busy. */
  let unheard = -Infinity
  useEventListener(window, 'keydown', press)
  return { clear }

  function clear() {
    number.set('')
    reader.reset()
  }

  function press(event: KeyboardEvent) {
    if (isForOthers(event)) return reader.reset()
    if (recording.running.value || event.timeStamp - unheard <= SCAN_GAP) {
      event.preventDefault()
      // The remaining keys of this card may arrive after the kiosk has finished, and must be ignored as well.
      unheard = event.key === 'Enter' ? -Infinity : event.timeStamp
      return reader.reset()
    }
    const scan = reader.read(event.key, event.timeStamp)
    const act = scan ? () => take(scan.number) : actionOf(event.key)
    if (!act) return
    event.preventDefault()
    act()
  }

  function isForOthers(event: KeyboardEvent) {
    const isCommand = event.ctrlKey || event.altKey || event.metaKey
    const isTyping = isComposingKey(event) || isEditableTarget(event.target)
    return isLeaving() || event.defaultPrevented || isTyping || isCommand || event.repeat
  }

  /** Uses the number on a card, replacing a partly typed one. */
  function take(scanned?: string) {
    number.set(scanned ?? '')
    if (scanned) void recording.recordCurrent()
    else recording.refuse(memberText('출석카드의 회원번호를 확인해 주세요.'))
  }

  function actionOf(key: string): (() => unknown) | undefined {
    if (/^\d$/.test(key)) return () => number.enter(key)
    const actions: Record<string, () => unknown> = {
      Backspace: number.removeLast,
      Delete: clear,
      ArrowLeft: () => number.select(number.selected.value - 1),
      ArrowRight: () => number.select(number.selected.value + 1),
      Enter: recording.recordCurrent,
    }
    return actions[key]
  }
}
