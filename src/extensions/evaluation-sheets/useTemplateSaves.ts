import { shallowRef, type Ref } from 'vue'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { useRecordConflict } from '@/composables/useRecordConflict'
import { ClientError } from '@/utils/clientError'
import { copyOf } from '@/utils/copyOf'
import { itemsBy, mergeRecord, type MergeRules } from '@/utils/mergeRecord'
import { evaluationSheetsApi as api } from './api'
import type { EvaluationItem, EvaluationSchema, EvaluationTemplate } from './records'

const GONE = '양식을 찾지 못했습니다. 목록을 다시 확인해 주세요.'

/** Saves a template for evaluations, an existing or a new one. */
export function useTemplateSaves(code: string, template?: EvaluationTemplate) {
  /** The template as last returned by the server. */
  const known = shallowRef(template)
  const { save, forget } = createSavesInOrder({
    send: ({ id, ...body }: ReturnType<typeof bodyOf>) => api.saveTemplate(code, id, body),
    follow: (stored) => (known.value = stored),
  })
  return {
    known,
    save: (changes: { schema: EvaluationSchema } | { archived: boolean }) => save(() => bodyOf(changes)),
    /** Forgets an earlier save without a response. */
    forget,
    /** Makes the next save create a new template. */
    begin() {
      known.value = undefined
      forget()
    },
    /** Merges the edits after a colleague has saved the same template first. */
    conflictOf: (write: Parameters<typeof useRecordConflict>[0], schema: Ref<EvaluationSchema>) =>
      useRecordConflict<EvaluationTemplate>(write, {
        exists: () => !!known.value,
        read: readLatest,
        take(latest) {
          const { merged, contested } = mergeRecord(latest.schema, schema.value, known.value!.schema, RULES)
          schema.value = merged
          known.value = copyOf(latest)
          return contested
        },
      }),
  }

  function bodyOf(changes: { schema?: EvaluationSchema; archived?: boolean }) {
    const { id, revision } = known.value ?? {}
    return { id, ...changes, revision }
  }

  async function readLatest() {
    const latest = (await api.templates(code, true)).find(({ id }) => id === known.value!.id)
    if (!latest) throw new ClientError(GONE)
    return latest
  }
}

const RULES: MergeRules<EvaluationSchema> = {
  name: '양식 이름',
  description: '양식 안내',
  items: itemsBy<EvaluationItem>(
    ({ id }) => id,
    ({ name }, place) => name || `항목 ${place + 1}`,
    {
      id: '',
      name: '항목명',
      description: '평가 기준',
      type: '입력 방식',
      max: '배점',
      options: itemsBy(
        ({ value }) => value,
        ({ label }, place) => label || `선택지 ${place + 1}`,
        { value: '', label: '', description: '선택 기준' },
      ),
    },
  ),
}
