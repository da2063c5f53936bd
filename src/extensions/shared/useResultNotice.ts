import { computed, watch, type Ref } from 'vue'
import { useBulkNotification } from '@/composables/useBulkNotification'
import type { Chosen } from '@/composables/useChosen'
import { usePreviewedWrite } from '@/composables/usePreviewedWrite'
import { useOutcome } from '@/composables/useOutcome'

/** Whom a notice of published results reaches, and what it says. */
export interface ResultNoticePreview {
  token: string
  message: string
  /** Accounts that get it in their inbox; `recipient_name` is the account's holder. */
  receivers: { name: string; recipient_name?: string }[]
  /** Chosen members whom no notice reaches. */
  blocked: { name: string; reason?: string }[]
  /** For a text message, which is a step of its own. */
  phones: string[]
}

/** For `misfit` of `useChosen`: the page may be older than the publishing. */
export const isUnpublished = ({ published_at }: { published_at?: string | null }) => !published_at && '미공개'

export type ResultNotice = ReturnType<typeof useResultNotice>

/**
 * Tells families of published results: what would be sent is shown first, and sent once it was agreed to. The dialog that opens
 * by `open` asks for the preview, and closes after sending; a text message goes through the composer.
 */
export function useResultNotice<Payload extends object, Answer>(options: {
  open: Ref<boolean>
  payload: () => Payload
  /** Whom it is about. Nobody is told of a result that isn't published: see `isUnpublished`. */
  chosen: Chosen
  ask: (payload: Payload) => Promise<ResultNoticePreview>
  /** The payload with `token` and `send`. */
  send: (payload: Payload & { token: string; send: true }) => Promise<Answer>
  /** Sent, and the dialog has gone. */
  sent: (answer: Answer) => unknown
  /** The dialog has gone, and what the page shows may no longer be what the server has. */
  outdated: () => unknown
  /** A notice that reaches nobody can be sent all the same. */
  needsNoReceiver?: boolean
}) {
  const write = usePreviewedWrite({
    payload: options.payload,
    ask: options.ask,
    confirm: (payload, token) => options.send({ ...payload, token, send: true }),
    failure: '결과 안내를 처리하지 못했습니다. 다시 시도해 주세요.',
    uncertain: '발송 결과를 확인하지 못했습니다. 이 창에서 다시 보내 주세요. 같은 안내는 한 번만 발송됩니다.',
  })
  const { open } = options
  const { preview } = write
  const text = useBulkNotification({
    recipients: () => preview.value?.phones.map((tel) => ({ tel })),
    message: () => preview.value?.message ?? '',
  })
  const payloadText = () => JSON.stringify(options.payload())
  watch([open, payloadText], () => open.value && void ask(), { immediate: true })

  const isBusy = computed(() => write.busy.value || text.busy.value)
  /** What was chosen has changed, or nobody knows whether it was sent. */
  const isOutdated = computed(
    () => write.problem.value === 'conflict' || (write.problem.value === 'uncertain' && !!preview.value),
  )
  const { finish, afterLeave } = useOutcome(open, () => isOutdated.value && options.outdated())
  return {
    chosen: options.chosen,
    preview,
    busy: isBusy,
    error: write.error,
    isOutdated,
    canSend: computed(
      () =>
        !!preview.value &&
        !isBusy.value &&
        options.chosen.meant.length > 0 &&
        (options.needsNoReceiver || preview.value.receivers.length > 0),
    ),
    send,
    retry: ask,
    /** Undefined where the user may send no text messages. */
    canText: computed(() =>
      text.canSend.value ? !isBusy.value && !!preview.value?.phones.length : undefined,
    ),
    isOpeningText: text.busy,
    writeText,
    /** For the dialog's `after:leave`. */
    afterLeave,
  }

  async function ask() {
    // Whoever asks already goes on until the answer fits.
    if (write.busy.value) return
    preview.value = undefined
    if (!options.chosen.meant.length) return
    const asked = payloadText()
    await write.ask()
    if (open.value && payloadText() !== asked) await ask()
  }
  async function send() {
    if (open.value) await write.confirm((answer) => finish(() => options.sent(answer)))
  }

  async function writeText() {
    if (open.value && (await text.compose())) open.value = false
  }
}
