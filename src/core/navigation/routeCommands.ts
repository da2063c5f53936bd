import type { RouteLocationRaw } from 'vue-router'
import { getQuickRoutes, type QuickRoute } from '../../../shared/quickRoutes'
import { applyMemberTitle, DEFAULT_MEMBER_TITLE } from '@/utils/memberTerminology'
import { ADMIN_ROLES, normalizeRole } from '../session/roles'

/** Keys of a shortcut. All four modifiers must match exactly. */
export interface CommandAccelerator {
  ctrl: boolean
  alt: boolean
  shift: boolean
  meta: boolean
  key: string
}

/** A screen that people can open by shortcut or from help, and that the help assistant knows by name. */
export interface RouteCommand {
  id: string
  type: 'route'
  groupKey: string
  group: string
  groupDescription: string
  groupOrder: number
  order: number
  label: string
  description: string
  to: RouteLocationRaw
  shortcut?: string
  accelerator?: CommandAccelerator
}

const COMMAND_GROUPS = {
  home: { label: '홈·기관', description: '현재 기관의 주요 화면과 기관 설정으로 이동합니다.', order: 10 },
  member: { label: '회원', description: '회원 등록과 회원 관련 화면으로 이동합니다.', order: 20 },
  lesson: { label: '수업·출결', description: '수업과 출결, 과제 관련 화면으로 이동합니다.', order: 30 },
  consultation: { label: '상담', description: '상담 내역을 확인하거나 새 상담을 등록합니다.', order: 40 },
  transport: { label: '차량', description: '차량 일정과 탑승·운행 처리 화면으로 이동합니다.', order: 50 },
  payment: { label: '수납', description: '납부 등록과 재등록 대상 확인 화면으로 이동합니다.', order: 60 },
  communication: { label: '알림', description: '알림 발송과 받은 알림 화면으로 이동합니다.', order: 70 },
  schedule: { label: '일정', description: '기관 일정을 확인하거나 새 일정을 등록합니다.', order: 80 },
  staff: { label: '직원', description: '직원 정보와 직원 계정을 관리합니다.', order: 90 },
} as const

type Group = keyof typeof COMMAND_GROUPS
/**
 * One screen: its id, order in the group, label, description, route name (or address, if it is outside of a
 * centre), roles and the letter of its shortcut.
 */
type Row = [string, number, string, string, string, (readonly string[])?, string?]

const OFFICE = [...ADMIN_ROLES, 'staff']
const TEACHING = [...OFFICE, 'instructor']
const DRIVING = [...OFFICE, 'driver']
const EVERYONE = [...TEACHING, 'driver', 'member']

const CATALOGUE: Record<Group, Row[]> = {
  home: [
    [
      'dashboard',
      10,
      '현황',
      '기관 운영 현황을 확인합니다.',
      'Dashboard',
      [...ADMIN_ROLES, 'instructor', 'driver'],
      'h',
    ],
    ['staff-dashboard', 10, '직원 홈', '직원용 업무 화면을 확인합니다.', 'StaffDashboard', ['staff'], 'h'],
    [
      'staff-operation-dashboard',
      20,
      '운영 현황',
      '기관 전체 운영 현황을 확인합니다.',
      'Dashboard',
      ['staff'],
    ],
    [
      'member-dashboard',
      10,
      '내 정보',
      '출석과 수업 등 내 정보를 확인합니다.',
      'MemberDashboard',
      ['member'],
      'h',
    ],
    ['select-center', 40, '교육기관 선택', '사용할 교육기관을 선택합니다.', '/select-center'],
    ['create-center', 50, '교육기관 등록', '새 교육기관을 등록합니다.', '/select-center/create'],
    ['center-setting', 60, '환경 설정', '기관 기본 설정을 변경합니다.', 'CenterSetting', ADMIN_ROLES],
    ['billing', 70, '요금 안내', '현재 요금제와 결제 정보를 확인합니다.', 'BillingPage', ADMIN_ROLES],
  ],
  member: [
    ['member-list', 10, '회원 목록', '회원 정보를 확인하고 관리합니다.', 'MemberList', OFFICE, 'm'],
    ['member-create', 20, '회원 등록', '새 회원 정보를 등록합니다.', 'MemberCreate', OFFICE],
    ['prospect-list', 30, '예비 회원', '등록 전 예비 회원을 관리합니다.', 'ProspectList', OFFICE],
  ],
  lesson: [
    ['lesson-list', 10, '수업 목록', '수업 정보와 수강 현황을 확인합니다.', 'LessonList', TEACHING, 'l'],
    ['lesson-create', 20, '수업 등록', '새 수업을 등록합니다.', 'LessonCreate', TEACHING],
    [
      'member-attendance',
      30,
      '내 출석',
      '내 출결 내역을 확인합니다.',
      'MemberMineAttendance',
      ['member'],
      'a',
    ],
    [
      'member-lessons',
      40,
      '내 수업·과제',
      '내 수업과 과제 제출 상태를 확인합니다.',
      'MemberMineLessons',
      ['member'],
      'l',
    ],
    [
      'my-assignment-list',
      50,
      '내 과제 목록',
      '등록된 내 과제를 모아서 확인합니다.',
      'MyAssignmentList',
      ['member'],
    ],
  ],
  consultation: [
    ['consultation-list', 10, '상담 목록', '등록된 상담 내역을 확인합니다.', 'ConsultationList', OFFICE, 'c'],
    ['consultation-create', 20, '상담 등록', '새 상담 일정을 등록합니다.', 'ConsultationCreate', OFFICE],
  ],
  transport: [
    ['transport-list', 10, '차량 관리', '차량과 운행 일정을 관리합니다.', 'TransportList', OFFICE, 't'],
    [
      'driver-dashboard',
      10,
      '기사 대시보드',
      '기사용 운행 현황을 확인합니다.',
      'DriverDashboard',
      ['driver'],
    ],
    [
      'driver-boarding',
      20,
      '탑승 처리',
      '회원의 차량 탑승과 하차를 처리합니다.',
      'DriverBoarding',
      DRIVING,
      't',
    ],
    [
      'transport-today',
      30,
      '오늘 운행',
      '오늘 예정된 운행을 확인하고 처리합니다.',
      'TransportToday',
      DRIVING,
    ],
  ],
  payment: [
    ['payment-list', 10, '수납 목록', '납부 예정과 완료 내역을 확인합니다.', 'PaymentList', OFFICE, 'p'],
    ['payment-create', 20, '납부 등록', '새 납부 내역을 등록합니다.', 'PaymentCreate', OFFICE],
    [
      'delinquent-list',
      30,
      '납부·재등록 대상',
      '기간 만료·횟수 소진·잔여 부족 대상을 확인합니다.',
      'DelinquentList',
      OFFICE,
    ],
  ],
  communication: [
    [
      'notification-reservations',
      10,
      '알림 관리',
      '발송 예정 알림과 발송 내역을 확인합니다.',
      'NotificationReservationList',
      OFFICE,
      'n',
    ],
    ['notification-send', 20, '알림 보내기', '문자와 알림 메시지를 보냅니다.', 'NotificationSend', OFFICE],
    ['notification-inbox', 30, '받은 알림', '받은 알림 내용을 확인합니다.', 'NotificationInbox', EVERYONE],
  ],
  schedule: [
    ['schedule-calendar', 10, '일정', '기관 일정을 달력으로 확인합니다.', 'ScheduleCalendar', EVERYONE, 's'],
    ['schedule-create', 20, '일정 등록', '새 기관 일정을 등록합니다.', 'ScheduleCreate', TEACHING],
  ],
  staff: [
    ['staff-list', 10, '직원 목록', '등록된 직원 정보를 확인합니다.', 'StaffList', ADMIN_ROLES, 'e'],
    ['staff-create', 20, '직원 등록', '새 직원 정보를 등록합니다.', 'StaffCreate', ADMIN_ROLES],
  ],
}

/** Returns the addresses of the screens that the desktop shell lists for a role. */
export const shellPaths = (role: string, centerCode: string) => pathsOf(getQuickRoutes(role, centerCode, ''))
const pathsOf = (routes: QuickRoute[]): string[] =>
  routes.flatMap((route) => ('children' in route ? pathsOf(route.children) : route.path))

/**
 * Returns the screens that a role can open by shortcut in a centre, in the order of the menu and with the
 * centre's own word for members.
 */
export function buildRouteCommands({
  centerCode = '',
  role = '',
  memberTitle = DEFAULT_MEMBER_TITLE,
}: { centerCode?: string; role?: string; memberTitle?: string } = {}): RouteCommand[] {
  const code = centerCode.trim()
  const own = normalizeRole(role)
  const named = (text: string) => applyMemberTitle(text, memberTitle)
  return Object.entries(COMMAND_GROUPS).flatMap(([groupKey, group]) =>
    CATALOGUE[groupKey as Group]
      .filter(([, , , , to, roles]) => (code || to.startsWith('/')) && (!roles || roles.includes(own)))
      .map(([id, order, label, description, to, , key]): RouteCommand => ({
        id,
        type: 'route',
        groupKey,
        group: named(group.label),
        groupDescription: named(group.description),
        groupOrder: group.order,
        order,
        label: named(label),
        description: named(description),
        to: to.startsWith('/') ? to : { name: to, params: { code } },
        ...(key && {
          shortcut: `Ctrl + Alt + ${key.toUpperCase()}`,
          accelerator: { ctrl: true, alt: true, shift: false, meta: false, key },
        }),
      })),
  )
}
