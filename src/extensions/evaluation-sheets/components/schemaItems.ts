import { createRequestId } from '@/utils/requestIdentity'
import type { EvaluationItem, EvaluationItemType } from '../records'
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
