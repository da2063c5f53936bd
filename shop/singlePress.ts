import { isComposingKey } from '@/utils/composing'

/** For a form that acts at every press: a double click and a held Enter are one. */
export const singlePress = {
  onClickCapture(event: MouseEvent) {
    const isSubmit = (event.target as Element).closest('[type=submit]')
    if (isSubmit && event.detail > 1) event.preventDefault()
  },
  onKeydownCapture(event: KeyboardEvent) {
    if (event.key === 'Enter' && (event.repeat || isComposingKey(event))) event.preventDefault()
  },
}
