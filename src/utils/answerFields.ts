/** The fields of a refused request's answer; none without a readable one. */
export function answerFields(error: unknown): Record<string, unknown> {
  const data = (error as { response?: { data?: unknown } } | undefined)?.response?.data
  return typeof data === 'object' && data && !Array.isArray(data) ? (data as Record<string, unknown>) : {}
}

/** What the server says about a field: a text, or the first of several. */
export function fieldMessage(value: unknown): string {
  const text = Array.isArray(value) ? value[0] : value
  return typeof text === 'string' ? text : ''
}

/** The sentence about the request as a whole. */
export const answerDetail = (error: unknown) => fieldMessage(answerFields(error).detail)
