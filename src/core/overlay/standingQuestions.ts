import { shallowReactive } from 'vue'
import type { StandingQuestion } from './ask'

/**
 * Open questions, which `AppQuestions` shows above everything else, the latest on top. Kept apart from
 * `useAsk`, so that the first page needn't load it.
 */
export const standingQuestions = shallowReactive(new Set<StandingQuestion>())
/** Whether a question is open or still closing. */
export const isAsking = () => standingQuestions.size > 0
