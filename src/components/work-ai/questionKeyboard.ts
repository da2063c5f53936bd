import { getDeviceClass } from '@/core/device/deviceClass'
import { isComposingKey } from '@/utils/composing'

/**
 * Submits on Enter in a text area. With Shift, on phones and while a syllable is being composed, Enter adds a line
 * break.
 */
export function submitOnEnter(event: KeyboardEvent, submit: () => void) {
  if (event.defaultPrevented || isComposingKey(event)) return
  if (event.key !== 'Enter' || event.shiftKey || event.altKey) return
  if (!(event.target instanceof HTMLTextAreaElement) || getDeviceClass().isMobile) return
  event.preventDefault()
  if (!event.repeat) submit()
}
