import { ref, type Ref } from 'vue'
import { useWrite } from '@/composables/useWrite'
import { REPEATABLE, SAVED, type ReportActionEvents } from './actions'

/** The write of a dialog: it closes after success, and tells the page once it has gone. */
export function useReportWrite(
  open: Ref<boolean>,
  emit: <Name extends keyof ReportActionEvents>(name: Name, ...values: ReportActionEvents[Name]) => void,
) {
  const write = useWrite('처리하지 못했습니다. 다시 시도해 주세요.', { uncertain: REPEATABLE })
  const message = ref('')
  let isOutdated = false
  return {
    ...write,
    markOutdated: () => void (isOutdated = true),
    async act<Answer>(send: () => Promise<Answer>, messageOf: (answer: Answer) => string = () => SAVED) {
      // The second half of a double click meets a closing dialog.
      if (message.value) return
      await write.run(send, (answer) => {
        message.value = messageOf(answer)
        open.value = false
      })
      isOutdated ||= ['conflict', 'uncertain'].includes(write.problem.value ?? '')
    },
    left() {
      if (message.value) emit('saved', message.value)
      else if (isOutdated) emit('outdated')
    },
  }
}
