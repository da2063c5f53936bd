import { expect, it } from 'vitest'
import { selectedToolRoute } from './toolRoute'

const tools = [
  { id: 'random-draw', kind: 'utility', status: 'ready', routeName: 'RandomDraw' },
  { id: 'inventory', kind: 'extension', status: 'ready', routeName: 'Inventory' },
  { id: 'later', kind: 'extension', status: 'coming-soon', routeName: 'Later' },
  { id: 'nowhere', kind: 'extension', status: 'ready' },
]

it.each([
  ['random-draw', 'AB12CD', { name: 'CenterRandomDraw', params: { code: 'AB12CD' } }],
  ['random-draw', '', { name: 'RandomDraw' }],
  ['inventory', 'AB12CD', { name: 'Inventory', params: { code: 'AB12CD' } }],
  ['inventory', '', undefined],
  ['later', 'AB12CD', undefined],
  ['nowhere', 'AB12CD', undefined],
  ['unknown', 'AB12CD', undefined],
])('%s in centre "%s"', (id, center, expected) => {
  expect(selectedToolRoute(id, tools, center)).toEqual(expected)
})
