import { table } from '../core/store'
import type { LostItem } from '../../src/api/lostItems'

export const lostItems = table<LostItem>('lostItems', () => [
  { id: 1, name: '검은 우산', status: 'kept' },
  { id: 2, name: '파란 물통', status: 'kept' },
  { id: 3, name: '왼쪽 장갑', status: 'returned' },
])
