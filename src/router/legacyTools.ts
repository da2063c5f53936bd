/**
 * Returns today's address for one below "/center/<code>/tools", which extensions and utilities once shared.
 * Bookmarks and old messages still use them. Query parameters that still mean something are kept.
 */
export function legacyToolsRedirect(path: string, queryText: string, hash = ''): string {
  const [, center = '', rest = ''] = /^(\/center\/[^/]+)\/tools\/?(.*?)\/?$/.exec(path) ?? []
  const query = new URLSearchParams(queryText)
  const draw = query.get('tool') === 'random-draw' || rest === 'random-draw'
  const utility = draw || query.get('tab') === 'utility'
  query.delete('tab')
  if (utility) query.delete('tool')

  const target = utility ? (draw ? 'utilities/random-draw' : 'utilities') : `extensions/${rest}`
  const search = query.size ? `?${query}` : ''
  return `${center}/${target.replace(/\/$/, '')}${search}${hash}`
}
