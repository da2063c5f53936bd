import { apiClient } from '@/core/apiClient'
import { inCenter } from './center'

/** The lessons to which an extension can be narrowed. */
export async function listLessonScopes(center: string, signal?: AbortSignal) {
  const { data } = await apiClient.get<{ lessons: { id: number; title: string }[] }>(
    '/tools/lesson-tools/',
    inCenter(center, signal),
  )
  return data.lessons
}
