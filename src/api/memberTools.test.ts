import { expect, it } from 'vitest'
import { buildMemberToolMenu, gradeMemberRoute, MEMBER_TOOL_IDS } from './memberTools'

it.each([
  ['admin', { enabled: true, view: true, create: true }, 'view create'],
  ['staff', { enabled: true, view: true, create: false }, 'view'],
  ['instructor', { enabled: true, view: false, create: true }, ''],
  ['admin', { enabled: false, view: true, create: true }, ''],
  ['admin', { enabled: true, view: 'true', create: true }, ''],
  ['driver', { enabled: true, view: true, create: true }, ''],
])('%s granted %o may %j', (role, granted, allowed) => {
  const menu = buildMemberToolMenu(role, { tools: { certificates: granted } })
  const { view, create } = menu.certificates
  expect([view && 'view', create && 'create'].filter(Boolean).join(' ')).toBe(allowed)
  expect(Object.keys(menu)).toEqual([...MEMBER_TOOL_IDS])
  expect(menu.portfolios).toEqual({ view: false, create: false })
})

it.each([
  ['instructor', 'GradeManagement'],
  ['driver', 'GradeResults'],
  ['member', 'GradeResults'],
])('leads the role %s to %s', (role, name) =>
  expect(gradeMemberRoute('A1', 7, role)).toEqual({
    name,
    params: { code: 'A1' },
    query: { member: '7', tab: 'members' },
  }),
)
