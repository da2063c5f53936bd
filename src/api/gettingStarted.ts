import { request } from './request'

/** Setup progress of a new centre, up to its first attendance. */
export interface GettingStartedState {
  visible: boolean
  completed: boolean
  steps: { lesson: boolean; member: boolean; enrollment: boolean }
  /** The lesson that the remaining steps are about. */
  lesson?: { id: number | string } | null
  /** The lesson whose attendance can be taken once all steps are done. */
  attendance_lesson?: { id: number | string } | null
}
const PATH = '/center/getting-started/'

export const readGettingStarted = (center: string, signal?: AbortSignal) =>
  request.get<GettingStartedState>(center, PATH, { signal })
export const changeGettingStarted = (center: string, action: 'dismiss' | 'show', signal?: AbortSignal) =>
  request.post<GettingStartedState>(center, PATH, { action }, { signal })
