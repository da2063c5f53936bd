declare module 'virtual:kit-variants' {
  /** The kit's own way to work out the classes of a control. */
  export function tv(look: object): (choices?: Record<string, unknown>) => unknown
}
