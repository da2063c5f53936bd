import { computed, reactive, ref, toRef, watch } from 'vue'
import {
  changeConsultation,
  consultationContent,
  createConsultation,
  readConsultation,
  type Consultation,
  type ConsultationStatus,
} from '@/api/consultations'
import { readMember } from '@/api/members'
import { listTags } from '@/api/tags'
import { createRecordEdits } from '@/composables/recordEdits'
import { useLoad } from '@/composables/useLoad'
import { seoulMinute } from '@/utils/dates'
import { consultedPerson } from './consultationRow'
import { useConsultationTargets } from './useConsultationTargets'

const READ_FAILED = '기존 상담 정보를 불러오지 못했습니다. 다시 시도해 주세요.'

export interface ConsultationSource {
  center: string
  /** The consultation to edit. */
  id?: string
  /** The member preselected in a new consultation. */
  member?: string
}

/** The input of one consultation, and the data that must load before it can be saved. */
export function useConsultationForm({ center, id, member }: ConsultationSource) {
  const now = seoulMinute(new Date())
  const form = reactive(inputOf({}))
  const edits = createRecordEdits<ReturnType<typeof inputOf>>(READ_FAILED, {
    status: '상태',
    scheduled_at: '상담일',
    content: '상담 내용',
    tags: '태그',
  })
  const start = useLoad({
    key: id || member || null,
    read: readStart,
    failure: id ? READ_FAILED : '상담 대상을 확인하지 못했습니다. 다시 조회해 주세요.',
    showsServerReason: true,
  })
  const tags = useLoad({
    key: center,
    read: (_center, signal) => listTags(center, 'consultation', signal),
    failure: '태그를 불러오지 못했습니다. 기존 선택은 유지됩니다.',
  })
  const targets = useConsultationTargets(center, toRef(form, 'target'))
  /** The homepage inquiry that the consultation began with. It makes choosing a person optional. */
  const inquiry = computed(() => start.data.value?.homepage_inquiry)
  /** Whether the form has been filled with the loaded values. Later changes are the user's. */
  const ready = ref(false)

  watch(
    () => !start.loading.value && !start.error.value && !tags.loading.value && targets.hasAnswered,
    (isComplete) => isComplete && (ready.value = true),
  )
  return reactive({ form, start, tags, targets, inquiry, ready, save })

  async function readStart(_key: string, signal: AbortSignal): Promise<Partial<Consultation>> {
    const record = id
      ? await readConsultation(center, id, signal)
      : { member: await readMember(center, member!, signal) }
    if (!signal.aborted) Object.assign(form, inputOf(record))
    return record
  }

  function inputOf(record: Partial<Consultation>) {
    const { status, scheduled_at, homepage_inquiry, tags_detail } = record
    return {
      target: consultedPerson(record),
      status: status || ('reserved' as ConsultationStatus),
      scheduled_at: seoulMinute(scheduled_at) || (homepage_inquiry ? null : now),
      content: consultationContent(record),
      tags: (tags_detail ?? []).map((tag) => String(tag.id)),
    }
  }

  async function save() {
    const input = { ...form, tags: keptTags() }
    const { target, status, scheduled_at, content, tags: chosen } = id ? await currentInput(id, input) : input
    const values = {
      member: target?.type === 'member' ? target.id : null,
      prospect: target?.type === 'prospect' ? target.id : null,
      status,
      scheduled_at: scheduled_at?.replace('T', ' ') || null,
      content,
      tag_ids: chosen.map(Number),
    }
    const key = id ? await changeConsultation(center, id, values) : await createConsultation(center, values)
    if (!key) throw new Error('No id')
    return key
  }

  function currentInput(key: string, input: typeof form) {
    const record = readConsultation(center, key).then(inputOf)
    return edits.mergeWhole(record, input, inputOf(start.data.value!))
  }

  /** Returns the chosen tags without those deleted meanwhile. */
  function keptTags() {
    const known = tags.error.value ? undefined : tags.data.value?.map((tag) => String(tag.id))
    return known ? form.tags.filter((tag) => known.includes(tag)) : form.tags
  }
}
