/** Layout of the workbooks of members or employees. */
export interface PeopleSheet {
  /** The word for one person. Followed by "번호", it labels the numbers. */
  person: string
  /**
   * Headers of the number that identifies a person: first the one that the server reads, then others found in files.
   */
  numberHeaders: string[]
  isNumber: (text: string) => boolean
  numberError: string
  dateHeaders: readonly string[]
  amountHeaders?: readonly string[]
  /** Whether the people have guardians. If a file has several phone columns, a guardian's number becomes the main one. */
  haveGuardians?: boolean
  /** Allowed words by header, each with the spellings found in lists. */
  choices: Record<string, Record<string, RegExp>>
  template: {
    fileName: string
    /** Error message if the template can't be saved. */
    failure: string
    sheetName: string
    /** Header, hint and record field of each column. */
    columns: readonly (readonly [header: string, hint: string, field: string])[]
    /** Columns formatted as text, so that leading zeros are kept. */
    textHeaders: readonly string[]
    rows: number
    width: number
  }
}

export const GENDERS = { 남자: /^(남[자성아]?|m(ale)?)$/i, 여자: /^(여[자성아]?|f(emale)?)$/i }
