import { computed, reactive, watch } from 'vue'
import { changeProfile, readProfile } from '@/api/profile'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { authSession } from '@/core/session/authSession'
import { useUserStore } from '@/core/session/userStore'
import { formatPhoneNumber } from '@/utils/phone'

/** Name, contacts and consent of the signed-in account, loaded each time `isOpen` becomes true. */
export function useAccountInfo(isOpen: () => boolean, saved: () => void) {
  const user = useUserStore()
  const notify = useNotifications()
  const fields = reactive({ user_name: '', email: '', phone_number: '', marketing_agree: false })
  const { data, loading, error, reload } = useLoad({
    open: isOpen,
    key: 'account',
    read: (_key, signal) => readProfile(signal),
    failure: '계정 정보를 불러오지 못했습니다. 잠시 후 다시 불러와 주세요.',
  })
  const { busy: isSaving, run } = useWrite('계정 정보를 저장하지 못했습니다. 입력한 내용을 확인해 주세요.', {
    owner: () => authSession.version,
    uncertain: UNCERTAIN_BUT_REPEATABLE,
    tell: (text) => notify.error(text),
  })
  const isReady = computed(() => !!data.value && !loading.value && !error.value)
  watch(data, fill)

  return { fields, loading, error, isReady, reload, isSaving, save }

  function fill() {
    fields.user_name = data.value?.user_name ?? ''
    fields.email = data.value?.email ?? ''
    fields.phone_number = formatPhoneNumber(data.value?.phone_number)
    fields.marketing_agree = data.value?.marketing_agree ?? false
  }

  async function save() {
    if (!isReady.value) return
    await run(
      () => changeProfile({ ...fields }),
      (account) => {
        if (user.userInfo) user.setUserInfo({ ...user.userInfo, ...account })
        notify.success('저장 완료')
        saved()
      },
    )
  }
}
