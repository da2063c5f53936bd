import { computed, ref, shallowRef } from 'vue'
import type { LocationQuery } from 'vue-router'
import type { LessonMember } from '@/api/lessons'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { useLoad } from '@/composables/useLoad'
import { queryValue } from '@/utils/queryValue'
import { evaluationSheetsApi as api, type NewEvaluation } from './api'
import { mergeNames } from './evaluationNames'
import type { Evaluation, EvaluationRecipient, EvaluationSchema, EvaluationSettings } from './records'
import { createEvaluationSchema } from './score'

const LONGEST_TITLE = 100
const CUSTOM = 'custom'

export interface EvaluationFormValues {
  title: string
  date: string
  /** `custom`, `template:<id>` or `example:<id>`. */
  criteria: string
  schema: EvaluationSchema
  saveAsTemplate: boolean
  lessonIds: number[]
  recipients: EvaluationRecipient[]
}

/** Logic of the form for a new evaluation, based on a template, an earlier evaluation or one member. */
export function useEvaluationForm(code: string, query: LocationQuery) {
  const form = ref<EvaluationFormValues>()
  /** The evaluation, if a request without a response has created it. */
  const stored = shallowRef<Evaluation>()
  const saves = createSavesInOrder({
    send: ({ revision, ...values }: NewEvaluation & { revision?: number }) =>
      revision === undefined
        ? api.create(code, values)
        : api.update(code, stored.value!.id, { revision, title: values.title, date: values.date }),
    follow: (saved) => void (stored.value = saved),
    lasting: ({ title: _title, date: _date, revision: _revision, ...values }) => values,
  })
  const { data, loading, error, reload } = useLoad({
    key: code,
    read: start,
    failure: '평가 등록 화면을 불러오지 못했습니다. 다시 시도해 주세요.',
    showsServerReason: true,
  })
  const settings = computed(() => data.value?.settings)
  const templates = ref<{ id: number; revision: number; schema: EvaluationSchema }[]>([])
  const choices = computed(() => [
    { value: CUSTOM, label: '직접 구성', schema: undefined },
    ...templates.value.map(({ id, schema }) => ({ value: `template:${id}`, label: schema.name, schema })),
    ...(settings.value?.examples ?? []).map(({ id, schema }) => ({
      value: `example:${id}`,
      label: `예시 · ${schema.name}`,
      schema,
    })),
  ])
  return {
    form,
    settings,
    source: computed(() => data.value?.source),
    templates,
    choices,
    loading,
    error,
    reload,
    recipientsOf,
    /**
     * Locks the members and criteria after a request without a response: it may have created the evaluation
     * with them.
     */
    isFixed: saves.isFixed,
    note: saves.note,
    save: () => saves.save(() => ({ ...creationOf(form.value!), revision: stored.value?.revision })),
    conflict: {
      exists: () => !!stored.value,
      read: () => api.evaluation(code, stored.value!.id),
      take: takeLatest,
    },
  }

  async function start(center: string, signal: AbortSignal) {
    form.value = undefined
    stored.value = undefined
    saves.forget()
    const settings_ = await api.settings(center, signal)
    if (!settings_.permissions.write) return { settings: settings_, source: undefined }
    templates.value = await api.templates(center, false, signal)
    const copy = queryValue(query, 'copy')
    const source = copy ? await api.evaluation(center, copy, signal) : undefined
    const recipients = await firstRecipients(settings_, source, signal)
    const template = templates.value.find(({ id }) => String(id) === queryValue(query, 'template'))
    if (!signal.aborted)
      form.value = {
        title: source ? `${source.title} (새 평가)`.slice(0, LONGEST_TITLE) : '',
        date: settings_.today,
        criteria: template ? `template:${template.id}` : 'example:general',
        schema: createEvaluationSchema(),
        saveAsTemplate: false,
        lessonIds: [],
        recipients,
      }
    return { settings: settings_, source }
  }

  /** Returns the members of the copied evaluation, or the member in the address. */
  async function firstRecipients(
    { is_admin, membership_id, staff }: EvaluationSettings,
    source: Evaluation | undefined,
    signal: AbortSignal,
  ): Promise<EvaluationRecipient[]> {
    const member = queryValue(query, 'member')
    if (!source) {
      const found = member ? (await api.members(code, { member }, signal)).results : []
      return found.map(({ id, name }) => ({ member_id: id, name, evaluator_id: membership_id }))
    }
    const recipients: EvaluationRecipient[] = []
    for (let page = 1; ; page++) {
      const { results, count } = await api.entries(code, source.id, { page, page_size: 100 }, signal)
      for (const { member_id, member_name: name, evaluator_id } of results) {
        // The user takes over from evaluators who have left the centre.
        const evaluator = is_admin && staff.find(({ id }) => id === evaluator_id)
        recipients.push({ member_id, name, evaluator_id: evaluator ? evaluator.id : membership_id })
      }
      if (!results.length || page * 100 >= count) return recipients
    }
  }

  function recipientsOf(members: LessonMember[]): EvaluationRecipient[] {
    const evaluator_id = settings.value!.membership_id
    return members.map(({ id, name }) => ({ member_id: Number(id), name, evaluator_id }))
  }

  function takeLatest(latest: Evaluation) {
    const { merged, contested } = mergeNames(latest, form.value!, stored.value!)
    Object.assign(form.value!, merged)
    stored.value = latest
    return contested
  }

  /** Builds the request's body. It names the source of the criteria, or contains them if they are custom. */
  function creationOf({ title, date, criteria, schema, lessonIds, recipients }: EvaluationFormValues) {
    const values = {
      lesson_ids: lessonIds,
      title,
      date,
      recipients: recipients.map(({ member_id, evaluator_id }) => ({
        member_id,
        evaluator_id: Number(evaluator_id),
      })),
    }
    const [kind, id] = criteria.split(':')
    const source = data.value?.source
    if (source) return { ...values, copy_from: source.id } satisfies NewEvaluation
    if (kind === 'example') return { ...values, example_id: id! } satisfies NewEvaluation
    const template = templates.value.find((one) => kind === 'template' && String(one.id) === id)
    return template
      ? ({
          ...values,
          template_id: template.id,
          template_revision: template.revision,
        } satisfies NewEvaluation)
      : ({ ...values, schema } satisfies NewEvaluation)
  }
}
