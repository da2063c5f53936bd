import { table } from '../core/store'
import { EXTENSIONS } from './centers'

const SWITCHED_OFF = ['seat-lockers']

/** Which extensions a centre has switched on. Only the first one has a homepage already. */
export const toolUsage = table('tool usage', ({ center }) =>
  EXTENSIONS.map((tool, index) => ({
    id: index + 1,
    tool,
    enabled: !SWITCHED_OFF.includes(tool) && (tool !== 'homepage' || center === 'A1'),
  })),
)
