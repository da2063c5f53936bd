/** How the workbooks of members or of employees are laid out. */
export interface PeopleSheet {
  /** The word for one of them; "번호" behind it is what people read above the numbers. */
  person: string
  /** Headers of the numbers by which the server knows people again: the one that it reads, then others that files have. */
  numberHeaders: string[]
  isNumber: (text: string) => boolean
  numberError: string
  dateHeaders: readonly string[]
  amountHeaders?: readonly string[]
  /** Somebody else answers for them: of two phone numbers a parent's is the main one. */
  haveGuardians?: boolean
  /** Below these headers only a few words count; each with the ways in which lists write it. */
  choices: Record<string, Record<string, RegExp>>
  template: {
    fileName: string
    /** Said when it could not be saved. */
    failure: string
    sheetName: string
    /** Each header with the hint below it, and the field of the record that it fills. */
    columns: readonly (readonly [header: string, hint: string, field: string])[]
    /** What is typed below these stays as it is: no leading zero is lost. */
    textHeaders: readonly string[]
    rows: number
    width: number
  }
}

export const GENDERS = { 남자: /^(남[자성아]?|m(ale)?)$/i, 여자: /^(여[자성아]?|f(emale)?)$/i }
