/*
 * Checks how breadcrumb steps get their labels and links from a route, and what is shown without
 * any steps.
 */
import { expect, it } from 'vitest'
import type { RouteLocationNormalizedLoaded } from 'vue-router'
import { breadcrumbTrail } from './breadcrumbs'

const route = (meta: object) =>
  ({ params: { code: 'A/1' }, meta }) as unknown as RouteLocationNormalizedLoaded

it('fills links from the route and leaves unknown parameters as written', () => {
  // Only placeholders in a written link are encoded, `A/1` to `A%2F1`; the result of a link
  // function has none and stays unchanged.
  const trail = breadcrumbTrail(route({}), [
    { label: () => '회원', link: '/center/:code/member/:id' },
    { label: '수정', link: (at) => `/center/${at.params.code}` },
  ])
  expect(trail.map(({ label, to }) => [label, to])).toEqual([
    ['회원', '/center/A%2F1/member/:id'],
    ['수정', '/center/A/1'],
  ])
})

it('falls back to the title of the route', () => {
  expect(breadcrumbTrail(route({ title: '회원' }))).toMatchObject([{ label: '회원' }])
  expect(breadcrumbTrail(route({}))).toEqual([])
})
