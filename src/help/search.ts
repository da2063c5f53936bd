import { ADMIN_ROLES, EMPLOYEE_ROLES } from '@/core/session/roles'
import { DEFAULT_MEMBER_TITLE } from '@/utils/memberTerminology'
import { applyHelpMemberTitle, helpArticles } from './articles'
import type { HelpArticle } from './types'

/**
 * Returns the articles that contain every word of the query, in directory order. Searches the text with the centre's word for
 * its members.
 */
export function searchHelpArticles(
  query: string | undefined,
  category: string = 'all',
  memberTitle = DEFAULT_MEMBER_TITLE,
): HelpArticle[] {
  const words = (query ?? '').toLowerCase().split(/\s+/).filter(Boolean)
  return helpArticles.filter((article) => {
    if (category !== 'all' && article.category !== category) return false
    const text = applyHelpMemberTitle(searchText(article), memberTitle).toLowerCase()
    return words.every((word) => text.includes(word))
  })
}

const searchText = ({ title, summary, displaySummary, keywords, steps, tips }: HelpArticle) =>
  [
    title,
    summary,
    displaySummary,
    ...keywords,
    ...steps.flatMap((step) => [step.title, step.text, step.displayText, ...(step.notes ?? [])]),
    ...tips,
  ].join(' ')

/** Returns the help role of an account's role. */
export function toHelpRole(role: string): string {
  if (ADMIN_ROLES.includes(role)) return 'admin'
  return EMPLOYEE_ROLES.includes(role) ? 'staff' : role
}

/** Returns whether an article is recommended to a role. Visitors without an account see all articles. */
export const isHelpFor = ({ roles }: Pick<HelpArticle, 'roles'>, helpRole: string) =>
  !helpRole || (roles as string[]).includes(helpRole)
