import type { BillingAnswer } from '@/api/billing'
import { useWrite } from '@/composables/useWrite'
import type { FailureKind } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'

/** One write about a purchase; after it the page reads everything anew. */
export function usePurchaseAction(options: {
  success: string
  uncertain?: string
  done: () => void
  /** Told when nobody knows what became of the write. */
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
