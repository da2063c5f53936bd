import type { RouteLocationNamedRaw } from 'vue-router'

interface CatalogueTool {
  id: string
  kind?: string
  status: string
  routeName?: string | null
}

/** Returns the page of a tool, or `undefined` if it isn't available yet or needs a centre. */
export function selectedToolRoute(
  id: string,
  tools: readonly CatalogueTool[],
  centerCode: string | number | null | undefined,
): RouteLocationNamedRaw | undefined {
  const { routeName: name, kind } =
    tools.find((entry) => entry.id === id && entry.status === 'ready' && entry.routeName) ?? {}
  if (!name) return
  const isUtility = kind === 'utility'
  if (!centerCode) return isUtility ? { name } : undefined
  return {
    name: isUtility ? `Center${name}` : name,
    params: { code: String(centerCode) },
  }
}
