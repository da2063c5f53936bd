import { isComposingKey } from '@/utils/composing'

/** Listeners for a form: they make a double click or a held Enter key submit only once. */
export const singlePress = {
  onClickCapture(event: MouseEvent) {
    const isSubmit = (event.target as Element).closest('[type=submit]')
    if (isSubmit && event.detail > 1) event.preventDefault()
  },
  onKeydownCapture(event: KeyboardEvent) {
    if (event.key === 'Enter' && (event.repeat || isComposingKey(event))) event.preventDefault()
  },
}
