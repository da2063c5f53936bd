import { apiClient } from '@/core/apiClient'
import { inCenter } from './center'

export interface Lesson {
  id: number
  title: string
  /** Weekday letters, or one text with commas between them. */
  lesson_days?: string[] | string | null
  /** "HH:mm" */
  lesson_times?: string[] | null
  /** Older answers: "HH:mm" texts, or objects with "HH:mm:ss". */
  time_slots?: (string | { time: string })[] | null
}

export const listLessons = async (center: string, signal?: AbortSignal) =>
  (await apiClient.get<Lesson[]>('/lesson/', inCenter(center, signal))).data
export const readLesson = async (center: string, id: number | string, signal?: AbortSignal) =>
  (await apiClient.get<Lesson>(`/lesson/${encodeURIComponent(id)}/`, inCenter(center, signal))).data
