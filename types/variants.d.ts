declare module 'virtual:kit-variants' {
  /** The UI kit's function that returns the classes of a control. */
  export function tv(look: object): (choices?: Record<string, unknown>) => unknown
}
