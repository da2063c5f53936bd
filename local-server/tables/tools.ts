import { table } from '../core/store'
import { EXTENSIONS } from './centers'

const SWITCHED_OFF = ['portfolios', 'seat-lockers', 'tournament-bracket']

/** Which extensions a centre has switched on. */
export const toolUsage = table('tool usage', () =>
  EXTENSIONS.map((tool, index) => ({ id: index + 1, tool, enabled: !SWITCHED_OFF.includes(tool) })),
)
