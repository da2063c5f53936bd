import { watch, type Ref } from 'vue'

/**
 * The lesson field of a new record chooses a lesson by itself: that is no edit, unless people have begun to type before. Answers
 * what to do when the field has `initialized`.
 */
export function useFirstChoice<Form extends object>(
  form: Ref<Form | undefined>,
  /** The fields that only people change. */
  typedIn: (form: Form) => unknown,
  /** Of the form's leave guard. */
  reset: () => void,
) {
  const typed = () => JSON.stringify(form.value && typedIn(form.value))
  let begun = typed()
  watch(form, () => (begun = typed()))
  return () => {
    if (typed() === begun) reset()
  }
}
