/** How the workbooks of members or of employees are laid out. */
export interface PeopleSheet {
  /** The word for one of them; "번호" behind it is what people read above the numbers. */
  person: string
  /** Headers of the numbers by which the server knows people again: the one that it reads, then others that files have. */
  numberHeaders: string[]
  isNumber: (text: string) => boolean
  numberError: string
  dateHeaders: readonly string[]
  template: {
    fileName: string
    /** Said when it could not be saved. */
    failure: string
    sheetName: string
    /** Each header with the hint below it. */
    columns: readonly (readonly [header: string, hint: string])[]
    /** What is typed below these stays as it is: no leading zero is lost. */
    textHeaders: readonly string[]
    rows: number
    width: number
  }
}
