import { computed, ref, shallowRef, watch } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { copyOf } from '@/utils/copyOf'
import { fieldsOf, itemsBy, mergeRecord, type MergeRules } from '@/utils/mergeRecord'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { eventParticipationApi as api } from './api'
import { newEventDraft, toEditableEvent } from './events'
import type { EventValues, ParticipationEvent } from './records'

const CLOSED = '진행 중인 행사만 수정할 수 있습니다. 행사 상세에서 다시 열어 주세요.'

/** `isUndecided`: the event has no date yet. The typed dates stay in the form, but aren't sent. */
type EventFormValues = EventValues & { isUndecided: boolean }

const RULES: MergeRules<EventFormValues> = {
  title: '행사명',
  kind: '행사 유형',
  start_date: '시작일',
  end_date: '종료일',
  deadline: '접수 마감일',
  owner_id: '담당자',
  location: '장소',
  organizer: '주최',
  application_url: '외부 접수처 주소',
  description: '행사 안내',
  internal_note: '내부 메모',
  options: fieldsOf({}),
  divisions: itemsBy(
    ({ id }) => id,
    ({ name }, place) => name || `참가 부문 ${place + 1}`,
    { id: '', name: '부문명', mode: '참가 방식', fee: '기본 참가비', description: '부문 안내' },
  ),
}

/** Logic of the form for a new or existing event. */
export function useEventForm(code: string, eventId: string) {
  const form = ref<EventFormValues>()
  /** The values that the edits are based on. */
  const begun = ref<EventFormValues>()
  /** The event as last returned by the server. */
  const stored = shallowRef<ParticipationEvent>()
  const changes = createSavesInOrder({
    send: ({
      revision,
      ...values
    }: EventValues & { revision?: number }): Promise<ParticipationEvent | { id: number }> =>
      revision === undefined
        ? api.create(code, values)
        : api.update(code, stored.value!.id, { ...values, revision }),
    async follow(saved, { revision: _revision, ...values }) {
      stored.value = 'revision' in saved ? saved : await api.event(code, saved.id)
      begun.value = { ...copyOf(values), isUndecided: !values.start_date }
    },
  })
  const { data, loading, error, reload } = useLoad({
    key: () => [code, eventId],
    async read(_key, signal) {
      const [settings, event] = await Promise.all([
        api.settings(code, signal),
        eventId ? api.event(code, eventId, signal) : undefined,
      ])
      return { settings, event }
    },
    failure: '행사 정보를 불러오지 못했습니다. 다시 시도해 주세요.',
    showsServerReason: true,
  })
  watch(data, (answer) => {
    stored.value = answer?.event
    form.value = answer && valuesOf(answer.event ?? newEventDraft(answer.settings))
    begun.value = form.value && copyOf(form.value)
    changes.forget()
  })

  return {
    settings: computed(() => data.value?.settings),
    stored,
    loading,
    error,
    reload,
    form,
    isEdited: computed(() => !!form.value && JSON.stringify(form.value) !== JSON.stringify(begun.value)),
    /** Why the event can't be edited now. */
    refusal: computed(() => {
      if (!stored.value) return ''
      if (stored.value.state !== 'active') return CLOSED
      return stored.value.can_edit ? '' : '행사 담당자 또는 관리자만 수정할 수 있습니다.'
    }),
    save: () => changes.save(() => ({ ...payload(), revision: stored.value?.revision })),
    conflict: {
      exists: () => !!stored.value,
      read: () => api.event(code, stored.value!.id),
      take: takeLatest,
    },
  }

  function payload(): EventValues {
    const { isUndecided, ...values } = form.value!
    const divisions = values.divisions.map((division) => ({ ...division, fee: division.fee ?? 0 }))
    return { ...values, divisions, ...(isUndecided && { start_date: null, end_date: null }) }
  }

  /** Loads a colleague's version. With `keepsEdits` the local edits are merged with it. */
  function takeLatest(latest: ParticipationEvent, keepsEdits: boolean) {
    const values = valuesOf(latest)
    const { merged, contested } = keepsEdits
      ? mergeRecord(values, form.value!, begun.value!, RULES)
      : { merged: copyOf(values), contested: [] }
    form.value = merged
    begun.value = values
    stored.value = latest
    return contested
  }
}

const valuesOf = (event: EventValues): EventFormValues => ({
  ...toEditableEvent(event),
  isUndecided: !event.start_date,
})
