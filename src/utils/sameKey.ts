/** Whether two keys belong to the same record. The server sends numbers; select fields and addresses contain text. */
export const sameKey = (one: unknown, other: unknown) => String(one ?? '') === String(other ?? '')
