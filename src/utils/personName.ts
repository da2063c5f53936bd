/** A name as people compare it, however it is typed: without blanks, and without what lists write behind it: "김하늘 (초3)". */
export const plainName = (text: unknown) =>
  String(text ?? '')
    .normalize('NFC')
    .replace(/\(.*?\)|\s/g, '')

/** What lists call the column of names, blanks aside. */
const NAME = /^(성명|성함|이름|참가자|(회원|원생|학생|수강생|관원)(명|이름|성명)?)$/
export const isNameHeading = (heading: string) => NAME.test(heading.replace(/\s/g, ''))
