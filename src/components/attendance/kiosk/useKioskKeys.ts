import { useEventListener } from '@vueuse/core'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { isEditableTarget } from '@/core/navigation/shortcuts'
import { isComposingKey } from '@/utils/composing'
import { createCardScanReader } from './cardScanReader'
import type { KioskNumber } from './useKioskNumber'
import type { KioskRecording } from './useKioskRecording'

const SCAN_GAP = 100

/** Everything that is typed at a kiosk, by hand or by a card reader. */
export function useKioskKeys(options: {
  center: string
  number: KioskNumber
  recording: KioskRecording
  /** Somebody is leaving the kiosk: the keys are theirs. */
  isLeaving: () => boolean
}) {
  const { center, number, recording, isLeaving } = options
  const memberText = useMemberTitleText(center)
  const reader = createCardScanReader(SCAN_GAP)
  /** When the last key of a card came that is read while the kiosk is busy. */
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
      // The rest of such a card may come when the kiosk has just become free.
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

  /** The number on a card counts in place of whatever somebody has typed half. */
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
