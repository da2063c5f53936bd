import { expect, it } from 'vitest'
import { createMemoryHistory, createRouter, type RouteLocationNormalizedLoaded } from 'vue-router'
import { motionKind } from './usePageMotion'

const empty = { render: () => null }
const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    {
      path: '/center/:code',
      component: empty,
      children: [
        { path: 'member', component: empty },
        { path: 'member/:id', component: empty },
        {
          path: 'prospect',
          component: empty,
          meta: { breadcrumb: [{ label: '회원', link: '/center/:code/member' }, { label: '예비' }] },
        },
        { path: 'still', component: empty, meta: { pageMotion: false } },
      ],
    },
    { path: '/login', component: empty },
  ],
})
const at = (path: string) => router.resolve(path) as unknown as RouteLocationNormalizedLoaded
const layout = at('/center/A1/member').matched[0]
const pathOf = (link: unknown) => String(link)

it.each([
  ['/center/A1/member', '/center/A1/member/15', 'push', 'switch'],
  ['/center/A1/member/15', '/center/A1/member/', 'pop', 'switch'],
  ['/center/A1/member', '/center/A1/prospect', 'push', 'switch'],
  ['/center/A1/member/15', '/center/A1/prospect', 'switch', 'switch'],
  ['/center/A1/member?page=1', '/center/A1/member?page=2', undefined, undefined],
  ['/center/A1/member', '/center/B2/member', undefined, undefined],
  ['/center/A1/member', '/center/A1/still', undefined, undefined],
  ['/center/A1/member', '/login', undefined, undefined],
])('moves from %s to %s: %s on phones, %s elsewhere', (from, to, phone, wide) => {
  const kind = (isPhone: boolean) => motionKind(at(from), at(to), { layout, isPhone, pathOf })
  expect([kind(true), kind(false)]).toEqual([phone, wide])
})
