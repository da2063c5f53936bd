/** One built-in help article. */
export interface HelpArticle {
  id: string
  /** The screens that it explains. */
  routeNames: string[]
}
/** Earlier articles win where several explain a screen. */
export const helpArticles: HelpArticle[] = []

export const findHelpArticle = (id: unknown) => helpArticles.find((article) => article.id === id)
export const findHelpArticleByRoute = (routeName: unknown) =>
  helpArticles.find(({ routeNames }) => routeNames.includes(String(routeName ?? '')))
