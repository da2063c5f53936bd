import type { BillingAnswer } from '@/api/billing'
import { useWrite } from '@/composables/useWrite'
import type { FailureKind } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'

/** Runs one request about a purchase; `done` then loads the page's data again. */
export function usePurchaseAction(options: {
  success: string
  uncertain?: string
  done: () => void
  /** Called after a request without a response, which may have succeeded. */
  unclear?: () => void
}) {
  const failure = '요청을 처리하지 못했습니다.'
  const notify = useNotifications()
  const { busy, run } = useWrite(failure, { uncertain: options.uncertain ?? failure, tell })
  return {
    busy,
    run: (write: () => Promise<BillingAnswer>) =>
      run(write, (answer) => {
        notify.success(answer?.detail || options.success)
        options.done()
      }),
  }

  function tell(text: string, problem: FailureKind) {
    notify.error(text)
    if (problem === 'uncertain') options.unclear?.()
  }
}
