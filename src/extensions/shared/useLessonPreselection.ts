import { watch, type Ref } from 'vue'

/**
 * Returns the handler for the lesson field's `initialized` event. The field preselects a lesson in a new record; that must not
 * count as an edit unless the user has already typed.
 */
export function useLessonPreselection<Form extends object>(
  form: Ref<Form | undefined>,
  /** Returns the fields that only the user changes. */
  typedIn: (form: Form) => unknown,
  /** Resets the form's leave guard. */
  reset: () => void,
) {
  const typed = () => JSON.stringify(form.value && typedIn(form.value))
  let begun = typed()
  watch(form, () => (begun = typed()))
  return () => {
    if (typed() === begun) reset()
  }
}
