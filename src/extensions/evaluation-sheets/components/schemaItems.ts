import { createRequestId } from '@/utils/requestIdentity'
import { isWithin } from '../../shared/points'
import type { EvaluationItem, EvaluationItemType, EvaluationSchema } from '../records'
import { cloneEvaluationData, createEvaluationOptions } from '../score'

const LONGEST_NAME = 80

/** Copies an item and gives the copy an id of its own. The values of its options stay the same. */
export function copyItem(items: EvaluationItem[], at: number) {
  const copy = cloneEvaluationData(items[at]!)
  items.splice(at + 1, 0, {
    ...copy,
    id: createRequestId(),
    name: `${copy.name} (복사)`.slice(0, LONGEST_NAME),
  })
}

/** Changes the type of an item. Keeps maximum score and options, in case the user changes it back. */
export function changeItemType(item: EvaluationItem, type: EvaluationItemType) {
  item.type = type
  if (['scale', 'choice'].includes(type) && !item.options?.length) item.options = createEvaluationOptions()
}

const REQUIRED = '필수 항목입니다.'
export const textProblem = (text: string) => (text.trim() ? undefined : REQUIRED)

/** Returns the errors of an item by field. `options` has one entry for each option. */
export function itemProblems({ name, type, max, options }: EvaluationItem) {
  const hasOptions = type === 'scale' || type === 'choice'
  return {
    name: textProblem(name),
    max:
      type !== 'score' || isWithin(max, 0.01, 1000)
        ? undefined
        : '0.01부터 1000까지 0.01 단위로 입력해 주세요.',
    options: hasOptions ? options.map(({ label }) => textProblem(label)) : [],
  }
}

export const isComplete = ({ name, items }: EvaluationSchema) =>
  !textProblem(name) && !items.some((item) => Object.values(itemProblems(item)).flat().some(Boolean))
