import { createRequestId } from '@/utils/requestIdentity'
import type { EvaluationItem, EvaluationItemType, EvaluationSchema } from '../records'
import { cloneEvaluationData, createEvaluationOptions } from '../score'

const LONGEST_NAME = 80

/** Changes places with the neighbour above (-1) or below (1). */
export function moveItem<Item>(list: Item[], at: number, by: -1 | 1) {
  list.splice(
    Math.min(at, at + by),
    2,
    ...list.slice(Math.min(at, at + by), Math.max(at, at + by) + 1).reverse(),
  )
}

/** The copy is an item of its own; its options keep what answers store. */
export function copyItem(items: EvaluationItem[], at: number) {
  const copy = cloneEvaluationData(items[at]!)
  items.splice(at + 1, 0, {
    ...copy,
    id: createRequestId(),
    name: `${copy.name} (복사)`.slice(0, LONGEST_NAME),
  })
}

/** Full score and options stay, in case the type is changed back. */
export function changeItemType(item: EvaluationItem, type: EvaluationItemType) {
  item.type = type
  if (['scale', 'choice'].includes(type) && !item.options?.length) item.options = createEvaluationOptions()
}

/** What keeps a form from being used, in words; empty when all is well. */
export function schemaProblem({ name, items }: EvaluationSchema) {
  if (!name.trim()) return '양식 이름을 입력해 주세요.'
  const wrong = items.findIndex((item) => itemProblem(item))
  return wrong < 0 ? '' : `항목 ${wrong + 1}: ${itemProblem(items[wrong]!)}`
}

function itemProblem({ name, type, max, options }: EvaluationItem) {
  if (!name.trim()) return '항목명을 입력해 주세요.'
  if (type === 'score')
    return Number(max) >= 0.01 && Number(max) <= 1000 ? '' : '배점은 0.01부터 1000까지입니다.'
  const isIncomplete = type !== 'text' && options.some(({ label }) => !label.trim())
  return isIncomplete ? '선택지를 모두 입력해 주세요.' : ''
}
