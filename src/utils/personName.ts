/** Returns a name for comparison: without spaces and without notes behind it, as in "김하늘 (초3)". */
export const plainName = (text: unknown) =>
  String(text ?? '')
    .normalize('NFC')
    .replace(/\(.*?\)|\s/g, '')

/** Headings of the column with names, without spaces. */
const NAME = /^(성명|성함|이름|참가자|(회원|원생|학생|수강생|관원)(명|이름|성명)?)$/
export const isNameHeading = (heading: string) => NAME.test(heading.replace(/\s/g, ''))
