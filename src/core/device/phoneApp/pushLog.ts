/** Returns the parts of an error that may be logged: a whole request error holds tokens and personal data. */
function pushErrorSummary(error: unknown) {
  const { name, status, response } = (error ?? {}) as {
    name?: string
    status?: unknown
    response?: { status?: unknown }
  }
  const code = Number(status ?? response?.status)
  return {
    name: ['AbortError', 'TypeError', 'NetworkError'].includes(name ?? '') ? name! : 'Error',
    status: Number.isInteger(code) && code >= 100 && code <= 599 ? code : undefined,
  }
}

export const logPush = (message: string, error?: unknown) =>
  console.warn('[push]', message, ...(error === undefined ? [] : [pushErrorSummary(error)]))
