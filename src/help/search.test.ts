import { expect, it } from 'vitest'
import { applyHelpMemberTitle, helpArticles } from './articles'
import { isHelpFor, searchHelpArticles, toHelpRole } from './search'

const ids = (...search: Parameters<typeof searchHelpArticles>) =>
  searchHelpArticles(...search).map(({ id }) => id)
const all = helpArticles.map(({ id }) => id)

it('lists a category in directory order without search words', () => {
  expect(ids(' \n ')).toEqual(all)
  expect(ids(undefined, 'account')).toEqual(
    helpArticles.filter(({ category }) => category === 'account').map(({ id }) => id),
  )
  expect(ids('', 'nothing')).toEqual([])
})

it('finds articles that contain all words, in any order and in any field', () => {
  const found = ids('연동회원 POPBILL')
  expect(found).toContain('core-popbill-signup')
  expect(found).toEqual(ids('popbill  연동회원'))
  expect(ids('popbill 없는말없는말')).toEqual([])
})

it.each([
  ['출석 문자', 'core-attendance'],
  ['반 이동', 'core-lesson-members'],
  ['교육비 영수증', 'extension-document-certificates'],
  ['미납 문자', 'core-delinquent'],
  ['부모님 연결', 'core-member-detail'],
  ['메뉴 안보임', 'core-staff-permissions'],
  ['알림톡 안됨', 'core-alimtalk'],
  ['꿈나무 추가', 'core-member-form'],
  ['로그인 안됨', 'core-account'],
  ['알림 끄기', 'core-inbox'],
  ['휴강', 'core-lessons'],
  ['눈', 'core-lessons'],
  ['실수로 삭제', 'core-members'],
  ['실수로 삭제', 'core-lessons'],
  ['다시 다니는', 'core-members'],
  ['나누어 내', 'core-payments'],
  ['원비', 'core-payments'],
  ['학원비', 'core-payments'],
  ['수강료', 'core-payments'],
  ['명단 올리기', 'core-members'],
  ['명부 가져오기', 'core-members'],
  ['꿈나무번호', 'core-members'],
  ['명단 프린트', 'core-list-controls'],
  ['기사 권한', 'core-transport'],
  ['엑셀 오류', 'core-members'],
  ['문자가 안 가요', 'core-notifications'],
  ['문자 안가요', 'core-notifications'],
  ['버스 안 탔어요', 'core-transport'],
  ['로그인이 안돼요', 'core-account'],
  ['비번', 'core-account'],
  ['메뉴가 안 보여요', 'core-staff-permissions'],
  ['메뉴 안보여요', 'core-staff-permissions'],
  ['형제 할인', 'core-payments'],
  ['중도환불', 'core-payments'],
  ['결제취소', 'core-bills'],
  ['카드결제', 'core-bills'],
  ['출석체크', 'core-attendance'],
  ['꿈나무 해지', 'core-members'],
  ['미납자', 'core-delinquent'],
  ['강사 추가', 'core-staff'],
  // These words occur only in a tip.
  ['납부 완료 알림을 보낼지', 'core-payments'],
])('finds by "%s" what people mean', (words, id) => expect(ids(words, 'all', '꿈나무')).toContain(id))

it("searches articles with the centre's own word for its members", () => {
  const [article] = helpArticles.filter(({ summary, title }) => /\{member}/.test(title + summary))
  expect(ids(applyHelpMemberTitle(article!.title, '꿈나무'), 'all', '꿈나무')).toContain(article!.id)
  expect(ids('꿈나무', 'all', '원생')).toEqual([])
  expect(ids('{member}')).toEqual([])
})

it.each([
  ['owner', 'admin'],
  ['platform_admin', 'admin'],
  ['instructor', 'staff'],
  ['driver', 'staff'],
  ['member', 'member'],
  ['', ''],
])('%s reads as "%s"', (role, helpRole) => expect(toHelpRole(role)).toBe(helpRole))

it('recommends all articles to visitors, and to each role its own', () => {
  const roles = (...names: string[]) => ({ roles: names }) as Parameters<typeof isHelpFor>[0]
  expect([isHelpFor(roles('admin'), ''), isHelpFor(roles('admin'), 'member')]).toEqual([true, false])
})
