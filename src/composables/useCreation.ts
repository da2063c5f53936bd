import { failureKind, isCancelled } from '@/core/errors'
import { answersSoFar, isFirstReadAfter, isPartOfList } from '@/core/firstReadings'
import { useAsk } from '@/core/overlay/ask'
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

const CREATED = '앞서 저장한 내용이 등록되어 있어 다시 등록하지 않았습니다.'

/**
 * Creates records whose request the server would not know again: it has no key, or another one after each edit. After an
 * attempt without a clear answer the next one looks first whether a single record has come that holds exactly what was
 * sent: then nothing is sent or changed, and a question leads there.
 */
export function useCreation<Sent extends object, Found extends object>(
  options: CreationOptions<Sent, Found>,
) {
  const { find, valuesOf = (record) => record, show, repeat, isKeyed } = options
  /** Attempts that may have made a record, each with how much this page had read by then. */
  let unclear: { sent: Sent; readings: number }[] = []
  let sentLast = ''
  const ask = useAsk()
  return { create, forget: () => (unclear = []) }

  /**
   * Ends like a cancelled request when an earlier attempt may have made the record: a question to the user takes over. `prepare`,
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
      const found = records?.filter(
        (one) =>
          isFirstReadAfter(one, attempt.readings) && isSavedAs(valuesOf(one, attempt.sent), attempt.sent),
      )
      if (records && !found?.length && !isPartOfList(records)) continue
      // Of several that fit, a colleague has made one, and which can't be told.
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
