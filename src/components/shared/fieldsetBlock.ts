import { computed, onMounted, onScopeDispose, ref } from 'vue'

/**
 * Whether a control may not be used: by its own property, or because a form around it is switched off. The browser blocks
 * the fields of such a form, but not a list that is already open, nor work that is under way.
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
