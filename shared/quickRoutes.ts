/** A screen that the user can open from a menu, or a group of them. Paths are complete: "/center/A1/member". */
export type QuickRoute = { label: string; path: string } | { label: string; children: QuickRoute[] }

/**
 * The path is relative to the centre and starts with a slash, such as "/staff". A Screen becomes a
 * QuickRoute through inCenter, which puts the centre in front.
 */
type Screen = [label: string, path: string]

/** The screens that a role works with most in its centre; unknown roles have none. */
export function getQuickRoutes(role: string, centerCode: string, memberTitle: string): QuickRoute[] {
  // The four administrative roles share one menu. Only the admin and staff menus take memberTitle,
  // because the others have no group of member screens.
  switch (role) {
    case 'admin':
    case 'owner':
    case 'superuser':
    case 'platform_admin':
      return getAdminQuickRoutes(centerCode, memberTitle)
    case 'staff':
      return getStaffQuickRoutes(centerCode, memberTitle)
    case 'instructor':
      return getInstructorQuickRoutes(centerCode)
    case 'driver':
      return getDriverQuickRoutes(centerCode)
    case 'member':
      return getMemberQuickRoutes(centerCode)
    default:
      return []
  }
}

/**
 * The array order is the menu order. With centre "A1", the first entry gets the path
 * "/center/A1/dashboard". memberTitle is both the name of a group and part of the labels inside
 * it.
 */
export function getAdminQuickRoutes(centerCode: string, memberTitle: string): QuickRoute[] {
  const { screen, group } = inCenter(centerCode)
  return [
    screen('현황', '/dashboard'),
    group(memberTitle, memberScreens(memberTitle)),
    group('직원', [
      ['직원 목록', '/staff'],
      ['직원 등록', '/staff/create'],
    ]),
    group('수업', LESSON),
    group('수납', PAYMENT),
    group('상담', CONSULTATION),
    group('차량', [
      ['차량 관리', '/transport/plans'],
      ['운행 처리', '/transport/today'],
    ]),
    group('일정', SCHEDULE),
    group('알림', NOTIFICATION),
    group('공지사항', NOTICE),
    screen('도움말', '/knowledge'),
    group('관리', [['환경 설정', '/center/setting']]),
  ]
}

/**
 * Unlike the admin menu, this starts at "/staff-mine", has no entries for employees or settings,
 * and offers vehicles as a single screen instead of a group.
 */
export function getStaffQuickRoutes(centerCode: string, memberTitle: string): QuickRoute[] {
  const { screen, group } = inCenter(centerCode)
  return [
    screen('홈', '/staff-mine'),
    group(memberTitle, memberScreens(memberTitle)),
    group('수업', LESSON),
    group('수납', PAYMENT),
    group('상담', CONSULTATION),
    screen('차량', '/transport/plans'),
    group('일정', SCHEDULE),
    group('알림', NOTIFICATION),
    group('공지사항', NOTICE),
    screen('도움말', '/knowledge'),
  ]
}

/**
 * Notices are a plain screen here, not the NOTICE group, so this menu has no link to
 * "/notices/create". SCHEDULE does include "/schedule/new".
 */
export function getInstructorQuickRoutes(centerCode: string): QuickRoute[] {
  const { screen, group } = inCenter(centerCode)
  return [
    screen('홈', '/dashboard'),
    group('수업', LESSON),
    group('일정', SCHEDULE),
    screen('공지사항', '/notices'),
    screen('받은 알림', '/notification/inbox'),
    screen('도움말', '/knowledge'),
  ]
}

export function getDriverQuickRoutes(centerCode: string): QuickRoute[] {
  const { screen } = inCenter(centerCode)
  return [
    screen('홈', '/transport/dashboard'),
    screen('탑승 처리', '/transport/boarding'),
    screen('운행 처리', '/transport/today'),
    screen('일정', '/schedule'),
    screen('공지사항', '/notices'),
    screen('받은 알림', '/notification/inbox'),
    screen('도움말', '/knowledge'),
  ]
}

export function getMemberQuickRoutes(centerCode: string): QuickRoute[] {
  const { screen } = inCenter(centerCode)
  return [
    screen('홈', '/mine'),
    screen('출석', '/mine/attendance'),
    screen('과제', '/mine/lessons'),
    screen('일정', '/schedule'),
    screen('공지사항', '/notices'),
    screen('받은 알림', '/notification/inbox'),
    screen('도움말', '/knowledge'),
  ]
}

/**
 * A function, since the labels depend on the title: "회원" gives "회원 목록", "회원 등록" and "예비 회원". Like
 * the constants below, it is initialised when the module runs, so the functions above must not be
 * called before that.
 */
const memberScreens = (title: string): Screen[] => [
  [`${title} 목록`, '/member'],
  [`${title} 등록`, '/member/create'],
  [`예비 ${title}`, '/prospect'],
]
const LESSON: Screen[] = [
  ['수업 목록', '/lesson'],
  ['수업 등록', '/lesson/create'],
]
const PAYMENT: Screen[] = [
  ['수납 내역', '/payment'],
  ['수납 등록', '/payment/create'],
  ['미납 목록', '/payment/delinquent'],
]
const CONSULTATION: Screen[] = [
  ['상담 목록', '/consultation'],
  ['상담 등록', '/consultation/create'],
]
const SCHEDULE: Screen[] = [
  ['일정 보기', '/schedule'],
  ['일정 등록', '/schedule/new'],
]
const NOTIFICATION: Screen[] = [
  ['알림 내역', '/notification/reservations'],
  ['문자 발송', '/notification/send'],
  ['받은 알림', '/notification/inbox'],
]
const NOTICE: Screen[] = [
  ['공지 목록', '/notices'],
  ['공지 등록', '/notices/create'],
]

/**
 * Binds the centre code once, so that the menus can list short paths. The code goes into the path
 * as it is, without encoding.
 */
function inCenter(centerCode: string) {
  const screen = (label: string, path: string): QuickRoute => ({
    label,
    path: `/center/${centerCode}${path}`,
  })
  // Builds new child objects on each call and leaves the shared lists unchanged. It nests one
  // level, although QuickRoute allows more.
  const group = (label: string, screens: Screen[]): QuickRoute => ({
    label,
    children: screens.map(([name, path]) => screen(name, path)),
  })
  return { screen, group }
}
