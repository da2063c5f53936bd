import { reactive, ref, shallowRef } from 'vue'
import { UNCERTAIN_MESSAGE } from '@/api/messages'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { toRevisionRefs } from '../shared/revisions'
import { rankExamsApi as api, type NoticeBody, type NoticeOutcome, type NoticePreview } from './api'
import type { RankExamEntry } from './records'

/**
 * A notice to families. The user first sees its text, recipients and cost. Each preview is sent only once, however often the
 * button is clicked; failed messages can then be sent again.
 */
export function useNotice(given: {
  code: string
  exam: number
  entries: RankExamEntry[]
  purpose: NoticeBody['purpose']
  /** Called after the notice was sent. */
  sent: () => unknown
}) {
  const { code, exam, entries, purpose } = given
  const form = reactive<Pick<NoticeBody, 'channel' | 'message'>>({ channel: 'inbox', message: '' })
  const busy = ref(false)
  const asking = useWrite('안내 내용을 확인하지 못했습니다. 다시 시도해 주세요.', { busy, uncertain: false })
  const sending = useWrite('안내를 보내지 못했습니다. 다시 시도해 주세요.', {
    busy,
    uncertain: UNCERTAIN_MESSAGE,
  })
  const preview = shallowRef<NoticePreview>()
  const outcomes = shallowRef<NoticeOutcome[]>()
  const isConfirming = ref(false)

  /** At first `true` for notices about results, so that the user sees earlier ones before sending the same again. */
  const isHistoryOpen = ref(purpose === 'result')
  const history = useLoad({
    open: isHistoryOpen,
    key: exam,
    read: async (id, signal) => (await api.deliveries(code, id, signal)).results,
    failure: '발송 내역을 불러오지 못했습니다. 다시 시도해 주세요.',
    showsServerReason: true,
  })

  return { form, busy, asking, sending, preview, outcomes, isConfirming, isHistoryOpen, history, ask, send }

  async function ask() {
    sending.reset()
    await asking.run(
      () => api.previewNotice(code, exam, { entries: toRevisionRefs(entries), purpose, ...form }),
      (answer) => {
        preview.value = answer
        outcomes.value = undefined
        isConfirming.value = true
      },
    )
  }

  async function send(retry = false) {
    const { token } = preview.value ?? {}
    if (!token || !isConfirming.value) return
    await sending.run(
      () => api.sendNotice(code, exam, { token, retry }),
      (answer) => {
        outcomes.value = answer
        given.sent()
      },
    )
    if (isHistoryOpen.value) await history.reload()
    // Without a response, the history shows whether the notice was sent.
    else if (sending.problem.value === 'uncertain') isHistoryOpen.value = true
  }
}
