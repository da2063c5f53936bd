import { useWrite } from '@/composables/useWrite'
import { createRequestIdKeeper } from '@/utils/requestIdentity'

/** What every dialog about an evaluation tells the page. */
export interface EvaluationActionEvents {
  /** Done: what the page says of it. */
  done: [message: string]
  /** What the page shows may no longer be what the server has. */
  outdated: []
}

const REPEATABLE = '처리 결과를 확인하지 못했습니다. 다시 눌러도 한 번만 처리됩니다.'

/** One write of a dialog, under one key until it has succeeded. A refusal because of a colleague makes the page read anew. */
export function useEvaluationAction(options: { done: (message: string) => void }) {
  const stamp = createRequestIdKeeper()
  const write = useWrite('처리하지 못했습니다. 다시 시도해 주세요.', { uncertain: REPEATABLE })
  let isOutdated = false
  return {
    ...write,
    /** Whether the page has to read anew once the dialog has gone. */
    isOutdated: () => isOutdated,
    async act<Body extends object, Answer>(
      body: Body,
      send: (body: Body & { request_id: string }) => Promise<Answer>,
      messageOf: (answer: Answer) => string,
    ) {
      const isDone = await write.run(
        () => send(stamp(body)),
        (answer) => options.done(messageOf(answer)),
      )
      isOutdated = !isDone && ['conflict', 'uncertain'].includes(write.problem.value ?? '')
      return isDone
    },
  }
}
