import { expect, it } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { staffAccess } from '../../local-server/tables/centers'
import { uuidOf } from '../../local-server/core/uuid'
import { PERMISSIONS } from '../../local-server/tables/permissions'
import { canAccessRoute } from '@/core/center/staffAccess'
import { settled, useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import { buttons } from '../../tests/page'
import { routes } from './routes'

const server = useLocalServer()
const router = createRouter({ history: createMemoryHistory(), routes })

/** Addresses, each with the buttons that only people with the right to manage may see there. */
const SCREENS: [address: string, ...managing: string[]][] = [
  ['member', '회원 등록', '수정', '삭제'],
  ['member/2', '더보기'],
  ['prospect', '예비 회원 등록', '가입 신청서 보내기', '회원 전환', '수정', '삭제'],
  ['staff', '직원 등록', '수정', '삭제'],
  ['lesson', '수업 등록', '수업 기능 설정'],
  ['payment', '납부 등록', '납부 요청 알림', '수정', '삭제'],
  ['payment/create', '저장'],
  ['payment/delinquent', '납부 등록', '알림 전송', '수정', '삭제'],
  ['transport/plans', '운행 처리', '차량 등록', '운행 시간'],
  ['transport/vehicles/1', '차량 작업', '탑승자 등록', '수정', '삭제'],
  ['consultation', '상담 등록', '수정', '삭제'],
  ['schedule', '일정 등록'],
  ['notification/reservations', '문자 발송', '예약 수정', '지금 보내기', '예약 취소'],
  ['extensions/assignments', '과제 등록'],
  ['extensions/assignments/1', '과제 메뉴'],
  ['extensions/lesson-notes', '수업 기록 등록'],
  [`extensions/lesson-notes/${uuidOf(600_001)}`, '수업 기록 더보기', '다음 기록 등록'],
  ['extensions/portfolios', '작품 등록'],
  [`extensions/portfolios/${uuidOf(610_001)}`, '공개 해제'],
  ['extensions/exam-builder', '저장한 문제', '시험 등록'],
  ['extensions/exam-builder/1', '시험 복사', '응시 마감', '채점'],
  ['extensions/grade-management', '시험 등록'],
  ['extensions/grade-management/1', '수정', '회원 추가', '붙여넣기·가져오기'],
  ['extensions/evaluation-sheets', '평가 등록'],
  ['extensions/evaluation-sheets/1', '같은 양식으로 새 평가', '임시 저장', '완료하고 다음'],
  ['extensions/member-reports', '리포트 만들기'],
  ['extensions/event-participation', '행사 등록'],
  ['extensions/event-participation/1', '행사 더보기', '가져오기', '참가자 추가'],
  ['extensions/forms', '작성 요청'],
  ['extensions/attestations', '증명서 발급'],
  ['extensions/certificates', '상장·수료증 발급'],
  ['extensions/inventory', '물품 등록'],
  ['extensions/seat-lockers', '사물함 등록'],
  ['extensions/space-booking', '예약 등록'],
  ['extensions/contracts', '계약 등록'],
  ['extensions/tournament-brackets', '대진표 등록'],
]
/**
 * Buttons that must appear on no screen without the right to manage. "더보기" is left out: other screens offer
 * it to everybody.
 */
const WORK = new Set(SCREENS.flatMap(([, ...names]) => names).filter((name) => name !== '더보기'))

async function offered(address: string, mayManage: boolean, account = 'staff') {
  const { resources } = server.world.rows(staffAccess, 'A1').get(2)
  for (const { permissions } of resources)
    for (const action of Object.keys(permissions)) permissions[action] = mayManage || action.endsWith('view')
  await server.signIn(account)
  const path = `/center/A1/${address}`
  const page = router.resolve(path).matched.at(-1)!.components!.default as () => Promise<{ default: object }>
  const { wrapper } = await mountApp((await page()).default, {}, path)
  await settled()
  const names = buttons(/./)
    .filter(({ disabled }) => !disabled)
    .map((one) => one.getAttribute('aria-label') ?? one.textContent!.trim())
  wrapper.unmount()
  return names
}

it.each(SCREENS)('%s offers its actions only to people who may manage', async (address, ...managing) => {
  const [all, looking] = [await offered(address, true), await offered(address, false)]
  expect(all).toEqual(expect.arrayContaining(managing))
  expect(looking.filter((name) => WORK.has(name) || managing.includes(name))).toEqual([])
})

it.each([
  ['lesson/14/applications', '승인'],
  ['extensions/assignments/1', '장예준 제출'],
])('%s offers its actions after somebody without the right has used the browser', async (address, action) => {
  expect(await offered(address, false)).not.toContain(action)
  expect(await offered(address, true, 'owner')).toContain(action)
})

const FORMS = router
  .getRoutes()
  .map(({ path }) => path)
  .filter((path) => /\/extensions\/.*\/(new|edit)$/.test(path))
it.each(FORMS)('%s opens only for people who may write', (path) => {
  const form = router.resolve(path.replace(/:\w+/g, '7'))
  const granting = (isMeant: (action: string, labels: Record<string, string>) => boolean) => ({
    resources: PERMISSIONS.map(({ key, group, permission_labels: labels }) => ({
      key,
      group,
      scope: 'all' as const,
      permissions: Object.fromEntries(Object.keys(labels).map((action) => [action, isMeant(action, labels)])),
    })),
  })
  const writing = granting((action, { write }) => ['view', write ? 'write' : 'manage'].includes(action))
  const looking = granting((action) => action === 'view')
  expect([canAccessRoute(writing, form), canAccessRoute(looking, form)]).toEqual([true, false])
})
