import { extensionIds } from '../../src/utils/extensions'
import type { Call } from '../core/server'
import { table } from '../core/store'

/** Switched-on extensions by centre. In the sample these are all, except that only the first centre has a homepage. */
export const toolUsage = table(
  'tool usage',
  ({ center }) => usage((tool) => tool !== 'homepage' || center === 'A1'),
  () => usage(() => false),
)
const usage = (isOn: (tool: string) => boolean) =>
  extensionIds.map((tool, index) => ({ id: index + 1, tool, enabled: isOn(tool) }))

export const isToolOn = (call: Call, wanted: string) =>
  call.rows(toolUsage).rows.some(({ tool, enabled }) => tool === wanted && enabled)
