import { computed, onMounted, provide, ref, shallowRef, watch } from 'vue'
import { useEventListener } from '@vueuse/core'
import { useRoute, useRouter } from 'vue-router'
import { useCenterRef } from '@/composables/useCenter'
import { useMayOpen } from '@/composables/useMayOpen'
import { logFailure } from '@/core/errors'
import { appHelp } from '@/core/navigation/help'
import { isAttendanceLocked } from '@/core/center/attendanceLock'
import { useMemberTitle } from '@/core/center/memberTitle'
import { desktopBridge } from '@/core/device/platform'
import { normalizeRole } from '@/core/session/roles'
import { isPageCovered } from '@/core/session/sessionPause'
import { isForGuests } from '@/core/navigation/routeRules'
import { progressIndicator } from '@/core/overlay/progress'
import { useGlobalShortcuts, type RouteCommand, type SystemCommand } from '@/core/navigation/shortcuts'
import { useUserStore } from '@/core/session/userStore'
import { firstStored } from '@/utils/storedText'

/** Keyboard shortcuts to the screens that the user may open, and F1 for help. Used once, by the app's root component. */
export function useAppHelp() {
  const router = useRouter()
  const route = useRoute()
  const user = useUserStore()
  const stored = ref(readStored())
  const routeCenter = useCenterRef()
  const center = computed(() => (routeCenter.value || stored.value.center).trim())
  const role = computed(() => normalizeRole(user.role || stored.value.role))
  const memberTitle = useMemberTitle('', center)
  // Pages for guests must not load anybody's permissions.
  const mayOpen = useMayOpen(() => (isForGuests(route) ? '' : center.value))
  const catalogue = shallowRef<typeof import('@/core/navigation/routeCommands')>()
  const commands = computed(
    () =>
      catalogue.value
        ?.buildRouteCommands({ centerCode: center.value, role: role.value, memberTitle: memberTitle.value })
        .filter(({ to }) => mayOpen(to)) ?? [],
  )
  const closedPaths = computed(() =>
    desktopBridge() && center.value
      ? (catalogue.value?.shellPaths(role.value, center.value).filter((path) => !mayOpen(path)) ?? [])
      : [],
  )
  // Load the commands after the first page.
  void progressIndicator.calm().then(loadCommands)

  provide(appHelp, { commands, executeCommand, openExternal })
  useGlobalShortcuts({
    enabled: () => !isForGuests(route),
    commands,
    onExecute: (command) => void executeCommand(command),
    onOpenHelp: () => void openHelp(),
  })
  watch(() => route.fullPath, renewStored)
  const isLocked = computed(() => isPageCovered() || isAttendanceLocked(center.value))
  watch(
    [() => route.fullPath, () => user.isLoggedIn, role, memberTitle, isLocked, closedPaths],
    tellDesktopShell,
    {
      immediate: true,
      flush: 'post',
    },
  )
  onMounted(renewStored)
  useEventListener(window, 'storage', renewStored)
  useEventListener(window, 'active_role_updated', renewStored)
  useEventListener(window, 'orvena:open-help', openHelp)

  async function loadCommands() {
    try {
      catalogue.value = await import('@/core/navigation/routeCommands')
    } catch (error) {
      logFailure('화면 목록 조회 실패', error)
    }
  }

  function renewStored() {
    stored.value = readStored()
  }

  /** Tells the desktop application the user's role. Its context menu lists the screens of that role. */
  function tellDesktopShell() {
    const isOpen = user.isLoggedIn && !isLocked.value
    desktopBridge()?.setQuickNavigationContext({
      // "locked" keeps the menu empty while the page is covered or a kiosk runs. An empty role would be replaced
      // with the stored one.
      role: isOpen ? role.value : isLocked.value ? 'locked' : '',
      centerCode: isOpen ? center.value : '',
      currentPath: route.fullPath,
      memberTitle: memberTitle.value,
      closedPaths: closedPaths.value,
    })
  }

  async function executeCommand(command?: RouteCommand | SystemCommand | null) {
    if (!command) return
    // A refused navigation leaves the user where they were.
    if (command.type === 'route') return void (await router.push(command.to).catch(() => {}))
    const shell = desktopBridge()
    if (command.action === 'help') await openHelp()
    else if (command.action === 'back') router.back()
    else if (command.action === 'forward') router.forward()
    else if (!shell) location.reload()
    else if (command.action === 'reload') await shell.reload()
    else await shell.reloadIgnoringCache()
  }

  async function openHelp() {
    const code = routeCenter.value
    await router.push(code ? { name: 'KnowledgeList', params: { code } } : { name: 'Help' }).catch(() => {})
  }
}

async function openExternal(address: string) {
  if (!address) return
  try {
    const shell = desktopBridge()
    if (shell) return void (await shell.openExternal(address))
  } catch (error) {
    logFailure('외부 주소 열기 실패', error)
  }
  window.open(address, '_blank', 'noopener,noreferrer')
}

function readStored() {
  return {
    center: firstStored(['active_center', 'activeCenter', 'active_center_code']),
    role: firstStored(['active_role', 'activeRole']),
  }
}
