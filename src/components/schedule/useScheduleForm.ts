import { computed, reactive, ref, shallowRef } from 'vue'
import {
  changeEvent,
  createEvent,
  readEvent,
  type CreatedSchedule,
  type ScheduleBody,
  type ScheduleEvent,
} from '@/api/schedule'
import { scheduleErrorMessage } from '@/api/schedulePresentation'
import { createRecordEdits } from '@/composables/recordEdits'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { useNotifications } from '@/core/overlay/notifications'
import {
  bodyOf,
  eventErrors,
  inputOf,
  newEvent,
  type ScheduleErrors,
  type ScheduleInput,
} from './scheduleForm'

const READ_FAILED = '일정을 불러오지 못했습니다.'
const SAVE_FAILED = '저장하지 못했습니다. 다시 시도해 주세요.'

export interface ScheduleSource {
  center: string
  /** The event to edit. */
  id?: string
  /** The date of a new event. */
  date?: string
}
export type ScheduleEditor = ReturnType<typeof useScheduleForm>

/**
 * Groups the start, end and all-day setting into one field: merging only some of them with a colleague's
 * change would give a wrong time.
 */
const partsOf = ({ all_day, start, end, ...others }: ScheduleInput) => ({
  ...others,
  span: { all_day, start, end },
})

/** Logic of the form for a new or existing event. */
export function useScheduleForm(
  { center, id, date }: ScheduleSource,
  saved: (event: ScheduleEvent) => unknown,
) {
  const notify = useNotifications()
  const form = reactive(newEvent(date))
  const errors = ref<ScheduleErrors>({})
  const edits = createRecordEdits<ReturnType<typeof partsOf>>(READ_FAILED, {
    span: '시작일·종료일',
    description: '메모',
  })
  const start = useLoad({
    key: id,
    read: async (key, signal) => {
      const event = await readEvent(center, key, signal)
      if (!signal.aborted) Object.assign(form, inputOf(event))
      return event
    },
    failure: READ_FAILED,
    showsServerReason: true,
  })
  let reason = ''
  const { busy, problem, fields, run } = useWrite(SAVE_FAILED, {
    tell: (_text, kind) => kind !== 'uncertain' && notify.error(reason),
  })
  /**
   * Whether the last request got no response: the event may have been saved, and a second attempt could
   * create it twice.
   */
  const isUncertain = computed(() => problem.value === 'uncertain')
  /** The event, once it has been saved. If the calendar couldn't be opened afterwards, the save button only tries that again. */
  const stored = shallowRef<ScheduleEvent>()

  return reactive({
    form,
    errors,
    start,
    ready: computed(() => !id || !!start.data.value),
    busy,
    isUncertain,
    isSaved: computed(() => !!stored.value),
    save,
  })

  /** Returns `false` if the input has errors. */
  async function save() {
    if (busy.value || isUncertain.value) return true
    if (stored.value) return run(async () => stored.value!, saved)
    errors.value = eventErrors(form)
    if (Object.keys(errors.value).length) return false
    await run(
      () => send().catch(explain),
      (answer) => {
        const event = (stored.value = savedEvent(answer)!)
        const count = 'created' in answer ? `${answer.created}개 일정 ` : ''
        notify.success(id ? '수정 완료' : `${count}등록 완료`)
        return saved(event)
      },
    )
    errors.value = fields.value
    return true
  }

  async function send() {
    const answer = id
      ? await changeEvent(center, id, await changedBody(id))
      : await createEvent(center, bodyOf(form))
    // Without an id it is unknown whether the event was saved.
    if (!savedEvent(answer)) throw new Error('No id')
    return answer
  }

  /** The whole event with the edits. Fields that the server doesn't show this user are left out unless they were edited. */
  async function changedBody(key: string): Promise<Partial<ScheduleBody>> {
    const reading = readEvent(center, key)
    const latest = reading.then((event) => partsOf(inputOf(event)))
    const before = partsOf(inputOf(start.data.value!))
    const { span, ...others } = await edits.mergeWhole(latest, partsOf(form), before)
    const body = bodyOf({ ...form, ...others, ...span })
    const { allDay: all_day, content: description, ...event } = await reading
    const shown = { all_day, description, ...event }
    const isSent = (field: keyof typeof shown & keyof ScheduleBody) =>
      shown[field] !== undefined ||
      edits.hasEdited((one) => one === field || (one === 'span' && field in span))
    return Object.fromEntries(Object.entries(body).filter(([field]) => isSent(field as 'title')))
  }

  async function explain(cause: unknown): Promise<never> {
    reason = await scheduleErrorMessage(cause, SAVE_FAILED)
    throw cause
  }
}

const savedEvent = (answer: CreatedSchedule) => ('id' in answer ? answer : answer.items?.[0])
