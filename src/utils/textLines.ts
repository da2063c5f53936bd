/** What a text area holds, one a line: without the space around them, and without empty ones. */
export const textLines = (text: string) =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
