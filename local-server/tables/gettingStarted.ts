import { table } from '../core/store'

/** Whether a centre's guide was hidden or called back; nothing before either. */
export const startGuides = table<{ id: number; shown?: boolean }>(
  'start guides',
  () => [{ id: 1 }],
  () => [{ id: 1 }],
)
