import { useNotifications } from './notifications'

/**
 * Shows our own message for an invalid field, because the browser's may be in another language. Forms that
 * show errors at the field itself are `novalidate`. Returns a function that stops this.
 */
export function tellFieldObjections() {
  window.addEventListener('invalid', tell, { capture: true })
  return () => window.removeEventListener('invalid', tell, { capture: true })
}

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement
const isWrong = (element: Element): element is Field =>
  !element.matches('fieldset, output') &&
  (element as Field).willValidate &&
  !(element as Field).validity.valid

/** Every invalid field raises the event; only the first one is reported. */
function tell(event: Event) {
  event.preventDefault()
  const field = event.target as Field
  if (field.form && field !== [...field.form.elements].find(isWrong)) return
  showObjection(field)
}

/** Shows what is wrong with a field and moves the focus there. */
export function showObjection(field: Field) {
  const name = field.getAttribute('aria-label') ?? field.labels?.[0]?.textContent.trim()
  useNotifications().error([name, objectionTo(field)].filter(Boolean).join(': '))
  field.focus({ preventScroll: true })
  field.scrollIntoView({ block: 'center' })
}

function objectionTo(field: Field) {
  const { valueMissing, typeMismatch, badInput, rangeUnderflow, rangeOverflow, stepMismatch, tooShort } =
    field.validity
  const limit = (name: string) => field.getAttribute(name)
  if (valueMissing)
    return field.matches('select, [type=checkbox], [type=radio]') ? '선택해 주세요.' : '입력해 주세요.'
  if (typeMismatch && field.matches('[type=email]')) return '이메일 주소를 확인해 주세요.'
  if (badInput) return field.matches('[type=date]') ? '날짜를 확인해 주세요.' : '숫자로 입력해 주세요.'
  if (rangeUnderflow) return `${limit('min')} 이상으로 입력해 주세요.`
  if (rangeOverflow) return `${limit('max')} 이하로 입력해 주세요.`
  if (stepMismatch)
    return `${Number(limit('step') ?? 1) === 1 ? '정수로' : `${limit('step')} 단위로`} 입력해 주세요.`
  if (tooShort) return `${limit('minlength')}자 이상 입력해 주세요.`
  return '입력한 내용을 확인해 주세요.'
}
