import { table } from '../core/store'

/** Whether a centre has hidden its guide or opened it again. Missing: neither. */
export const startGuides = table<{ id: number; shown?: boolean }>(
  'start guides',
  () => [{ id: 1 }],
  () => [{ id: 1 }],
)
