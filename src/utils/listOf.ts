/** Returns the rows of a response that is a list, or one page of a list. Any other response has none. */
export function listOf<Row = any>(answer: unknown): Row[] {
  const list = Array.isArray(answer) ? answer : (answer as { results?: unknown } | null | undefined)?.results
  return Array.isArray(list) ? list : []
}

/** Returns the response with lists in the given fields. They are empty if the server has sent something else. */
export const withLists = <Answer extends object, Name extends keyof Answer>(
  answer: Answer,
  ...names: Name[]
) =>
  ({ ...answer, ...Object.fromEntries(names.map((name) => [name, listOf(answer?.[name])])) }) as Answer &
    Required<Pick<Answer, Name>>
