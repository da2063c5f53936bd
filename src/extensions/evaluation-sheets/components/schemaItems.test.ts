import { expect, it } from 'vitest'
import { createEvaluationItem } from '../score'
import { changeItemType, copyItem, moveItem } from './schemaItems'

it('copies an item as one of its own, with a name that still fits', () => {
  const items = [{ ...createEvaluationItem(), name: '가'.repeat(80) }, createEvaluationItem()]
  copyItem(items, 0)
  expect(items).toHaveLength(3)
  expect(items[1]!.name).toBe(items[0]!.name)
  expect(items[1]!.id).not.toBe(items[0]!.id)
  expect(items[1]!.options).toEqual(items[0]!.options)
  expect(items[1]!.options).not.toBe(items[0]!.options)
})

it('keeps options through another type, and makes some where there are none', () => {
  const item = { ...createEvaluationItem(), options: [] }
  changeItemType(item, 'scale')
  expect(item.options.map(({ label }) => label)).toEqual(['보완 필요', '잘함'])
  const { options } = item
  changeItemType(item, 'score')
  changeItemType(item, 'choice')
  expect(item.options).toBe(options)
})

it('changes places with a neighbour', () => {
  const list = ['가', '나', '다']
  moveItem(list, 1, -1)
  moveItem(list, 1, 1)
  expect(list).toEqual(['나', '다', '가'])
})
