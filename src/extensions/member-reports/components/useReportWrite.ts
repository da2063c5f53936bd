import type { Ref } from 'vue'
import { useOutcome } from '../../shared/useOutcome'
import { useToolAction } from '../../shared/useToolAction'
import type { ReportActionEvents } from './actions'

const SAVED = '변경 내용을 저장했습니다.'

/** The write of a dialog: it closes after success, and tells the page once it has gone. */
export function useReportWrite(
  open: Ref<boolean>,
  emit: <Name extends keyof ReportActionEvents>(name: Name, ...values: ReportActionEvents[Name]) => void,
) {
  const write = useToolAction()
  const { finish, afterLeave } = useOutcome(open, () => {
    if (write.isOutdated()) emit('outdated')
  })
  return {
    ...write,
    async act(send: () => Promise<unknown>) {
      // The second half of a double click meets a closing dialog.
      if (open.value) await write.act(send, () => finish(() => emit('saved', SAVED)))
    },
    afterLeave,
  }
}
