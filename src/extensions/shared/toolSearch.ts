import type { ToolDescriptor } from '@/utils/productCatalog'
import { toolCatalog } from './toolCatalog'
import { isUtilityTool } from './usageCopy'

export const normalizeSearch = (value: unknown) =>
  String(value ?? '')
    .toLocaleLowerCase('ko')
    .replace(/\s+/g, '')

/** Returns all texts by which a tool can be found. */
function searchText(tool: ToolDescriptor) {
  const categories = tool.categoryIds.map((id) => toolCatalog.categories.find((one) => one.id === id)?.label)
  const kind = isUtilityTool(tool) ? '편의기능 편의도구' : '확장기능'
  return normalizeSearch(
    [tool.title, tool.description, ...tool.keywords, ...tool.industries, ...categories, kind].join(' '),
  )
}

/**
 * A category contains only its own extensions. In all other views a search finds both extensions and
 * utilities.
 */
export function matchesCatalog(
  tool: ToolDescriptor,
  { kind, category, query }: { kind: 'extension' | 'utility'; category: string; query: string },
) {
  if (
    kind === 'extension' &&
    category !== 'all' &&
    (isUtilityTool(tool) || !tool.categoryIds.includes(category))
  )
    return false
  const wanted = normalizeSearch(query)
  if (wanted) return searchText(tool).includes(wanted)
  return isUtilityTool(tool) === (kind === 'utility')
}
