import { computed, onMounted, onScopeDispose, ref } from 'vue'

/**
 * Tells whether a control is disabled, by its own property or by a disabled form around it. The browser disables the
 * fields of such a form, but not a list that is already open or work in progress.
 */
export function useFieldsetBlock(
  element: () => Element | null | undefined,
  disabled: () => boolean | undefined,
) {
  const isFormOff = ref(false)
  const observer = new MutationObserver(check)
  onMounted(() => {
    let form = element()?.closest('fieldset')
    while (form) {
      observer.observe(form, { attributeFilter: ['disabled'] })
      form = form.parentElement?.closest('fieldset')
    }
    check()
  })
  onScopeDispose(() => observer.disconnect())
  return computed(() => Boolean(disabled()) || isFormOff.value)

  function check() {
    isFormOff.value = Boolean(element()?.closest('fieldset[disabled]'))
  }
}
