import { request } from './request'

/** How far a new centre has come on its way to the first attendance. */
export interface GettingStartedState {
  visible: boolean
  completed: boolean
  steps: { lesson: boolean; member: boolean; enrollment: boolean }
  /** The one that the remaining steps are about. */
  lesson?: { id: number | string } | null
  /** Where attendance can begin once all is done. */
  attendance_lesson?: { id: number | string } | null
}
const PATH = '/center/getting-started/'

export const readGettingStarted = (center: string, signal?: AbortSignal) =>
  request.get<GettingStartedState>(center, PATH, { signal })
export const changeGettingStarted = (center: string, action: 'dismiss' | 'show', signal?: AbortSignal) =>
  request.post<GettingStartedState>(center, PATH, { action }, { signal })
