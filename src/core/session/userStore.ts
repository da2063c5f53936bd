import { defineStore, type PiniaPluginContext } from 'pinia'
import { computed, ref } from 'vue'
import { apiClient, setDefaultAuthorization, setDefaultCenter } from '../apiClient'
import { accessTokenCopy, authSession, BY_OTHERS, currentAccount, type AuthTokens } from './authSession'
import { biometricLogin } from './biometricLogin'
import { storedCenterName } from '../center/activeCenter'
import { centerMemberView } from '../center/centerMemberView'
import { clearExamAnswerDrafts } from './examDrafts'
import { useNotifications } from '../overlay/notifications'
import { isNativeApp } from '../device/platform'
import type { CurrentUser } from './userProfile'
import { windowStorage } from '@/utils/storedText'

interface Membership {
  center: string
  role: string
}

const CENTER_KEYS = ['active_center', 'active_role', 'active_center_name']

/** Who is signed in, and where: the active centre, the role in it and the account's record. */
export const useUserStore = defineStore('user', () => {
  const accessToken = accessTokenCopy
  // Earlier phone apps kept tokens in the record, and a phone has no second window.
  if (!isNativeApp()) windowStorage.settle('user', ...CENTER_KEYS)
  const activeCenter = ref(windowStorage.getItem('active_center') ?? '')
  const activeRole = ref(windowStorage.getItem('active_role') ?? '')
  const userInfo = ref<CurrentUser | null>(null)
  const membership = ref<Membership | null>(null)
  const centerSetting = ref<{ member_title?: string } | null>(null)
  const loggingOut = ref(false)
  let running: Promise<{ serverRevoked: boolean }> | undefined

  const isLoggedIn = computed(() => !!accessToken.value)
  const role = computed(() =>
    accessToken.value && centerMemberView.isMember(activeCenter.value)
      ? 'member'
      : membership.value?.role || activeRole.value,
  )
  const memberTitle = computed(() => centerSetting.value?.member_title || '회원')

  return {
    accessToken,
    activeCenter,
    activeRole,
    userInfo,
    membership,
    centerSetting,
    loggingOut,
    isLoggedIn,
    role,
    memberTitle,
    setTokens,
    replaceTokens,
    clearTokens,
    setUserInfo,
    setCenterAndRole,
    clearCenterAndRole,
    endLocalSession,
    logout,
    finishLogout,
    resetUserState: logout,
  }

  function setTokens(tokens: AuthTokens) {
    authSession.setAccess(tokens.access)
    if (tokens.refresh) authSession.setRefresh(tokens.refresh)
  }

  function replaceTokens(tokens: AuthTokens) {
    authSession.replaceTokens(tokens)
    setDefaultAuthorization(tokens.access)
  }

  /** The exam answers of an account whose session others have ended stay. */
  function clearTokens(endedAccount?: string) {
    // Listeners still see who was signed in.
    window.dispatchEvent(new Event('orvena:session-ended'))
    centerMemberView.clear()
    clearExamAnswerDrafts(endedAccount)
    accessToken.value = ''
    authSession.clear(endedAccount)
    setDefaultAuthorization('')
    if (isNativeApp()) void forgetPreference('access_token')
  }

  /** Without a record yet, the exam answers of the account that has just signed in may stay. */
  function setUserInfo(user: CurrentUser | null, keepAnswersOf?: string) {
    window.dispatchEvent(new CustomEvent('orvena:user-context', { detail: user?.id }))
    clearExamAnswerDrafts(user?.id ?? keepAnswersOf)
    userInfo.value = user
  }

  /** All three are kept together: another window may have kept another centre meanwhile, and its name there. */
  function setCenterAndRole(center: string, roleThere: string, name = storedCenterName(center)) {
    if (center !== activeCenter.value || centerMemberView.isMember(activeCenter.value))
      centerMemberView.clear()
    membership.value = null
    activeCenter.value = center
    activeRole.value = roleThere
    windowStorage.setItem('active_center', center)
    windowStorage.setItem('active_role', roleThere)
    windowStorage.setItem('active_center_name', name)
  }

  function clearCenterAndRole() {
    centerMemberView.clear()
    activeCenter.value = activeRole.value = ''
    setDefaultCenter('')
    for (const key of CENTER_KEYS) {
      localStorage.removeItem(key)
      sessionStorage.removeItem(key)
    }
  }

  /**
   * Signed out on this device, whatever the server says. An account whose session was ended by the server or by others finds
   * what it has typed again: the answers of a running exam, and other windows.
   */
  function endLocalSession(endedAccount?: string) {
    authSession.markLoggedOut(endedAccount ? BY_OTHERS : currentAccount())
    biometricLogin.suspendAutomaticLogin()
    clearTokens(endedAccount)
    clearCenterAndRole()
    userInfo.value = membership.value = centerSetting.value = null
    localStorage.removeItem('autoLogin')
  }

  function logout(endedAccount?: string) {
    if (!running) {
      loggingOut.value = true
      running = finishLogout(endedAccount).finally(() => {
        running = undefined
        loggingOut.value = false
      })
    }
    return running
  }

  async function finishLogout(endedAccount?: string) {
    const refresh = authSession.getRefresh() || undefined
    const device = isNativeApp() && removeDevice(authSession.getAccess()).catch(() => {})
    endLocalSession(endedAccount)
    try {
      const options = { skipAuth: true, skipAuthRefresh: true, timeout: 3_000 }
      await Promise.all([apiClient.post('/user/logout/', { refresh }, options), device])
      return { serverRevoked: true }
    } catch {
      useNotifications().warning(
        '이 기기에서는 로그아웃했습니다. 서버의 자동 로그인 해제를 확인하지 못했습니다.',
      )
      return { serverRevoked: false }
    }
  }
})

const KEPT = ['activeCenter', 'activeRole', 'userInfo', 'membership', 'centerSetting']
/** Pinia plugin: keeps the user's record over a reload of the window. */
export function keepUser({ store }: PiniaPluginContext) {
  if (store.$id !== 'user') return
  store.$patch(keptOf(readOwnRecord()))
  const keep = (state: object) => windowStorage.setItem('user', JSON.stringify(keptOf(state)))
  store.$subscribe((_change, state) => keep(state), { detached: true })
}
const keptOf = (record: object) =>
  Object.fromEntries(Object.entries(record).filter(([field]) => KEPT.includes(field)))

/** A new window may find what somebody else's has written last: then its centre is entered anew. */
function readOwnRecord(): object {
  try {
    const record = JSON.parse(windowStorage.getItem('user') ?? '{}')
    const [account, id] = [currentAccount(), record.userInfo?.id]
    return account && id && String(id) !== account ? { activeCenter: '', activeRole: '' } : record
  } catch {
    return {}
  }
}

/** The phone gets no more notices of the account. */
async function removeDevice(access: string) {
  const { removePushDevice } = await import('../device/phoneApp/pushDevice')
  await removePushDevice(access)
}

/** Earlier phone apps kept the token there; a failure leaves nothing that this version reads. */
async function forgetPreference(key: string) {
  const { Preferences } = await import('@capacitor/preferences')
  await Preferences.remove({ key }).catch(() => {})
}
