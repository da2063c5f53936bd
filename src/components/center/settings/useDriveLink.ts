import { reactive, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { disconnectDrive, readDriveConsentUrl } from '@/api/integrations'
import { useWrite } from '@/composables/useWrite'
import { useNotifications } from '@/core/overlay/notifications'
import { onPageReturn } from '@/core/pageReturn'
import { webAddress } from '@/utils/links'
import type { CenterSetting } from './useCenterSetting'

export type DriveLink = ReturnType<typeof useDriveLink>

const NO_ADDRESS = '연동 페이지 주소를 불러오지 못했습니다. 잠시 후 다시 시도해 주세요.'
const NOT_UNLINKED = '연동을 해제하지 못했습니다. 현재 연동 상태를 확인해 주세요.'

/**
 * Links the centre's Google account: opens Google's consent page and handles the return to the settings page.
 */
export function useDriveLink(setting: CenterSetting) {
  const route = useRoute()
  const router = useRouter()
  const notify = useNotifications()
  const notice = ref<{ tone: 'neutral' | 'error'; text: string }>()
  const consentUrl = ref('')
  const isConsentOpen = ref(false)
  /**
   * Whether Google's page is open. The desktop application shows it in the system's browser, so this page
   * stays open.
   */
  let isAtGoogle = false
  const asking = useWrite(NO_ADDRESS, { uncertain: NO_ADDRESS, tell: (text) => notify.error(text) })
  const unlinking = useWrite(NOT_UNLINKED, { uncertain: NOT_UNLINKED, tell: tellUnlinking })
  onPageReturn(comeBack)
  return reactive({
    notice,
    isConsentOpen,
    fetching: asking.busy,
    unlinking: unlinking.busy,
    start,
    leaveForConsent,
    takeReturn,
    unlink,
  })

  function start() {
    return asking.run(
      () => readDriveConsentUrl(setting.center),
      (address) => {
        consentUrl.value = webAddress(address) ?? ''
        if (!consentUrl.value) return void notify.error('연동 URL을 가져오지 못했습니다.')
        isConsentOpen.value = true
        notice.value = undefined
      },
    )
  }

  /** Saves all input before Google's page replaces this one. */
  async function leaveForConsent() {
    isConsentOpen.value = false
    if (!(await setting.save())) return
    isAtGoogle = true
    location.assign(consentUrl.value)
  }

  async function comeBack() {
    if (!isAtGoogle) return
    await setting.readAgain('gdrive_folder_id', 'gdrive_folder_name')
    // If no account is linked yet, the user may still be on Google's page.
    isAtGoogle = !setting.isDriveLinked
  }

  /** Handles the return from Google. Returns whether the address came from there. */
  async function takeReturn() {
    const { drive_oauth, drive, message: _message, ...query } = route.query
    const result = drive_oauth ?? (drive === 'success' ? drive : undefined)
    if (!['success', 'cancelled', 'error'].includes(String(result))) return false
    if (result === 'success' && setting.isDriveLinked) notify.success('연동 완료')
    else if (result === 'cancelled')
      notice.value = {
        tone: 'neutral',
        text: 'Google 연결을 취소했습니다. 다시 시작할 수 있습니다.',
      }
    else
      notice.value = {
        tone: 'error',
        text: 'Google 연결을 확인하지 못했습니다. 다시 시작해 주세요.',
      }
    await router.replace({ query: { ...query, tab: 'integration' } })
    return true
  }

  function unlink() {
    return unlinking.run(
      () => disconnectDrive(setting.center),
      () => {
        setting.keep({ gdrive_folder_id: '', gdrive_folder_name: '' })
        setting.isDriveLinked = false
        notify.success('연동 해제 완료')
      },
    )
  }

  async function tellUnlinking(text: string, problem: string) {
    notify.error(text)
    if (problem === 'uncertain') await setting.readAgain('gdrive_folder_id', 'gdrive_folder_name')
  }
}
