/** Published results that were later corrected or withdrawn. */
export interface CorrectedResults {
  /** Date of the exam. */
  date: string
  /** Empty if everybody's results were withdrawn together. */
  members: number[]
  /** Id of the grade exam that the scores were copied to. */
  gradeExam?: string
  isWithdrawn: boolean
}

/** Returns the members whose published result is corrected or withdrawn; `undefined` if there are none. */
export function correctedResults(
  { date, grade_exam_id: gradeExam }: { date: string; grade_exam_id?: string },
  published: readonly { member_id: number; published_at?: string | null; needs_publish: boolean }[],
  isWithdrawn = false,
): CorrectedResults | undefined {
  const changed = published.filter(
    ({ published_at, needs_publish }) => published_at && (isWithdrawn || needs_publish),
  )
  const members = changed.map(({ member_id }) => member_id)
  return members.length ? { date, members, gradeExam, isWithdrawn } : undefined
}

/** Returns the results that were hidden by cancelling their exam or evaluation. */
export const hiddenResults = (date: string): CorrectedResults => ({ date, members: [], isWithdrawn: true })
