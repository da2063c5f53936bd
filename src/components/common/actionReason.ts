/** Why somebody does what an `ActionQuestion` asks about. */
export interface ReasonField {
  label: string
  /** For screen readers, where the label alone says too little. */
  name?: string
  description?: string
  placeholder?: string
  /** 500 without it. */
  maxlength?: number
  /** Marked as required; what is missing, the server says. */
  required?: boolean
  /** Required, and the button waits for it. */
  awaited?: boolean
}
