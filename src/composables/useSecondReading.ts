import { computed, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { until } from '@vueuse/core'
import { isLasting } from '@/core/lastingProblem'
import { ClientError } from '@/utils/clientError'
import { sameValue } from '@/utils/sameValue'
import { useLoad, type LoadKey } from './useLoad'
import { useRepeatedReading } from './useRepeatedReading'

const AGAIN_AFTER = 3_000

/**
 * What a form reads for a choice that was made in it, such as the last payment of the chosen member. What hasn't been read isn't
 * "none": `state` is "unknown" until the answer is there, and what depends on it waits.
 *
 *     const last = useSecondReading({ key: () => form.member, read, failure: '지난 납부를 불러오지 못했습니다.', form, brings, busy })
 *
 * - The form shows `last.error` in a `RetryAlert` with `last.reload`; it is also tried again by itself.
 * - A field or button that needs it is disabled while `last.state` is "unknown"; or the save waits: `await last.whenKnown()`.
 * - `brings` says what the answer puts into the form: only into fields that nobody has touched, and with another choice they
 *   are as they were at first. Nothing moves while `busy`.
 */
export function useSecondReading<Data, const Key extends LoadKey, Form extends object = object>(options: {
  /** The choice; without one there is nothing to read. */
  key: MaybeRefOrGetter<Key | null | undefined | false | '' | 0>
  read: (key: Key, signal: AbortSignal) => Promise<Data>
  failure: string
  open?: MaybeRefOrGetter<boolean>
  /** There is nothing: an empty list, say, which is what it looks for without this. */
  isNone?: (data: Data) => boolean
  form?: Form
  brings?: (data: Data) => Partial<Form>
  /** The form is being saved. */
  busy?: MaybeRefOrGetter<boolean>
}) {
  const { form, brings, isNone = (data) => data === null || (Array.isArray(data) && !data.length) } = options
  const { data, loading, error, reload, refresh } = useLoad({ ...options, tellsReason: true })
  const hasChoice = computed(() => !!toValue(options.key))
  const state = computed(() => {
    if (!hasChoice.value) return 'none'
    if (data.value === undefined) return 'unknown'
    return isNone(data.value) ? 'none' : 'known'
  })
  useRepeatedReading({
    shown: () => hasChoice.value && data.value === undefined,
    read: refresh,
    isDue: () => !!error.value && !isLasting(error.value),
    every: AGAIN_AFTER,
  })
  if (form && brings) bringInto(form, brings)

  return { state, data, loading, error, reload, whenKnown }

  /** For a save, which mustn't go on without it: the answer, or a failure that says what is missing. */
  async function whenKnown() {
    await until(() => loading.value).toBe(false)
    if (state.value === 'unknown') throw new ClientError(error.value || options.failure)
    return data.value
  }

  /** What was typed by hand stays, whatever comes. */
  function bringInto(fields: Form, fieldsOf: (answer: Data) => Partial<Form>) {
    const start = { ...fields }
    let brought: Partial<Form> = {}
    let taken: Data | undefined
    const isBusy = () => !!toValue(options.busy)
    const set = (values: Partial<Form>, expected: Partial<Form>) => {
      const free = (Object.keys(values) as (keyof Form)[]).filter((field) =>
        sameValue(fields[field], expected[field]),
      )
      for (const field of free) fields[field] = values[field]!
      return Object.fromEntries(free.map((field) => [field, values[field]])) as Partial<Form>
    }

    watch(
      [data, isBusy],
      () => {
        if (isBusy() || data.value === taken) return
        taken = data.value
        set(
          Object.fromEntries(
            Object.keys(brought).map((field) => [field, start[field as keyof Form]]),
          ) as Partial<Form>,
          brought,
        )
        brought = taken === undefined ? {} : set(fieldsOf(taken), start)
      },
      { flush: 'sync', immediate: true },
    )
  }
}
