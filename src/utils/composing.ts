/**
 * Whether a key only ends or continues a syllable that is being composed: then it sends, adds and closes nothing. Safari reports
 * the last key once the composition is over, with the code that browsers give to whatever the input method consumed.
 */
export const isComposingKey = (event: KeyboardEvent) => event.isComposing || event.keyCode === 229
