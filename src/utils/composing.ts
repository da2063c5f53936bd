/**
 * Whether the key belongs to the composition of a syllable: it must not send, add or close anything then. Safari reports the last
 * key after the composition has ended, with the code 229.
 */
export const isComposingKey = (event: KeyboardEvent) => event.isComposing || event.keyCode === 229
