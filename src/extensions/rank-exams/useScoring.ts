import { computed, ref, shallowRef, type Ref } from 'vue'
import { useWrite } from '@/composables/useWrite'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { answerFields } from '@/core/refusal'
import { copyOf } from '@/utils/copyOf'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { useRecordConflict } from '@/composables/useRecordConflict'
import { rankExamsApi as api, readEntry, type ScoreBody } from './api'
import type { RankExamEntry, RubricItem } from './records'
import { isScoreHeld, mergeScoreForm, scoreForm } from './score'

/**
 * Form for one candidate's scores. The server doesn't support idempotency keys: after a request without a response, the record is
 * loaded to see whether the scores were saved. Only other people's changes count as a conflict.
 */
export function useScoring(options: {
  code: string
  exam: number
  entry: RankExamEntry
  isCorrecting: boolean
  /** Called with the server's latest record. */
  saved: (entry: RankExamEntry) => unknown
  /** Called if the result was finalized meanwhile and can't be scored any more. */
  closed: () => unknown
}) {
  const { code, exam, entry, isCorrecting, saved, closed } = options
  const form = ref(scoreForm(entry))
  /** The values as last saved. */
  const base = shallowRef(copyOf(form.value))
  const isDirty = computed(() => JSON.stringify(form.value) !== JSON.stringify(base.value))
  const missing = ref<Pick<RubricItem, 'id' | 'name'>[]>([])

  const write = useWrite('채점을 저장하지 못했습니다. 다시 시도해 주세요.', {
    uncertain: UNCERTAIN_BUT_REPEATABLE,
  })
  const read = () => readEntry(code, exam, entry.id)
  const bodyOf = (submit: boolean, from = form.value): ScoreBody => ({
    ...from,
    submit,
    action: isCorrecting ? 'correct' : 'score',
  })
  const saves = createSavesInOrder<ScoreBody, RankExamEntry>({
    send: (body) => api.saveEntry(code, exam, entry.id, body),
    read,
    isHeld: isScoreHeld,
    follow: ({ revision }) => follow(revision),
  })
  const conflict = useRecordConflict<RankExamEntry>(write, {
    read,
    isShownFirst: true,
    take(latest, keepsEdits) {
      const now = scoreForm(latest)
      form.value = keepsEdits ? mergeScoreForm(now, form.value, base.value) : copyOf(now)
      base.value = now
      missing.value = []
      saves.forget()
      saved(latest)
      if (latest.finalized_at && !isCorrecting) closed()
    },
  })

  return {
    form: form as Ref<ReturnType<typeof scoreForm>>,
    isDirty,
    busy: write.busy,
    error: write.error,
    missing,
    conflict,
    hasConflict: computed(() => conflict.isWaiting),
    save,
    photoChanged,
    /** Called when a photo upload may have changed the record's revision. */
    photoUnclear: () => saves.doubt(bodyOf(false, base.value)),
  }

  async function save(submit: boolean, done: (answer: RankExamEntry) => unknown) {
    if (conflict.isWaiting) return
    missing.value = []
    const sent = copyOf(form.value)
    await write.run(
      () => saves.save(() => bodyOf(submit)).catch(takeMissing),
      (answer) => {
        form.value.revision = answer.revision
        base.value = { ...sent, revision: answer.revision }
        saved(answer)
        return done(answer)
      },
    )
  }

  function takeMissing(cause: unknown): never {
    const { missing: items } = answerFields(cause)
    if (Array.isArray(items)) missing.value = items
    throw cause
  }

  function follow(revision: number) {
    form.value.revision = revision
    base.value = { ...base.value, revision }
  }

  /**
   * Bases the next save on the new revision after a photo change. If a colleague has changed the scores as well, the old
   * revision is kept, so that the server refuses the save and the conflict is shown.
   */
  function photoChanged(answer: RankExamEntry) {
    if (isScoreHeld(answer, bodyOf(false, base.value))) follow(answer.revision)
    saved(answer)
  }
}
