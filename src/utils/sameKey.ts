/** Whether two keys are of one record: numbers from the server, texts in choices and addresses. */
export const sameKey = (one: unknown, other: unknown) => String(one ?? '') === String(other ?? '')
