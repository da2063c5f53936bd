/** The field for a reason in `ActionQuestion`. */
export interface ReasonField {
  label: string
  /** Name for screen readers, if the label alone isn't clear enough. */
  name?: string
  description?: string
  placeholder?: string
  /** Default: 500. */
  maxlength?: number
  /** Marks the field as required. Only the server checks it. */
  required?: boolean
  /** Makes the field required, and disables the button until it is filled in. */
  awaited?: boolean
}
