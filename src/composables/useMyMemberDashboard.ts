import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useRouter, type Router } from 'vue-router'
import { isDriveConnected } from '@/api/integrations'
import { listMyMembers, readMyMember, type MyMember } from '@/api/myMembers'
import { listCenterEvents, type ScheduleEvent } from '@/api/schedule'
import { NO_COLOR } from '@/utils/namedColors'
import { resolveActiveCenter } from '@/core/center/activeCenter'
import { readRefusal } from '@/core/refusal'
import { authSession, readTokenUserId } from '@/core/session/authSession'
import { useUserStore } from '@/core/session/userStore'
import { createLatestReads } from '@/utils/latestReads'
import { useCenter } from './useCenter'

const MEMBERS_FAILURE = '연결된 회원 정보를 불러오지 못했습니다. 다시 시도해 주세요.'
const MEMBER_FAILURE = '회원 상세 정보를 불러오지 못했습니다. 다시 시도해 주세요.'
const EVENTS_FAILURE = '교육기관 일정을 불러오지 못했습니다. 잠시 후 다시 시도해 주세요.'
/**
 * Part of the server's error for accounts that don't belong to a centre yet. It isn't shown, because the user can't do anything
 * about it.
 */
const NO_CENTER_YET = '교육 기관 컨텍스트'

/** A schedule event as members see it: with an end time and a colour. */
type SharedEvent = ScheduleEvent & Required<Pick<ScheduleEvent, 'content' | 'all_day' | 'color'>>

/** The last selected member per account and centre, so that a family's other pages show the same child. */
const lastSeen = new WeakMap<Router, Map<string, string>>()

/**
 * Members linked to the signed-in account in a centre, and the selected one of them. Call the load functions yourself. A response
 * is ignored if the centre, the account or the selected member has changed meanwhile.
 */
export function useMyMemberDashboard() {
  const store = useUserStore()
  const centerOnScreen = useCenter()
  const members = shallowRef<MyMember[]>([])
  /** A member's key as text; empty for none. */
  const selectedMemberId = ref('')
  const currentMember = shallowRef<MyMember>()
  const loadingMembers = ref(false)
  const loadingMember = ref(false)
  const membersError = ref('')
  const memberError = ref('')
  const driveLinked = ref(false)
  const currentCenterCode = ref('')
  const centerEvents = shallowRef<SharedEvent[]>([])
  const loadingCenterEvents = ref(false)
  const centerEventsError = ref('')

  const reads = createLatestReads()
  onScopeDispose(reads.dispose)
  const router = useRouter()
  const seen = lastSeen.get(router) ?? new Map<string, string>()
  lastSeen.set(router, seen)
  const seenKey = () => `${account()}:${activeCenter()}`
  watch(selectedMemberId, (id) => id && seen.set(seenKey(), id), { flush: 'sync' })

  const selectedMember = computed(
    () => currentMember.value ?? members.value.find(({ id }) => String(id) === selectedMemberId.value),
  )
  const resolvedCenterForRoute = computed(resolveCenterCode)
  const centerDisplayName = computed(() => {
    const member = selectedMember.value
    const name = member?.center_name || recordOf(member?.center).name
    return name || currentCenterCode.value || '교육기관'
  })

  return {
    store,
    members,
    selectedMemberId,
    currentMember,
    loadingMembers,
    loadingMember,
    membersError,
    memberError,
    driveLinked,
    currentCenterCode,
    centerEvents,
    loadingCenterEvents,
    centerEventsError,
    centerDisplayName,
    resolvedCenterForRoute,
    resolveCenterCode,
    loadLinkedMembers,
    refreshLinkedMembers,
    loadMemberDetail,
    loadDriveStatus,
    loadCenterSharedEvents,
  }

  /** The centre in the address comes first: the store keeps the previous one if the role in the new centre couldn't be loaded. */
  function activeCenter() {
    return centerOnScreen || resolveActiveCenter({ activeCenter: store.activeCenter })
  }
  /** Returns the account's id. Right after sign-in the account may not be loaded yet; the token contains its id. */
  function account() {
    return String(store.userInfo?.id ?? readTokenUserId(authSession.getAccess()))
  }

  /** Returns the active centre, or else the centre of the loaded member. */
  function resolveCenterCode(): string {
    const member = currentMember.value ?? members.value[0]
    const { center_code, code } = recordOf(member?.center)
    const own = member?.center_code || center_code || code || member?.center
    return activeCenter() || (typeof own === 'string' ? own : '')
  }

  /** Returns whether the list was loaded and is still current. */
  async function loadLinkedMembers() {
    loadingMembers.value = true
    membersError.value = ''
    const center = activeCenter()
    const outcome = await read('members', [activeCenter, account], (signal) => listMyMembers(center, signal))
    if (!outcome) return false
    loadingMembers.value = false
    const isList = Array.isArray(outcome.answer)
    members.value = isList ? outcome.answer! : []
    selectedMemberId.value = chosenOf(members.value)
    if (!selectedMemberId.value) currentMember.value = undefined
    if (isList) return true
    reads.start('member')
    loadingMember.value = false
    memberError.value = ''
    membersError.value = MEMBERS_FAILURE
    return false
  }

  /**
   * Loads the list again in the background: the centre may have linked another child, or have unlinked a wrong one. Keeps the
   * list if that fails. Returns whether another member is selected now.
   */
  async function refreshLinkedMembers() {
    if (loadingMembers.value || membersError.value) return false
    const outcome = await read('members', [activeCenter, account], (signal) =>
      listMyMembers(activeCenter(), signal),
    )
    if (!Array.isArray(outcome?.answer)) return false
    const { value: before } = selectedMemberId
    members.value = outcome.answer
    selectedMemberId.value = chosenOf(members.value)
    return selectedMemberId.value !== before
  }

  function chosenOf(linked: MyMember[]) {
    const keys = linked.map(({ id }) => String(id))
    const wanted = selectedMemberId.value || seen.get(seenKey()) || ''
    return keys.includes(wanted) ? wanted : (keys[0] ?? '')
  }

  async function loadMemberDetail() {
    currentMember.value = undefined
    memberError.value = ''
    const id = selectedMemberId.value
    loadingMember.value = !!id
    if (!id) return void reads.start('member')
    const center = activeCenter()
    const about = [activeCenter, account, () => selectedMemberId.value]
    const outcome = await read('member', about, (signal) => readMyMember(center, id, signal))
    if (!outcome) return
    loadingMember.value = false
    currentMember.value = outcome.answer
    if (!outcome.answer) memberError.value = MEMBER_FAILURE
  }

  /** If the request fails, the centre counts as having no Drive. */
  async function loadDriveStatus() {
    driveLinked.value = false
    const center = resolveCenterCode()
    if (!center) return void reads.start('drive')
    const outcome = await read('drive', [resolveCenterCode], (signal) => isDriveConnected(center, signal))
    if (outcome) driveLinked.value = outcome.answer ?? false
  }

  async function loadCenterSharedEvents() {
    centerEventsError.value = ''
    centerEvents.value = []
    const center = (currentCenterCode.value = resolveCenterCode())
    loadingCenterEvents.value = !!center
    if (!center) return void reads.start('events')
    const outcome = await read('events', [resolveCenterCode, account], async (signal) =>
      sharedEvents(await listCenterEvents(center, signal)),
    )
    if (!outcome) return
    loadingCenterEvents.value = false
    if (outcome.answer) centerEvents.value = outcome.answer
    else if (!outcome.reason?.includes(NO_CENTER_YET))
      centerEventsError.value = outcome.reason || EVENTS_FAILURE
  }

  /**
   * Returns the response, or the server's reason for refusing it. Returns `undefined` if a newer request of this kind has
   * started, or if a value in `about` has changed.
   */
  async function read<Answer>(
    kind: string,
    about: (() => unknown)[],
    ask: (signal: AbortSignal) => Promise<Answer>,
  ): Promise<{ answer?: Answer; reason?: string } | undefined> {
    const signal = reads.start(kind)
    const asked = about.map((value) => value())
    const isFresh = () => !signal.aborted && about.every((value, index) => value() === asked[index])
    try {
      const answer = await ask(signal)
      return isFresh() ? { answer } : undefined
    } catch (cause) {
      const { text: reason } = await readRefusal(cause, '')
      return isFresh() ? { reason } : undefined
    }
  }
}

const recordOf = (center: MyMember['center']) => (center && typeof center === 'object' ? center : {})

const sharedEvents = (rows: ScheduleEvent[]): SharedEvent[] =>
  rows
    .filter(({ visibility = 'public' }) => visibility === 'public')
    .map((row) => ({
      ...row,
      content: row.description ?? '',
      end: row.end || row.start,
      all_day: row.all_day === true,
      color: row.color || NO_COLOR,
      visibility: 'public',
    }))
