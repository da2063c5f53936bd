import type { ListedMember } from '../shared/listedMember'

export interface LinkedWork {
  id: string
  title: string
  date: string
}

/** What a lesson was about, for one member. */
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
  /** Nothing entered is not the same as none. */
  practice_minutes: number | null
  works: LinkedWork[]
  /** Linked, but not to be seen by this user now. */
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
  /** Of all that match. */
  practice_minutes?: number | null
}
export interface LessonNoteOptions {
  can_manage: boolean
  today: string
  portfolios_enabled: boolean
}

const MOST_MINUTES = 1440
const grouped = new Intl.NumberFormat('ko-KR')

/** Undefined for what is no number of minutes; null where nothing was entered. */
export function parsePracticeMinutes(value: unknown): number | null | undefined {
  const text = String(value ?? '')
  if (!text) return null
  return /^\d+$/.test(text) && Number(text) <= MOST_MINUTES ? Number(text) : undefined
}
export const formatPracticeMinutes = (minutes?: number | null) =>
  minutes == null ? '미입력' : `${grouped.format(minutes)}분`

/** What the next note of a member may begin with. */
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
