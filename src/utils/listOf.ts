/** The rows of an answer that is a list or a page of one; anything else holds none. */
export function listOf<Row = any>(answer: unknown): Row[] {
  const list = Array.isArray(answer) ? answer : (answer as { results?: unknown } | null | undefined)?.results
  return Array.isArray(list) ? list : []
}

/** An answer whose lists are lists: empty where the server left one out or sent something else. */
export const withLists = <Answer extends object, Name extends keyof Answer>(
  answer: Answer,
  ...names: Name[]
) =>
  ({ ...answer, ...Object.fromEntries(names.map((name) => [name, listOf(answer?.[name])])) }) as Answer &
    Required<Pick<Answer, Name>>
