import { expect, test } from 'vitest'
import {
  createMemoryHistory,
  createRouter,
  type RouteLocationNormalized,
  type RouteRecordRaw,
} from 'vue-router'
import { routesWithoutPages } from '../../tests/routesWithoutPages'
import { extensionIds, extensionPath, extensions } from '@/utils/extensions'
import type { BreadcrumbItem } from './meta'
import { routes } from './routes'

async function open(address: string) {
  const router = createRouter({ history: createMemoryHistory(), routes: routesWithoutPages() })
  await router.push(address)
  return { router, route: router.currentRoute.value }
}

test('uses each route name only once: the router would silently drop the first', () => {
  const names = (records: readonly RouteRecordRaw[]): unknown[] =>
    records.flatMap(({ name, children = [] }) => [...(name ? [name] : []), ...names(children)])
  const all = names(routes)
  expect(all.length).toBeGreaterThan(150)
  expect(all.filter((name, index) => all.indexOf(name) !== index)).toEqual([])
})

test.each([
  ['/reset-password/xyz?next=/login', '/reset-password?next=/login'],
  ['/invite/AbCdEf12', '/select-center?invite=AbCdEf12'],
  ['/center/create', '/select-center/create'],
  ['/center/A1/lesson/my/assignments', '/center/A1/mine/lessons'],
  ['/center/A1/lesson/5/assignment', '/center/A1/extensions/assignments?lesson_context=5'],
  ['/center/A1/lesson/5/assignment/8', '/center/A1/extensions/assignments/8?lesson_context=5'],
  ['/center/A1/calendar', '/center/A1/schedule'],
  ['/center/A1/notices', '/center/A1/notification/inbox?source=platform'],
  ['/center/A1/notices/12', '/center/A1/notification/inbox?source=platform&notice=12'],
  ['/center/A1/platform/notices/12', '/center/A1/notification/inbox?source=platform&notice=12'],
  ['/center/A1/notices/create', '/center/A1/notification/platform/create'],
  ['/center/A1/platform/notices/12/edit', '/center/A1/notification/platform/12/edit'],
  ['/notification', '/notification/inbox'],
  ['/center/A1/homepage/edit?setup=1#top', '/center/A1/extensions/homepage?setup=1#top'],
  ['/center/A1/center/setting/homepage', '/center/A1/extensions/homepage'],
  ['/center/A1/extensions/match-scoring/live?x=1', '/center/A1/utilities/match-scoreboard'],
  ['/center/A1/tools?tab=utility', '/center/A1/utilities'],
  [
    '/center/A1/tools/evaluation-sheets/12?tab=list&member=3&a=1&a=2#h',
    '/center/A1/extensions/evaluation-sheets/12?member=3&a=1&a=2#h',
  ],
  ['/center/A1/extensions/rank-exam', '/404'],
  ['/no/such/page', '/404'],
])('the old address %s leads to %s', async (address, target) => {
  expect((await open(address)).route.fullPath).toBe(target)
})

test.each([
  ['/center/A1/member/create', 'MemberCreate'],
  ['/center/A1/staff/create', 'StaffCreate'],
  ['/center/A1/payment/invoices/create', 'PayssamInvoiceCreate'],
  ['/center/A1/payment/invoices/7', 'PayssamInvoiceDetail'],
  ['/center/A1/knowledge', 'KnowledgeList'],
  ['/center/A1/lesson/5/attendance/user', 'LessonUserAttendance'],
  ['/center/A1/extensions/rank-exams/7', 'RankExamDetail'],
  ['/center/A1/extensions/portfolios/new', 'PortfolioCreate'],
  ['/center/A1/portfolios/7', 'PortfolioResultDetail'],
  ['/center/A1/utilities/nothing', 'CenterUtilityNotFound'],
  ['/utilities/nothing', 'UtilityNotFound'],
  ['/shop/orders/5', 'ShopOrderDetail'],
  ['/center/A1/shop/orders/5', 'CenterShopOrderDetail'],
])('%s opens %s', async (address, name) => {
  expect((await open(address)).route.name).toBe(name)
})

test('opens a page from every breadcrumb link, with the parameters of the address', async () => {
  const { router } = await open('/login')
  const broken: string[] = []
  for (const { path, name, redirect } of router.getRoutes()) {
    if (!name || redirect) continue
    const route = router.resolve(
      path.replace(/:pathMatch\(.*$/, 'nothing').replace(/:(\w+)\??/g, '$1-7'),
    ) as RouteLocationNormalized
    const { breadcrumb } = route.meta
    const trail = typeof breadcrumb === 'function' ? breadcrumb(route) : (breadcrumb ?? [])
    for (const item of trail) {
      const target = linkOf(item, route)
      const { matched } = target === undefined ? route : router.resolve(target)
      const last = matched.at(-1)
      if (!last || last.path === '/:pathMatch(.*)*' || last.redirect)
        broken.push(`${String(name)}: ${JSON.stringify(target)}`)
    }
  }
  expect(broken).toEqual([])
})

test.each(extensionIds)(
  'the extension %s has its listed address, and all its links lead to a page',
  async (id) => {
    const { page, member } = extensions[id]
    const { router, route } = await open(`/center/A1/${extensionPath(id)}`)
    expect(route.name).toBe(page)
    for (const way of [member?.records, member?.results, member?.create?.to])
      if (way)
        expect(router.resolve({ ...way('7'), params: { code: 'A1' } }).matched.length).toBeGreaterThan(1)
  },
)

function linkOf({ link, to }: BreadcrumbItem, route: RouteLocationNormalized) {
  const target = typeof link === 'function' ? link(route) : (link ?? to)
  if (typeof target !== 'string') return target
  return target.replace(/:(\w+)/g, (placeholder, name) => String(route.params[name] ?? placeholder))
}

test('names members in titles by the word of the centre that opens', async () => {
  localStorage.setItem('member_title_A1', '관원')
  const { route } = await open('/center/A1/member/7')
  expect((route.meta.title as (to: typeof route) => string)(route)).toBe('관원 상세')
})

test('keeps the child in the address when going back from results to the list', async () => {
  const { router, route } = await open('/center/A1/grade-results/3?member=12&tab=x')
  const trail = route.meta.breadcrumb as (to: typeof route) => BreadcrumbItem[]
  expect(trail(route).map(({ label }) => label)).toEqual(['성적 이력', '성적표'])
  expect(router.resolve(linkOf(trail(route)[0]!, route)!).fullPath).toBe('/center/A1/grade-results?member=12')
})
