import { computed, shallowRef, watch, type Ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { listMemberAssignments } from '@/api/assignments'
import { listMemberAttendance } from '@/api/attendance'
import { eventsOn } from '@/api/schedulePresentation'
import { attendanceOn, pendingAssignments } from '@/components/dashboard/memberHome'
import { useCardLoad } from '@/components/dashboard/useCardLoad'
import { useBookedEvents } from '@/composables/useBookedEvents'
import { useMyMemberDashboard } from '@/composables/useMyMemberDashboard'
import { useToday } from '@/composables/useToday'
import { isForbidden } from '@/core/errors'
import { onPageReturn } from '@/core/pageReturn'
import { useDashboardTools } from '@/extensions/shared/useDashboardTools'
import { timestampOf, seoulDate } from '@/utils/dates'

/** Loads the day of one of the account's members. Responses for another member are dropped. */
export function useMemberHome() {
  const route = useRoute()
  const router = useRouter()
  const mine = useMyMemberDashboard()
  const { selectedMemberId: member, resolvedCenterForRoute: center, centerEvents } = mine
  const tools = useDashboardTools(center, { memberId: member })
  const now = shallowRef(new Date())
  const today = computed(() => seoulDate(now.value))

  const attendance = useCardLoad({
    key: () => member.value && [center.value, member.value],
    read: ([of, id], signal) => listMemberAttendance(of!, id!, signal),
    failure: '출석 정보를 불러오지 못했습니다',
  })
  const showsAssignments = computed(() => tools.data.value.tools.assignments === true)
  const assignments = useCardLoad({
    key: () => showsAssignments.value && member.value && [center.value, member.value],
    read: async ([of, id], signal) => {
      try {
        return await listMemberAssignments(of!, id!, signal)
      } catch (cause) {
        // The centre hides assignments from members: there is nothing to show, and another attempt wouldn't
        // help.
        if (isForbidden(cause)) return null
        throw cause
      }
    },
    failure: '과제 정보를 불러오지 못했습니다',
  })
  watch(
    () => tools.data.value,
    (now, before) => now.tools.assignments && before.tools.assignments && assignments.reload(),
  )

  const booked = useBookedEvents(
    () => center.value,
    () => today.value,
    1,
  )

  // Update the time when a new day begins and when somebody returns to the page, which may have been open
  // since yesterday.
  watch(useToday(), () => (now.value = new Date()))
  onPageReturn(() => {
    now.value = new Date()
    if (!attendance.loading.value) void attendance.reload()
    void followLinks()
  })
  member.value = String(route.query.member ?? '')
  void mine.loadCenterSharedEvents()
  void loadMembers()

  const isWaiting = ({ data, loading }: { data: Ref<unknown>; loading: Ref<boolean> }) =>
    loading.value && data.value === undefined

  return {
    ...mine,
    tools,
    attendance,
    assignments,
    todaysEvents: computed(() =>
      [...eventsOn(today.value, centerEvents.value), ...ownBookings()]
        .map((event) => ({ ...event, key: event.id }))
        .sort((one, other) => timestampOf(one.start) - timestampOf(other.start)),
    ),
    eventsError: computed(() => mine.centerEventsError.value || booked.error.value),
    todaysAttendance: computed(() => attendanceOn(today.value, attendance.data.value ?? [])),
    pending: computed(() => pendingAssignments(assignments.data.value ?? [], now.value)),
    offersAssignments: computed(() => showsAssignments.value && assignments.data.value !== null),
    /** True also while the members themselves are still loading. */
    awaitsAttendance: computed(() => mine.loadingMembers.value || isWaiting(attendance)),
    awaitsAssignments: computed(() => isWaiting(assignments)),
    /** Another member's day is loading. */
    isSwitching: computed(() => mine.loadingMember.value || isWaiting(attendance) || isWaiting(assignments)),
    isReading: computed(() =>
      [mine.loadingMember, attendance.loading, tools.loading, assignments.loading].some(({ value }) => value),
    ),
    loadMembers,
    choose,
    retryDay,
    retryEvents,
  }

  function ownBookings() {
    return (booked.data.value ?? []).filter((event) => event.booked.member === member.value)
  }

  async function loadMembers() {
    if (await mine.loadLinkedMembers()) await mine.loadMemberDetail()
  }

  async function followLinks() {
    if (await mine.refreshLinkedMembers()) await mine.loadMemberDetail()
  }

  function choose(id: string) {
    if (id === member.value) return
    member.value = id
    // Keep the member in the address, so that Back from another page shows the same one.
    void router.replace({ query: { ...route.query, member: id } })
    void mine.loadMemberDetail()
  }

  function retryDay() {
    void attendance.reload()
    void tools.refresh()
  }

  function retryEvents() {
    void mine.loadCenterSharedEvents()
    void booked.reload()
  }
}
