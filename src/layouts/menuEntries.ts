import { computed, type Ref } from 'vue'
import { useMemberNavigation } from '@/core/center/memberNavigation'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { useStaffAccess } from '@/core/center/staffAccess'
import { settings } from '@/core/settings'
import type { NavEntry } from './navEntry'

export interface MenuGroup {
  label: string
  entries: NavEntry[]
}
type Offer = NavEntry & { shown: unknown }

interface MenuPlace {
  center: Ref<string>
  role: Ref<string>
  /** The centre's own word for its members. */
  memberTitle: Ref<string>
}

/** Returns the entries that a role gets in a centre, for the side menu and the phone's menu. */
export function useMenuEntries({ center, role, memberTitle }: MenuPlace) {
  const { can, scope, hasAnyExtension } = useStaffAccess(center)
  const { showLessons, showAssignments, lessonLabel, refresh } = useMemberNavigation(center)
  const memberTitleText = useMemberTitleText(center)
  const isMember = computed(() => role.value === 'member')

  const groups = computed<MenuGroup[]>(() =>
    isMember.value
      ? [{ label: '내 활동', entries: offered(memberEntries()) }]
      : [
          { label: '관리', entries: offered(managementEntries()) },
          { label: '경영', entries: offered(businessEntries()) },
        ].filter(({ entries }) => entries.length),
  )
  const tools = computed(() => (isMember.value ? [] : offered(toolEntries())))
  const operations = computed(() => offered(operationEntries()))
  return { groups, tools, operations, refreshMemberNavigation: refresh }

  function entry(key: string, label: string, icon: string, path: string, shown: unknown = true): Offer {
    return { key, label, icon, to: `/center/${center.value}/${path}`, shown }
  }
  function memberEntries() {
    return [
      entry('mine-attendance', '출석', 'i-lucide-calendar-check', 'mine/attendance'),
      entry('mine-lessons', '과제', 'i-lucide-book-open', 'mine/lessons', showAssignments.value),
      entry('lesson', lessonLabel.value, 'i-lucide-book-open', 'lesson', showLessons.value),
      entry('center-calendar', '일정', 'i-lucide-calendar', 'schedule'),
    ]
  }
  function managementEntries() {
    const members = memberTitle.value || memberTitleText('회원')
    const drives = scope('transport') === 'assigned'
    const driving = can('transport', 'manage') ? 'transport/boarding' : 'transport/dashboard'
    return [
      entry('member', members, 'i-lucide-users-round', 'member', can('members')),
      entry('lesson', '수업', 'i-lucide-book-open', 'lesson', can('lessons')),
      entry('consultation', '상담', 'i-lucide-message-circle', 'consultation', can('consultation')),
      entry('transport-plans', '차량', 'i-lucide-bus', 'transport/plans', can('transport') && !drives),
      entry('driver-boarding', '운행', 'i-lucide-bus', driving, can('transport') && drives),
    ]
  }
  function businessEntries() {
    return [
      entry('payment', '수납', 'i-lucide-wallet', 'payment', can('payments')),
      entry('notification', '알림', 'i-lucide-send', 'notification/reservations', can('notifications')),
      entry('schedule-manage', '일정', 'i-lucide-calendar', 'schedule', can('schedule')),
      entry('staff', '직원', 'i-lucide-id-card', 'staff', can('staff')),
    ]
  }
  function toolEntries() {
    return [
      entry('extensions', '확장기능', 'i-lucide-blocks', 'extensions', hasAnyExtension.value),
      entry('utilities', '편의도구', 'i-lucide-wrench', 'utilities', can('utilities')),
      entry('shop', '공동구매', 'i-lucide-shopping-bag', 'shop', !settings.shopPaused),
    ]
  }
  function operationEntries() {
    const hasFigures = ['members', 'consultation', 'payments'].some((key) => can(key))
    return [
      entry('statistics', '운영 통계', 'i-lucide-chart-column', 'statistics', hasFigures),
      entry('center-settings', '환경 설정', 'i-lucide-settings', 'center/setting', role.value === 'admin'),
    ]
  }
}

const offered = (offers: Offer[]): NavEntry[] =>
  offers.filter(({ shown }) => shown).map(({ shown: _shown, ...entry }) => entry)
