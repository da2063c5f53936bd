import { toRef } from 'vue'
import { useWrite } from '@/composables/useWrite'

/** What the list and its dialogs share. */
export interface ScheduledActions {
  /** One action runs at a time. */
  busy: boolean
  /** Reads the list again at once. */
  refresh: () => unknown
}
const NOT_DONE = '처리하지 못했습니다. 다시 시도해 주세요.'
const UNCERTAIN = '처리 결과를 확인하지 못했습니다. 목록에서 현재 상태를 확인해 주세요.'

/** An action on a scheduled message. Whatever keeps it from being done, the list shows how things stand now. */
export const useScheduledWrite = (actions: ScheduledActions, tell?: (text: string) => unknown) =>
  useWrite(NOT_DONE, {
    busy: toRef(actions, 'busy'),
    uncertain: UNCERTAIN,
    tell(text) {
      tell?.(text)
      actions.refresh()
    },
  })
