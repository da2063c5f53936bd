import { failureKind, isCancelled } from '@/core/errors'
import { answersSoFar, isFirstReadAfter, isPartOfList } from '@/core/firstReadings'
import { useAsk } from '@/core/overlay/ask'
import { isSavedAs } from '@/utils/isSavedAs'

export interface CreationOptions<Sent, Found> {
  /**
   * Loads the records that may include one created by an earlier request without a response. Returns `undefined` if the user may
   * not see all of them.
   */
  find: (sent: Sent) => Promise<Found[] | undefined>
  /** Returns a record's values in the format of the request. Take values that the record doesn't have from `attempt`. */
  valuesOf?: (record: Found, attempt: Sent) => object
  /**
   * Opens the record that an earlier request without a response has created. `isComplete`: it holds all current values of the
   * form.
   */
  show: (record: Found, isComplete: boolean) => unknown
  /** Saves the form again, after the user has decided to create another record. */
  repeat: () => unknown
  /** The server recognises an unchanged request by its key. The search for an earlier record is only needed after an edit. */
  isIdempotent?: boolean
}

const CREATED = '앞서 저장한 내용이 등록되어 있어 다시 등록하지 않았습니다.'

/**
 * Creates records without duplicates, for servers that don't recognise a repeated request (or only an unchanged one). After an
 * attempt without a clear response, the next one first looks for a new record with exactly the sent values. If there is one,
 * nothing is sent, and a question offers to open it.
 */
export function useCreateOnce<Sent extends object, Found extends object>(
  options: CreationOptions<Sent, Found>,
) {
  const { find, valuesOf = (record) => record, show, repeat, isIdempotent } = options
  /**
   * Requests that may have created a record. `readings`: number of responses received before the request. Records in them are
   * older, so none of them is the created one.
   */
  let unclear: { sent: Sent; readings: number }[] = []
  let sentLast = ''
  const ask = useAsk()
  return { create, forget: () => (unclear = []) }

  /**
   * Rejects with an `AbortError` when an earlier attempt may have created the record; the user is asked then. `prepare` runs
   * before, for example to upload a file, and must not create the record.
   */
  async function create<Answer, Prepared = undefined>(
    sent: Sent,
    send: (prepared: Prepared) => Promise<Answer>,
    prepare?: () => Promise<Prepared>,
  ) {
    const text = JSON.stringify(sent)
    if (unclear.length && !(isIdempotent && text === sentLast)) await lookForEarlier(sent)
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
      const found = records?.filter(
        (one) =>
          isFirstReadAfter(one, attempt.readings) && isSavedAs(valuesOf(one, attempt.sent), attempt.sent),
      )
      if (records && !found?.length && !isPartOfList(records)) continue
      // If several records match, a colleague has created one of them, and it is unknown which.
      const record = found?.length === 1 ? found[0] : undefined
      void (record ? lead(record, isSavedAs(valuesOf(record, attempt.sent), sent)) : askToRepeat())
      throw new DOMException('An earlier attempt may have succeeded', 'AbortError')
    }
  }

  async function lead(record: Found, isComplete: boolean) {
    const isWanted = await ask({
      title: '이미 등록되어 있습니다',
      message: isComplete ? CREATED : `${CREATED}\n그 뒤에 바꾼 내용은 저장되지 않았습니다.`,
      confirmText: '등록된 내용 보기',
      cancelText: '닫기',
      other: isComplete ? undefined : { label: '지금 입력한 내용을 새로 등록', choose: createAnyway },
    })
    if (isWanted) show(record, isComplete)
  }

  async function askToRepeat() {
    const isWanted = await ask({
      title: '다시 등록할까요?',
      message: '앞서 저장한 내용이 이미 등록되었을 수 있습니다. 다시 등록하면 두 번 등록될 수 있습니다.',
      confirmText: '다시 등록',
    })
    if (isWanted) createAnyway()
  }

  function createAnyway() {
    unclear = []
    void repeat()
  }
}
