import type { ListedMember } from '../shared/listedMember'

export interface LinkedWork {
  id: string
  title: string
  date: string
}

/** Notes on a lesson for one member. */
export interface LessonNote {
  id: string
  lesson_ids: number[]
  member: ListedMember
  date: string
  topic: string
  content: string
  next_goal: string
  feedback: string
  practice_content: string
  /** `null` if nothing was entered, which differs from 0. */
  practice_minutes: number | null
  works: LinkedWork[]
  /** Number of linked works that the user can't see now. */
  unavailable_work_count: number
  revision: number
  creator_name: string
}
export interface LessonNoteRow {
  id: string
  title: string
  member: ListedMember
  date: string
  practice_minutes: number | null
  creator_name: string
  summary: string
}
export interface LessonNotePage {
  results: LessonNoteRow[]
  count: number
  page: number
  /** Total minutes of all matching notes. */
  practice_minutes?: number | null
}
export interface LessonNoteOptions {
  can_manage: boolean
  today: string
  portfolios_enabled: boolean
}

const MOST_MINUTES = 1440
const grouped = new Intl.NumberFormat('ko-KR')

/** Returns `null` for an empty value, and undefined for an invalid one. */
export function parsePracticeMinutes(value: unknown): number | null | undefined {
  const text = String(value ?? '')
  if (!text) return null
  return /^\d+$/.test(text) && Number(text) <= MOST_MINUTES ? Number(text) : undefined
}
export const formatPracticeMinutes = (minutes?: number | null) =>
  minutes == null ? '미입력' : `${grouped.format(minutes)}분`

/** Returns the texts that can be copied into the member's next note. */
export const pickLessonNoteTexts = ({
  topic,
  content,
  next_goal,
  feedback,
}: Partial<Pick<LessonNote, 'topic' | 'content' | 'next_goal' | 'feedback'>>) => ({
  topic: topic ?? '',
  content: content ?? '',
  next_goal: next_goal ?? '',
  feedback: feedback ?? '',
})
