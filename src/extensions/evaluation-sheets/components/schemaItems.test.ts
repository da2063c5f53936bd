import { expect, it } from 'vitest'
import { createEvaluationItem } from '../score'
import { changeItemType, copyItem, isComplete, itemProblems } from './schemaItems'

it('copies an item with a new id and a name within the maximum length', () => {
  const items = [{ ...createEvaluationItem(), name: '가'.repeat(80) }, createEvaluationItem()]
  copyItem(items, 0)
  expect(items).toHaveLength(3)
  expect(items[1]!.name).toBe(items[0]!.name)
  expect(items[1]!.id).not.toBe(items[0]!.id)
  expect(items[1]!.options).toEqual(items[0]!.options)
  expect(items[1]!.options).not.toBe(items[0]!.options)
})

it('keeps options when the type changes, and creates some if there are none', () => {
  const item = { ...createEvaluationItem(), options: [] }
  changeItemType(item, 'scale')
  expect(item.options.map(({ label }) => label)).toEqual(['보완 필요', '잘함'])
  const { options } = item
  changeItemType(item, 'score')
  changeItemType(item, 'choice')
  expect(item.options).toBe(options)
})

it('returns an error for each missing field', () => {
  const item = { ...createEvaluationItem(), name: ' ', max: '0.001' }
  expect(itemProblems(item)).toMatchObject({ name: expect.any(String), max: expect.any(String), options: [] })
  Object.assign(item, { name: '품새', type: 'scale' })
  item.options[1]!.label = ''
  expect(itemProblems(item).options).toEqual([undefined, expect.any(String)])
  expect(isComplete({ name: '양식', description: '', show_total: true, items: [item] })).toBe(false)
  changeItemType(item, 'text')
  expect(isComplete({ name: '양식', description: '', show_total: true, items: [item] })).toBe(true)
})
