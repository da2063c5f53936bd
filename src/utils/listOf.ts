/** The rows of an answer that is a list or a page of one; anything else holds none. */
export function listOf<Row = any>(answer: unknown): Row[] {
  const list = Array.isArray(answer) ? answer : (answer as { results?: unknown } | null | undefined)?.results
  return Array.isArray(list) ? list : []
}
