/*
 * Checks what a role may do with a member's tools and where links and notifications lead.
 * Permissions come from the role together with the server's answer, and a notification gives a
 * route only if its type, centre code and id all pass; otherwise the result is `undefined`.
 */
import { expect, it } from 'vitest'
import {
  buildMemberToolMenu,
  evaluationAlertRoute,
  examAlertRoute,
  gradeAlertRoute,
  memberToolRoute,
  reportAlertRoute,
} from './memberTools'

// Creating depends on viewing: with `view: false` and `create: true` nothing is allowed. The text
// 'true' doesn't count as a permission either.
it.each([
  ['admin', { enabled: true, view: true, create: true }, 'view create'],
  ['staff', { enabled: true, view: true, create: false }, 'view'],
  ['instructor', { enabled: true, view: false, create: true }, ''],
  ['admin', { enabled: false, view: true, create: true }, ''],
  ['admin', { enabled: true, view: 'true', create: true }, ''],
  ['driver', { enabled: true, view: true, create: true }, ''],
])('%s granted %o may %j', (role, granted, allowed) => {
  const menu = buildMemberToolMenu(role, { tools: { certificates: granted } })
  const { view, create } = menu.certificates!
  expect([view && 'view', create && 'create'].filter(Boolean).join(' ')).toBe(allowed)
  // A tool that the answer leaves out is still in the menu, with both permissions off.
  expect(menu.portfolios).toEqual({ view: false, create: false })
})

it.each([
  ['instructor', 'GradeManagement'],
  ['driver', 'GradeResults'],
  ['member', 'GradeResults'],
])('leads the role %s to %s', (role, name) =>
  expect(memberToolRoute('grade-management', 'A1', 7, role)).toEqual({
    name,
    params: { code: 'A1' },
    query: { member: '7', tab: 'members' },
  }),
)

/**
 * Mixed case on purpose: the id must reach the route unchanged.
 */
const ID = '3F2b8c1e-5d47-4a90-9c36-7e1f0a2b4d51'
const EVALUATION = { name: 'EvaluationResults', params: { code: 'SAE501', entryId: '12' } }
// Evaluation ids are whole numbers from 1, as number or text, so 12 and '12' give the same route.
// '012' is refused, and so is 2 ** 53, which is just above the largest safe integer. A
// `center_code` in a row replaces the default one, because it is spread last.
it.each([
  [evaluationAlertRoute, 'evaluation', { entry_id: 12 }, EVALUATION],
  [evaluationAlertRoute, 'evaluation', { entry_id: '12' }, EVALUATION],
  [evaluationAlertRoute, 'grade', { entry_id: 12 }, undefined],
  [evaluationAlertRoute, 'evaluation', { entry_id: '012' }, undefined],
  [evaluationAlertRoute, 'evaluation', { entry_id: 0 }, undefined],
  [evaluationAlertRoute, 'evaluation', { entry_id: 2 ** 53 }, undefined],
  [evaluationAlertRoute, 'evaluation', { entry_id: 12, center_code: 'SAE50' }, undefined],
  [evaluationAlertRoute, 'evaluation', { entry_id: 12, center_code: '../../' }, undefined],
  [
    gradeAlertRoute,
    'grade',
    { entry_id: ID },
    { name: 'GradeResults', params: { code: 'SAE501', entryId: ID } },
  ],
  [gradeAlertRoute, 'grade', { entry_id: 12 }, undefined],
  [reportAlertRoute, 'member_report', { entry_id: `${ID}0` }, undefined],
  [reportAlertRoute, 'member_report', null, undefined],
])('%o: a notification about %s with %o leads to %o', (routeOf, alert_type, data, route) =>
  expect(routeOf({ alert_type, data: data && { center_code: 'SAE501', ...data } })).toEqual(route),
)

it('an exam opens in its own centre only', () => {
  const item = { alert_type: 'exam', data: { center_code: 'SAE501', participant_id: ID } }
  expect(examAlertRoute(item, 'SAE501')?.params).toEqual({ code: 'SAE501', participantId: ID })
  expect(examAlertRoute(item, 'SAE502')).toBeUndefined()
  // Without data there is no route, even though the missing code and the missing centre are both
  // undefined.
  expect(examAlertRoute({ alert_type: 'exam', data: null }, undefined)).toBeUndefined()
})
