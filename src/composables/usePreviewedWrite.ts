import { computed, shallowRef, watch } from 'vue'
import { useWrite } from './useWrite'

/**
 * Loads a preview, then confirms it with its token. A changed payload, a conflict or an expiry discards the preview; after any
 * other failure the same token is sent again, so that the server can recognise the repetition.
 */
export function usePreviewedWrite<Payload, Preview extends { token: string }, Answer>(options: {
  payload: () => Payload
  ask: (payload: Payload) => Promise<Preview>
  confirm: (payload: Payload, token: string) => Promise<Answer>
  failure: string
  /** Message if it is unknown whether the confirmed write was carried out. */
  uncertain?: string
}) {
  const preview = shallowRef<Preview>()
  const payloadText = computed(() => JSON.stringify(options.payload()))
  const asking = useWrite(options.failure, { owner: () => payloadText.value, uncertain: options.failure })
  const confirming = useWrite(options.failure, { uncertain: options.uncertain })
  watch(payloadText, () => (preview.value = undefined), { flush: 'sync' })

  return {
    preview,
    busy: computed(() => asking.busy.value || confirming.busy.value),
    error: computed(() => asking.error.value || confirming.error.value),
    problem: computed(() => asking.problem.value ?? confirming.problem.value),
    ask,
    confirm,
  }

  function ask() {
    confirming.reset()
    return asking.run(
      () => options.ask(options.payload()),
      (answer) => (preview.value = answer),
    )
  }

  async function confirm(done?: (answer: Answer) => unknown) {
    const shown = preview.value
    if (!shown || asking.busy.value) return false
    const confirmed = await confirming.run(() => options.confirm(options.payload(), shown.token), done)
    if (confirmed || ['conflict', 'expired'].includes(confirming.problem.value ?? ''))
      preview.value = undefined
    return confirmed
  }
}
