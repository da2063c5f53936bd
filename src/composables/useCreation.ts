import { h, ref, shallowRef } from 'vue'
import RepeatedCreationDialog from '@/components/common/RepeatedCreationDialog.vue'
import { failureKind, isCancelled } from '@/core/errors'
import { answersSoFar, isFirstReadAfter, isPartOfList } from '@/core/firstReadings'
import { isSavedAs } from '@/utils/isSavedAs'

export interface CreationOptions<Sent, Found> {
  /** All records among which an earlier attempt may be, as the server has them now; undefined for who may not see them all. */
  find: (sent: Sent) => Promise<Found[] | undefined>
  /** What a record holds, in the form in which it is sent. What records don't tell is taken from the attempt. */
  valuesOf?: (record: Found, attempt: Sent) => object
  /** Leads to the record that an earlier attempt made. `isComplete`: it holds all that the form holds by now. */
  show: (record: Found, isComplete: boolean) => unknown
  /** The form's own save, for who decides to create all the same. */
  repeat: () => unknown
  /** The server knows the same once more by a key, and makes no second record of it: only after an edit one is looked for. */
  isKeyed?: boolean
}

/**
 * Creates records whose request the server would not know again: it has no key, or another one after each edit. After an
 * attempt without a clear answer the next one looks first whether a record has come that holds exactly what was sent: then
 * nothing is sent or changed, and the dialog leads there. Put `CreationDialog` into the form.
 */
export function useCreation<Sent extends object, Found extends object>(
  options: CreationOptions<Sent, Found>,
) {
  const { find, valuesOf = (record) => record, show, repeat, isKeyed } = options
  /** Attempts that may have made a record, each with how much this page had read by then. */
  let unclear: { sent: Sent; readings: number }[] = []
  let sentLast = ''
  const isAsking = ref(false)
  const created = shallowRef<{ record: Found; isComplete: boolean }>()
  const CreationDialog = () =>
    h(RepeatedCreationDialog, {
      modelValue: isAsking.value,
      'onUpdate:modelValue': (open: boolean) => (isAsking.value = open),
      isCreated: !!created.value,
      isComplete: created.value?.isComplete,
      onShow: () => show(created.value!.record, created.value!.isComplete),
      onRepeat: createAnyway,
    })
  return { create, forget: () => (unclear = []), CreationDialog }

  /**
   * Ends like a cancelled request when an earlier attempt stands in the way: the dialog says the rest. What `prepare` does,
   * such as sending a file ahead, makes no record.
   */
  async function create<Answer, Prepared = undefined>(
    sent: Sent,
    send: (prepared: Prepared) => Promise<Answer>,
    prepare?: () => Promise<Prepared>,
  ) {
    const text = JSON.stringify(sent)
    if (unclear.length && !(isKeyed && text === sentLast)) await lookForEarlier(sent)
    const prepared = (await prepare?.()) as Prepared
    const readings = answersSoFar()
    sentLast = text
    try {
      const answer = await send(prepared)
      unclear = []
      return answer
    } catch (cause) {
      if (!isCancelled(cause) && failureKind(cause) === 'uncertain') unclear.push({ sent, readings })
      throw cause
    }
  }

  async function lookForEarlier(sent: Sent) {
    for (const attempt of unclear) {
      const records = await find(attempt.sent)
      const record = records?.find(
        (one) =>
          isFirstReadAfter(one, attempt.readings) && isSavedAs(valuesOf(one, attempt.sent), attempt.sent),
      )
      if (records && !record && !isPartOfList(records)) continue
      created.value = record && { record, isComplete: isSavedAs(valuesOf(record, attempt.sent), sent) }
      isAsking.value = true
      throw new DOMException('An earlier attempt may have succeeded', 'AbortError')
    }
  }

  function createAnyway() {
    unclear = []
    void repeat()
  }
}
