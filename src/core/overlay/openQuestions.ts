import { shallowReactive } from 'vue'
import type { OpenQuestion } from './ask'

/**
 * Open questions, which `AppQuestions` shows above everything else, the latest on top. Kept apart from
 * `useAsk`, so that the first page needn't load it.
 */
export const openQuestions = shallowReactive(new Set<OpenQuestion>())
/** Whether a question is open or still closing. */
export const isAsking = () => openQuestions.size > 0
