const NAMED = 3

/** Returns the first few names and the number of the others: "김하늘, 이바다, 강도윤 외 4명". */
export const briefNames = (names: readonly string[], unit = '명') =>
  names.slice(0, NAMED).join(', ') + (names.length > NAMED ? ` 외 ${names.length - NAMED}${unit}` : '')
