import { shallowRef } from 'vue'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { evaluationSheetsApi as api } from './api'
import type { EvaluationSchema, EvaluationTemplate } from './records'

/** Saves one form for evaluations: that of the server, or a new one. */
export function useTemplateSaves(code: string, template?: EvaluationTemplate) {
  /** As the server is known to have it. */
  const known = shallowRef(template)
  const { save, forget } = createSavesInOrder({
    send: ({ id, ...body }: ReturnType<typeof bodyOf>) => api.saveTemplate(code, id, body),
    follow: (stored) => (known.value = stored),
  })
  return {
    known,
    save: (changes: { schema: EvaluationSchema } | { archived: boolean }) => save(() => bodyOf(changes)),
    /** An earlier save without an answer no longer counts. */
    forget,
    /** The next save makes a new one. */
    begin() {
      known.value = undefined
      forget()
    },
  }

  function bodyOf(changes: { schema?: EvaluationSchema; archived?: boolean }) {
    const { id, revision } = known.value ?? {}
    return { id, ...changes, revision }
  }
}
