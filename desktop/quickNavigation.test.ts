import type { BrowserWindow, MenuItemConstructorOptions } from 'electron'
import { expect, test } from 'vitest'
import { contextMenuItems, macMenuItems, type MenuActions, type MenuSpot } from './menuItems'
import {
  buildQuickNavigationMenu,
  forgetQuickNavigationContext,
  normalizeRoutePath,
  setQuickNavigationContext,
} from './quickNavigation'

const sent: unknown[][] = []
const page = { id: 1, isDestroyed: () => false, send: (...message: unknown[]) => sent.push(message) }
const window = { webContents: page } as unknown as BrowserWindow

/** A menu as text: "수업(수업 목록,수업 등록)"; "-" separates, "!" cannot be chosen. */
const drawn = (items: MenuItemConstructorOptions[]): string =>
  items
    .map(({ type, label, submenu, enabled }) =>
      type === 'separator'
        ? '-'
        : `${enabled === false ? '!' : ''}${label}${Array.isArray(submenu) ? `(${drawn(submenu)})` : ''}`,
    )
    .join()
function quickMenu(context?: object) {
  forgetQuickNavigationContext(page.id)
  if (context) setQuickNavigationContext(window.webContents, context)
  return buildQuickNavigationMenu(window).submenu as MenuItemConstructorOptions[]
}

const everyone = '공지사항,받은 알림,도움말,-,센터 변경'
test.each([
  ['nothing told', undefined, '센터 변경'],
  ['no role', { centerCode: 'A1' }, '센터 변경'],
  ['a role without screens', { centerCode: 'A1', role: 'guest' }, '센터 변경'],
  ['no centre', { role: 'admin', currentPath: '/select-center' }, '!센터 변경 (현재)'],
  [
    'an owner, at the lessons',
    { centerCode: 'A1', role: ' OWNER ', memberTitle: ' 원생 ', currentPath: '/center/A1/lesson/?page=2#x' },
    '현황,원생(원생 목록,원생 등록,예비 원생),직원(직원 목록,직원 등록),수업(!수업 목록 (현재),수업 등록),수납(수납 내역,수납 등록,미납 목록),상담(상담 목록,상담 등록),차량(차량 관리,운행 처리),일정(일정 보기,일정 등록),알림(알림 내역,문자 발송,받은 알림),공지사항(공지 목록,공지 등록),도움말,관리(환경 설정),-,센터 변경',
  ],
  [
    'staff',
    { centerCode: 'A1', role: 'staff' },
    '홈,회원(회원 목록,회원 등록,예비 회원),수업(수업 목록,수업 등록),수납(수납 내역,수납 등록,미납 목록),상담(상담 목록,상담 등록),차량,일정(일정 보기,일정 등록),알림(알림 내역,문자 발송,받은 알림),공지사항(공지 목록,공지 등록),도움말,-,센터 변경',
  ],
  [
    'an instructor',
    { centerCode: 'A1', role: 'instructor' },
    `홈,수업(수업 목록,수업 등록),일정(일정 보기,일정 등록),${everyone}`,
  ],
  [
    'an instructor who may not add lessons nor see the schedule',
    {
      centerCode: 'A1',
      role: 'instructor',
      closedPaths: ['/center/A1/lesson/create', '/center/A1/schedule', '/center/A1/schedule/new'],
    },
    `홈,수업(수업 목록),${everyone}`,
  ],
  ['a driver', { centerCode: 'A1', role: 'driver' }, `홈,탑승 처리,운행 처리,일정,${everyone}`],
  ['a member', { centerCode: 'A1', role: 'member' }, `홈,출석,과제,일정,${everyone}`],
])('quick navigation with %s', (_name, context, menu) => {
  expect(drawn(quickMenu(context))).toBe(menu)
})

test('sends the chosen screen to the page, with a cleaned centre code', () => {
  const [home] = quickMenu({ centerCode: ' A/1 _b-', role: 'admin' })
  ;(home!.click as () => void)()
  expect(sent).toEqual([['app:navigate-route', '/center/A1_b-/dashboard']])
})

test('normalizes route paths', () => {
  const paths = ['/', ' /a/b/ ', '/a#/b?c', 'a', undefined, `/${'a'.repeat(500)}`]
  expect(paths.map(normalizeRoutePath)).toEqual(['/', '/a/b', '/a', '', '', ''])
})

test.each<[string, Partial<MenuSpot>, string]>([
  ['the page', { selectionText: '  ' }, '빠른 이동'],
  ['selected text', { selectionText: '김회원' }, '빠른 이동,-,복사'],
  ['a link of the client', { linkURL: 'orvena://app/index.html#/login' }, '빠른 이동'],
  [
    'a selected outside link',
    { selectionText: '김', linkURL: 'mailto:a@example.com' },
    '빠른 이동,-,복사,-,외부에서 열기,링크 주소 복사',
  ],
  [
    'a field',
    { isEditable: true, selectionText: '김' },
    '!실행 취소,!다시 실행,-,잘라내기,복사,붙여넣기,삭제,-,전체 선택,-,빠른 이동',
  ],
  [
    'an outside link in an editor',
    { isEditable: true, linkURL: 'https://example.com' },
    '!실행 취소,!다시 실행,-,잘라내기,복사,붙여넣기,삭제,-,전체 선택,-,외부에서 열기,링크 주소 복사,-,빠른 이동',
  ],
])('the context menu of %s', (_name, spot, menu) => {
  const can = { canCut: true, canCopy: true, canPaste: true, canDelete: true, canSelectAll: true }
  const items = contextMenuItems(
    {
      isEditable: false,
      selectionText: '',
      linkURL: '',
      canGoBack: false,
      canGoForward: true,
      editFlags: { ...can, canUndo: false, canRedo: false, canEditRichly: false },
      ...spot,
    },
    { label: '빠른 이동' },
    {} as MenuActions,
  )
  expect(drawn(items)).toBe(`${menu},-,!뒤로,앞으로,새로고침,-,인쇄`)
})

test('the menu of macOS lets people quit, copy and paste with the keyboard', () => {
  expect(drawn(macMenuItems())).toBe(
    '오르베나(오르베나 종료),편집(실행 취소,다시 실행,-,잘라내기,복사,붙여넣기,삭제,-,전체 선택)',
  )
})
