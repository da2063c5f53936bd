import { table } from '../core/store'
import { EXTENSIONS } from './centers'

/** Which extensions a centre has switched on. */
export const toolUsage = table('tool usage', () =>
  EXTENSIONS.map((tool, index) => ({ id: index + 1, tool, enabled: tool !== 'portfolios' })),
)
