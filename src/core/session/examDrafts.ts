const PREFIX = 'exam-answer-v1:'

/** Storage key of a member's unsent exam answers on this device. */
export const examAnswerDraftKey = (center: string, account: string | number, participant: string | number) =>
  `${PREFIX}${center}:${account}:${participant}`

export const hasExamAnswerDrafts = (account: string) =>
  Object.keys(localStorage).some((key) => key.startsWith(PREFIX) && key.split(':')[2] === account)

/** Removes the answers of every account but the given one; without one, all of them. */
export function clearExamAnswerDrafts(keepAccount?: string | number | null) {
  try {
    for (const key of Object.keys(localStorage))
      if (key.startsWith(PREFIX) && (keepAccount == null || key.split(':')[2] !== String(keepAccount)))
        localStorage.removeItem(key)
  } catch {
    // A browser that refuses its storage holds no drafts either.
  }
}
