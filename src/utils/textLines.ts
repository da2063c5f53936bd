/** Returns the lines of a text area, trimmed and without empty ones. */
export const textLines = (text: string) =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
