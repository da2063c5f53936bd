/*
 * Checks the tool catalogue together with what is built on it: the wording for members, search,
 * grouping by usage and favourites. The tests share one catalogue, taken out once below, so the
 * expected ids follow its order.
 */
import { createPinia, setActivePinia } from 'pinia'
import { effectScope } from 'vue'
import { expect, it } from 'vitest'
import '@/core/center/memberTitle'
import { useUserStore } from '@/core/session/userStore'
import { saveMemberTitle } from '@/utils/memberTerminology'
import { extensionIds } from '@/utils/extensions'
import { toolCatalog } from './toolCatalog'
import { matchesCatalog } from './toolSearch'
import { groupToolsByUsage, toolUsageStatus } from './usageCopy'
import { useToolFavorites } from './useToolFavorites'

const { tools, extensions } = toolCatalog
const find = (id: string) => tools.find((tool) => tool.id === id)!

it("uses the centre's current word for members", () => {
  // The catalogue existed before this word was saved, so titles and descriptions must take up the
  // word when they are read.
  setActivePinia(createPinia())
  useUserStore().activeCenter = 'A1'
  saveMemberTitle('A1', '선수')
  expect([find('member-reports').title, find('member-reports').description.slice(0, 10)]).toEqual([
    '선수 리포트',
    '기간과 선수를 선택',
  ])
  // The catalogue has seven tools besides the extensions.
  expect([tools.length, extensions.length]).toEqual([extensionIds.length + 7, extensionIds.length])
})

// Kind, category and query must all match: `PDF` within `documents` finds the certificates but not
// `pdf-organizer`, which the first row finds among all. An empty query excludes nothing.
it.each([
  ['extension', 'all', 'pdf정리', ['pdf-organizer']],
  ['extension', 'documents', 'PDF', ['document-certificates', 'certificates']],
  ['extension', 'events', '무도', ['rank-exam', 'event-participation']],
  ['utility', 'all', '', tools.filter(({ kind }) => kind === 'utility').map(({ id }) => id)],
] as const)('searches the %s catalogue in category %s for "%s"', (kind, category, query, ids) =>
  expect(tools.filter((tool) => matchesCatalog(tool, { kind, category, query })).map(({ id }) => id)).toEqual(
    ids,
  ),
)

it('sorts tools by whether the centre uses them', () => {
  // `certificates` has no entry here, so its use is unknown rather than off. `timer` goes with the
  // utilities, although it has no entry either.
  const usage = { inventory: { enabled: true }, homepage: { enabled: false } }
  const some = [find('homepage'), find('timer'), find('inventory'), find('certificates')]
  expect(groupToolsByUsage(some, usage).map(({ id, tools }) => [id, tools.map((tool) => tool.id)])).toEqual([
    ['active', ['inventory']],
    ['inactive', ['homepage']],
    ['unknown', ['certificates']],
    ['utility', ['timer']],
  ])
  expect(toolUsageStatus(find('homepage'), usage.homepage, true, true)).toMatchObject({ action: '사용 시작' })
})

it("keeps each user's favourites separate, without duplicates or unknown tools", () => {
  // The key ends in the user's id. Of these four entries one remains: the duplicate and the
  // unknown `gone` are dropped, and so is `timer`, although the catalogue has it.
  localStorage.setItem('tool_favorites_v1:7', '["exam-builder","timer","exam-builder","gone"]')
  // The scope stands in for a component, so that the reactive effects of both users can be stopped
  // at the end.
  const scope = effectScope()
  const [own, others] = scope.run(() => [useToolFavorites(7), useToolFavorites(8)])!
  expect([own.favorites.value, others.favorites.value]).toEqual([['exam-builder'], []])
  // Toggling adds `homepage` and removes `exam-builder`, while the list of user 8 stays empty.
  own.toggle('homepage')
  own.toggle('exam-builder')
  expect([own.favorites.value, others.favorites.value]).toEqual([['homepage'], []])
  scope.stop()
})
