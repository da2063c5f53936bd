import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { useRoute, useRouter, type NavigationFailure, type RouteLocationRaw } from 'vue-router'
import { listMyCenters, type CenterMembership } from '@/api/centers'
import { authSession, readTokenUserId } from '@/core/session/authSession'
import { enterCenter } from '@/core/center/centerEntry'
import { useNotifications } from '@/core/overlay/notifications'
import { EXTENSION_ROLES } from '@/core/session/roles'
import { fetchUserProfile, type CurrentUser } from '@/core/session/userProfile'
import { useUserStore } from '@/core/session/userStore'
import { createLatestReads } from '@/utils/latestReads'
import { pickAutoCenter, readDefaultCenter, resolveAutoCenter, writeDefaultCenter } from './autoCenter'

interface OpenCenterOptions {
  /** Replaces the current history entry. */
  replace?: boolean
  /** Opens the tool named in the address afterwards. */
  continueTool?: boolean
  memberView?: boolean
}
export type CenterSelection = ReturnType<typeof useCenterSelection>

/** The account's centres, its default centre, and the functions that open them. */
export function useCenterSelection() {
  const route = useRoute()
  const router = useRouter()
  const user = useUserStore()
  const notify = useNotifications()

  const centers = shallowRef<CenterMembership[]>([])
  const isLoaded = ref(false)
  const isFinished = ref(false)
  const error = ref('')
  const isOpeningByItself = ref(false)
  const account = shallowRef<CurrentUser>()
  const defaultCode = ref('')
  const isEmpty = computed(() => isLoaded.value && !centers.value.length)
  const isReady = computed(() => isFinished.value && !isOpeningByItself.value)

  const reads = createLatestReads()
  const owner = sessionOwner()
  let isShown = true
  let openings = 0
  onScopeDispose(() => {
    isShown = false
    reads.dispose()
  })

  return {
    centers,
    error,
    isLoaded,
    isEmpty,
    isReady,
    account,
    defaultCode,
    isCurrent,
    start,
    loadCenters,
    loadAccount,
    openCenter,
    toggleDefault,
  }

  /** Whether the page is still open for the same account. A new session of that account doesn't matter. */
  function isCurrent() {
    return isShown && sessionOwner() === owner
  }

  /**
   * Loads the centres and the account, and opens a centre at once if the address allows it. Returns whether
   * the user has to choose.
   */
  async function start(): Promise<boolean> {
    const { fullPath: address, query } = route
    const isCreateRoute = route.name === 'CenterCreate'
    const before = openings
    // `false` once the user has picked a centre: it must win over the default one, which may still be
    // loading.
    const isUndecided = () => isCurrent() && route.fullPath === address && openings === before
    const accountLoad = loadAccount()
    const chosen = await resolveAutoCenter({
      query,
      isCreateRoute,
      loadUser: () => accountLoad,
      async loadCenters() {
        const list = await loadCenters()
        // A single centre opens without the list being shown first.
        if (list && isUndecided()) isOpeningByItself.value = !!pickAutoCenter(list, '', query, isCreateRoute)
        return list
      },
    })
    void accountLoad.then(forgetVanishedDefault)
    if (!isUndecided()) {
      isOpeningByItself.value = false
      return false
    }
    if (!chosen) return true
    isOpeningByItself.value = true
    try {
      await openCenter(chosen, { replace: true })
    } catch {
      if (isCurrent()) notify.error('교육기관으로 이동하지 못했습니다. 다시 선택해 주세요.')
    } finally {
      isOpeningByItself.value = false
    }
    return false
  }

  async function loadCenters() {
    const signal = reads.start()
    const counts = () => !signal.aborted && isCurrent()
    isLoaded.value = isFinished.value = false
    error.value = ''
    try {
      const list = await listMyCenters(signal)
      if (!counts()) return
      centers.value = list
      isLoaded.value = true
      return list
    } catch {
      if (counts()) error.value = '교육기관 목록을 불러오지 못했습니다. 다시 시도해 주세요.'
    } finally {
      if (counts()) isFinished.value = true
    }
  }

  async function loadAccount() {
    const loaded = await fetchUserProfile().catch(() => undefined)
    // The user may already have opened a centre, which needs the profile.
    if (loaded && sessionOwner() === owner) user.setUserInfo(loaded)
    if (!isCurrent()) return
    account.value = loaded
    defaultCode.value = readDefaultCenter(loaded?.id)
    return loaded
  }

  function forgetVanishedDefault() {
    const { value: code } = defaultCode
    if (!code || !isLoaded.value || !isCurrent()) return
    if (centers.value.some(({ center_code }) => center_code === code)) return
    defaultCode.value = ''
    try {
      writeDefaultCenter(account.value?.id, '')
    } catch {
      // Ignore the failure: the next visit tries to remove the stored value again.
    }
  }

  async function openCenter(
    center: CenterMembership,
    { replace = false, continueTool = true, memberView = false }: OpenCenterOptions = {},
  ): Promise<NavigationFailure | void | undefined> {
    if (!isCurrent()) return
    openings++
    enterCenter(center)
    const { center_code: code, role } = center
    const go = (target: RouteLocationRaw) => (replace ? router.replace(target) : router.push(target))
    if (memberView) return go({ name: 'SwitchCenterView', params: { code, mode: 'member' } })
    const tool = continueTool && (await askedTool(center))
    return go(tool || { name: HOMES[role] ?? 'Dashboard', params: { code } })
  }

  /** Returns the page of the tool that the user chose before there was a centre to use it in. */
  async function askedTool({ center_code: code, role }: CenterMembership) {
    const { tool: id } = route.query
    if (typeof id !== 'string') return
    const [{ productCatalog }, { selectedToolRoute }] = await Promise.all([
      import('@/utils/productCatalog'),
      import('./toolRoute'),
    ])
    const tools = [...productCatalog.extensions, ...productCatalog.utilities]
    const mayOpen = tools.find((tool) => tool.id === id)?.kind === 'utility' || EXTENSION_ROLES.includes(role)
    return mayOpen ? selectedToolRoute(id, tools, code) : undefined
  }

  function toggleDefault({ center_code: code }: CenterMembership) {
    const chosen = defaultCode.value === code ? '' : code
    try {
      writeDefaultCenter(account.value?.id, chosen)
    } catch {
      return notify.error('기본 기관 설정을 저장하지 못했습니다.')
    }
    defaultCode.value = chosen
    notify.success(chosen ? '이 기기의 기본 기관으로 지정했습니다.' : '기본 기관을 해제했습니다.')
  }
}

const HOMES: Record<string, string> = { driver: 'DriverDashboard', member: 'MemberDashboard' }
const sessionOwner = () => readTokenUserId(authSession.getAccess())
