import type { Trip } from '../../src/extensions/trips/records'
import { table } from '../core/store'

export const trips = table<Trip>('trips', () => [
  { id: 1, revision: 1, title: '딸기 농장', date: '2026-05-14', state: 'done' },
  { id: 2, revision: 1, title: '과학관', date: '2026-10-02', state: 'planned' },
])
