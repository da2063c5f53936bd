import type { RouteLocationNamedRaw } from 'vue-router'

interface CatalogueTool {
  id: string
  kind: string
  status: string
  routeName?: string
}

/** Where a tool of the catalogue opens; nothing while it is not ready or needs a centre. */
export function selectedToolRoute(
  id: string,
  tools: readonly CatalogueTool[],
  centerCode: string | number | null | undefined,
): RouteLocationNamedRaw | undefined {
  const tool = tools.find((entry) => entry.id === id && entry.status === 'ready' && entry.routeName)
  if (!tool) return
  const isUtility = tool.kind === 'utility'
  if (!centerCode) return isUtility ? { name: tool.routeName } : undefined
  return {
    name: isUtility ? `Center${tool.routeName}` : tool.routeName,
    params: { code: String(centerCode) },
  }
}
