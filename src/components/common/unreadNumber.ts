import { useNotifications } from '@/core/overlay/notifications'

/**
 * A browser hands on nothing of a number that it can't read, such as "8+": saved, it would be gone. Answers whether there is
 * one, and takes the user there.
 */
export function showUnreadNumber(within: ParentNode | null | undefined) {
  const fields = within?.querySelectorAll<HTMLInputElement>('input[type=number]') ?? []
  // A disabled field counts for nothing, whatever is still in it.
  const field = [...fields].find(({ willValidate, validity }) => willValidate && validity.badInput)
  if (!field) return false
  const name = field.getAttribute('aria-label') ?? field.labels?.[0]?.textContent.trim()
  useNotifications().error(`${name}: 숫자로 입력해 주세요.`)
  field.focus({ preventScroll: true })
  field.scrollIntoView({ block: 'center' })
  return true
}
