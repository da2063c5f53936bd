import { computed, reactive, ref, shallowRef, type Ref } from 'vue'
import { createIdempotentWrite } from '@/composables/idempotentWrite'
import { contestedText } from '@/composables/useRecordConflict'
import { useWrite } from '@/composables/useWrite'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'
import { daysLater } from '@/utils/dates'
import { mergeRecord } from '@/utils/mergeRecord'
import { FAILED } from '../shared/texts'
import { useToolAction } from '@/composables/useToolAction'
import { seatLockersApi as api, type SpaceActionBody } from './api'
import { actionStillAllowed, type SpaceAction, type SpaceUnit } from './records'

/** By default an assignment ends this many days after its first day, so it lasts thirty days. */
const USUAL_DAYS = 29
const CHANGED =
  '회원 배정이나 번호 상태가 변경되었습니다. 입력은 유지했습니다. 취소로 상세에 돌아가 현재 상태에서 작업을 다시 선택해 주세요.'
const TARGET_GONE =
  '이전에 선택한 번호는 더 이상 배정할 수 없습니다. 입력은 유지했습니다. 이동할 번호를 다시 확인해 주세요.'
const RELOADED =
  '최신 정보를 불러왔습니다. 입력한 내용은 유지했습니다. 현재 상태와 기간을 확인한 뒤 처리해 주세요.'

interface ChosenMember {
  id?: number | string
  name?: string
}

/** Form for an action on a locker or seat. After a colleague's change, the input is kept if the action is still possible. */
export function useUnitAction(code: string, unit: Ref<SpaceUnit>, today: () => string) {
  const mode = ref<SpaceAction>()
  const form = reactive({ start_date: '', end_date: '', location: '', label: '', reason: '', note: '' })
  const member = shallowRef<ChosenMember>()
  const target = shallowRef<SpaceUnit>()
  const begun = ref('')
  const isTried = ref(false)
  const written = () => JSON.stringify([form, member.value?.id, target.value?.id])
  let opened = unit.value
  const { isUnsettled, attempt, forget } = createIdempotentWrite((body: SpaceActionBody, request_id) =>
    api.action(code, unit.value.id, { ...body, request_id }),
  )
  const write = useToolAction({ failure: FAILED })
  const { busy, error, problem } = write
  const reading = useWrite(FAILED, { busy, uncertain: false })
  const notice = ref('')
  const changed = ref('')

  const earliestEnd = computed(() => {
    const end = unit.value.assignment?.end_date
    const next = end ? daysLater(end, 1) : ''
    return next > today() ? next : today()
  })
  const problems = computed<Partial<Record<keyof typeof form, string>>>(() => {
    const { start_date: start, end_date: end, location, label, reason } = form
    switch (mode.value) {
      case 'assign':
        return {
          start_date: !start
            ? '시작일을 선택해 주세요.'
            : start > today()
              ? '시작일은 오늘까지 선택할 수 있습니다.'
              : '',
          end_date: end && end < start ? '종료일은 시작일보다 빠를 수 없습니다.' : '',
        }
      case 'extend':
        return { end_date: end >= earliestEnd.value ? '' : `${earliestEnd.value} 이후로 선택해 주세요.` }
      case 'edit':
        return {
          location: location.trim() ? '' : '위치를 입력해 주세요.',
          label: label.trim() ? '' : '번호·이름을 입력해 주세요.',
        }
      case 'block':
        return { reason: reason.trim() ? '' : '사용 불가 사유를 입력해 주세요.' }
      default:
        return {}
    }
  })
  const isChecked = ref(false)
  const isConflict = computed(() => problem.value === 'conflict' || !!changed.value)

  return {
    mode,
    form,
    member,
    target,
    notice,
    earliestEnd,
    busy,
    /** Locks the fields of the form. */
    isLocked: computed(() => busy.value || isUnsettled.value),
    error: computed({
      get: () => reading.error.value || changed.value || error.value,
      set: (sentence) => (error.value = sentence),
    }),
    isConflict,
    /** The action can't be sent yet: a member or unit must be chosen, or the latest data loaded. */
    isWaiting: computed(
      () =>
        isConflict.value ||
        (mode.value === 'assign' && !member.value) ||
        (mode.value === 'move' && !target.value),
    ),
    isDirty: computed(() => !!mode.value && (isTried.value || written() !== begun.value)),
    problems: computed(() => (isChecked.value ? problems.value : {})),
    begin,
    leave,
    send,
    readLatest,
  }

  function begin(action: SpaceAction | undefined) {
    if (busy.value) return
    opened = unit.value
    member.value = target.value = undefined
    notice.value = changed.value = ''
    isChecked.value = isTried.value = false
    write.reset()
    reading.reset()
    forget()
    mode.value = action
    Object.assign(form, valuesOf(unit.value), {
      start_date: today(),
      end_date: daysLater(action === 'extend' ? earliestEnd.value : today(), USUAL_DAYS),
      reason: '',
      ...(action !== 'edit' && { note: '' }),
    })
    begun.value = written()
  }

  /** Closes the form. Reloads the unit if it may have changed meanwhile. */
  async function leave() {
    if (busy.value) return
    begin(undefined)
    if (!write.isOutdated()) return
    await reading.run(
      () => api.unit(code, unit.value.id),
      (latest) => (unit.value = latest),
    )
  }

  async function send(done: () => unknown) {
    isChecked.value = true
    if (isConflict.value || Object.values(problems.value).some(Boolean)) return
    notice.value = ''
    isTried.value = true
    await write.act(() => attempt(body), done)
  }

  function body(): SpaceActionBody {
    const { start_date, end_date, location, label, reason, note } = form
    const { revision, assignment } = unit.value
    const action = mode.value!
    const of = { assignment_id: assignment?.id }
    const fields: Partial<Record<SpaceAction, object>> = {
      assign: { member_id: member.value?.id, start_date, end_date: end_date || null },
      extend: { ...of, end_date },
      move: { ...of, target_id: target.value?.id, target_revision: target.value?.revision },
      return: of,
      edit: { location, label },
      block: { reason },
    }
    return { action, revision, note, ...fields[action] }
  }

  /** Loads the latest data after a colleague's change. Keeps the input if the action is still possible. */
  async function readLatest() {
    const chosen = target.value
    await reading.run(
      () => Promise.all([api.unit(code, unit.value.id), chosen && api.unit(code, chosen.id)]),
      ([latest, place]) => {
        const before = unit.value
        let contested: string[] = []
        unit.value = latest
        if (!actionStillAllowed(mode.value!, opened, latest))
          return void (changed.value = applyCurrentMemberTitle(CHANGED))
        if (mode.value === 'edit') {
          const { location, label, note } = form
          const edits = mergeRecord(valuesOf(latest), { location, label, note }, valuesOf(before), {
            location: '위치',
            label: '번호·이름',
            note: '메모',
          })
          Object.assign(form, edits.merged)
          ;({ contested } = edits)
        }
        const isFree = place?.state === 'available' && !place.archived
        target.value = isFree ? place : undefined
        notice.value = [chosen && !isFree ? TARGET_GONE : RELOADED, contestedText(contested)]
          .filter(Boolean)
          .join(' ')
        changed.value = ''
        write.reset()
      },
    )
  }
}

const valuesOf = ({ location, label, note }: SpaceUnit) => ({ location, label, note })
