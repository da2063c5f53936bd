import { computed, watch, type Ref } from 'vue'
import { useBulkNotification } from '@/composables/useBulkNotification'
import type { BulkTargets } from '@/composables/useBulkTargets'
import { usePreviewedWrite } from '@/composables/usePreviewedWrite'
import { useDialogResult } from '@/composables/useDialogResult'

/** The text and recipients of a notice about published results. */
export interface ResultNoticePreview {
  token: string
  message: string
  /** Accounts that get the notice in their inbox; `recipient_name` is the account's owner. */
  receivers: { name: string; recipient_name?: string }[]
  /** Chosen members who can't be notified. */
  blocked: { name: string; reason?: string }[]
  /** Phone numbers for a text message, which is sent separately. */
  phones: string[]
}

/** Returns why a result must be left out of a notice: it isn't published. Pass this function to `useBulkTargets` as `warningFor`. */
export const isUnpublished = ({ published_at }: { published_at?: string | null }) => !published_at && '미공개'

export type ResultNotice = ReturnType<typeof useResultNotice>

/**
 * Notifies families of published results in two steps: `ask` loads a preview when the dialog opens, and
 * `send` sends it. Text messages are written in the message composer.
 */
export function useResultNotice<Payload extends object, Answer>(options: {
  open: Ref<boolean>
  payload: () => Payload
  /** The chosen results. Unpublished ones must be left out; see `isUnpublished`. */
  chosen: BulkTargets
  ask: (payload: Payload) => Promise<ResultNoticePreview>
  /** Gets the payload with `token` and `send` added. */
  send: (payload: Payload & { token: string; send: true }) => Promise<Answer>
  /** Called after sending, once the dialog has closed. */
  sent: (answer: Answer) => unknown
  /** Called after the dialog has closed if the page's data may be outdated. */
  outdated: () => unknown
  /** Allows sending even if none of the chosen members has an account that gets the notice. */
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
  /** The chosen results have changed, or it is unknown whether the notice was sent. */
  const isOutdated = computed(
    () => write.problem.value === 'conflict' || (write.problem.value === 'uncertain' && !!preview.value),
  )
  const { finish, afterLeave } = useDialogResult(open, () => isOutdated.value && options.outdated())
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
        options.chosen.targets.length > 0 &&
        (options.needsNoReceiver || preview.value.receivers.length > 0),
    ),
    send,
    retry: ask,
    /** `undefined` if the user isn't allowed to send text messages. */
    canText: computed(() =>
      text.canSend.value ? !isBusy.value && !!preview.value?.phones.length : undefined,
    ),
    isOpeningText: text.busy,
    writeText,
    /** Handler for the dialog's `after:leave` event. */
    afterLeave,
  }

  async function ask() {
    // If the payload has changed, the call that is still running loads another preview when it is done.
    if (write.busy.value) return
    preview.value = undefined
    if (!options.chosen.targets.length) return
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
