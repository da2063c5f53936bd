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

/** The signed-in account, its active centre and its role there. */
export const useUserStore = defineStore('user', () => {
  const accessToken = accessTokenCopy
  // Give this window its own copy of the stored data. Not in the phone app: it has only one window, and its
  // earlier versions stored tokens there.
  if (!isNativeApp()) windowStorage.settle('user', ...CENTER_KEYS)
  const activeCenter = ref(windowStorage.getItem('active_center') ?? '')
  const activeRole = ref(windowStorage.getItem('active_role') ?? '')
  /** May load late or not at all: identify the account by `currentAccount` instead. */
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

  /** `endedAccount`: the account whose session others have ended. Its exam answers are kept. */
  function clearTokens(endedAccount?: string) {
    // Before the account is cleared: listeners need to know who was signed in.
    window.dispatchEvent(new Event('orvena:session-ended'))
    centerMemberView.clear()
    clearExamAnswerDrafts(endedAccount)
    accessToken.value = ''
    authSession.clear(endedAccount)
    setDefaultAuthorization('')
    if (isNativeApp()) void forgetPreference('access_token')
  }

  /**
   * `keepAnswersOf`: the account that has just signed in. Its exam answers are kept although `user` is
   * still `null`.
   */
  function setUserInfo(user: CurrentUser | null, keepAnswersOf?: string) {
    window.dispatchEvent(new CustomEvent('orvena:user-context', { detail: user?.id }))
    clearExamAnswerDrafts(user?.id ?? keepAnswersOf)
    userInfo.value = user
  }

  /** Stores code, role and name together: another window may have stored those of another centre. */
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
   * Signs out on this device, whatever the server responds. `endedAccount`: the account whose session the
   * server or others have ended. Its exam answers and the unsaved input in other windows are kept.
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

/** Reads the user's stored data. In a new window it may be another account's: then the user has to choose a centre. */
function readOwnRecord(): object {
  try {
    const record = JSON.parse(windowStorage.getItem('user') ?? '{}')
    const [account, id] = [currentAccount(), record.userInfo?.id]
    return account && id && String(id) !== account ? { activeCenter: '', activeRole: '' } : record
  } catch {
    return {}
  }
}

/** Stops the account's push notifications on this phone. */
async function removeDevice(access: string) {
  const { removePushDevice } = await import('../device/phoneApp/pushDevice')
  await removePushDevice(access)
}

/** Removes the token that earlier phone apps stored. Failures don't matter: this version never reads it. */
async function forgetPreference(key: string) {
  const { Preferences } = await import('@capacitor/preferences')
  await Preferences.remove({ key }).catch(() => {})
}
