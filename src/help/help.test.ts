import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { routesWithoutPages } from '../../tests/routesWithoutPages'
import { applyHelpMemberTitle, helpArticles } from './articles'
import { findHelpArticleByRoute, helpDirectory, type HelpId } from './directory'

it('keeps the article IDs that the server and stored URLs use', () => {
  const { hasRoute } = createRouter({ history: createMemoryHistory(), routes: routesWithoutPages() })
  const missing = helpDirectory.flatMap(({ routeNames }) => routeNames.filter((name) => !hasRoute(name)))
  expect(missing).toEqual([])
  expect(new Set(helpDirectory.map(({ id }) => id)).size).toBe(63)
  // Hash of the articles' ids, order, categories, roles and screens. The server has the same list: change both together.
  const digest = createHash('sha256').update(JSON.stringify(helpDirectory)).digest('hex')
  expect(digest.slice(0, 16)).toBe('d43e1836ac56530b')
})

it.each([
  ['MemberMineLessons', 'core-member-portal'],
  ['LessonList', 'core-lessons'],
  ['StaffDetail', 'core-staff'],
  ['NotificationReservationList', 'core-reservations'],
  ['CenterSetting', 'core-settings'],
  ['ExtensionsList', 'extension-start'],
  [undefined, undefined],
])('explains %s by %s', (route, id) => expect(findHelpArticleByRoute(route)?.id).toBe(id))

const lucide = JSON.parse(readFileSync('node_modules/@iconify-json/lucide/icons.json', 'utf8'))
const iconNames = new Set([...Object.keys(lucide.icons), ...Object.keys(lucide.aliases)])

it.each(helpArticles.map((article) => [article.id, article] as const))('%s can be shown', (id, article) => {
  const { steps, images, keywords, relatedIds } = article
  expect([1, 2, 3, 4, 5, 6, 7]).toContain(steps.length)
  expect(keywords.length > 5 && keywords.length < 22, 'between 6 and 21 keywords').toBe(true)
  expect(relatedIds).not.toContain(id)
  expect(images.filter(({ src }) => !existsSync(`public${src}`))).toEqual([])
  const icons = steps.flatMap(({ diagram }) => diagram?.items ?? []).map(({ icon }) => icon)
  expect(icons.filter((icon) => !iconNames.has(icon.replace('i-lucide-', '')))).toEqual([])
  // Only "{member}" may stand for members, in exactly this spelling.
  const shown = applyHelpMemberTitle(JSON.stringify({ ...article, sourceFiles: [] }), '원생')
  expect(shown).not.toMatch(/[{}]\s*member|관원|수강생/)
})

/** Articles about the screens of another service. */
const WITHOUT_SCREENS: HelpId[] = ['core-popbill-signup']

it('names buttons, menus and tabs exactly as on screen', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter(
    (file) => /\.(vue|ts)$/.test(file) && !/^help|\.test\.ts$/.test(file),
  )
  const source = files.map((file) => readFileSync(`src/${file}`, 'utf8')).join('\n')
  const onScreen = new Set(
    [...source.matchAll(/(?<=['"`>])[^'"`<>]*[가-힣][^'"`<>]*(?=['"`<])/g)].map(([text]) => text.trim()),
  )
  const wrong = helpArticles
    .filter(({ id }) => !WITHOUT_SCREENS.includes(id))
    .flatMap(({ id, ...article }) =>
      [...JSON.stringify(article).matchAll(/‘([^’]+)’/g)].map(([, name]) => ({ id, name: name! })),
    )
    // Skip labels that contain the word for members: they are built at runtime.
    .filter(({ name }) => !name.includes('{member}') && !onScreen.has(name))
  expect(wrong).toEqual([])
})
