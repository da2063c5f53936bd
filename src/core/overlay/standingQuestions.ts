import { shallowReactive } from 'vue'
import type { StandingQuestion } from './ask'

/** What `AppQuestions` shows above everything else, the latest on top. Apart from `useAsk`, which the first page doesn't wait for. */
export const standingQuestions = shallowReactive(new Set<StandingQuestion>())
/** Whether one is open, or just going. */
export const isAsking = () => standingQuestions.size > 0
