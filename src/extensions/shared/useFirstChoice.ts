import { watch, type Ref } from 'vue'

/**
 * What the lesson field of a new record chose by itself is no edit, unless somebody has begun to type meanwhile. Answers what to
 * do when the field has `initialized`.
 */
export function useFirstChoice<Form extends object>(
  form: Ref<Form | undefined>,
  /** What only people change. */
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
