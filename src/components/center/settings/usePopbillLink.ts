import { reactive, ref, watch } from 'vue'
import { changeCenterSetting } from '@/api/centerSettings'
import { checkPopbill, listSenderNumbers } from '@/api/integrations'
import { failureKind } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { formatBusinessNumber } from '@/utils/businessNumber'
import { digitsOnly } from '@/utils/digits'
import { failureDetail } from './settingFailure'
import type { CenterSetting } from './useCenterSetting'

export type PopbillLink = ReturnType<typeof usePopbillLink>

/** The centre's account with Popbill, through which its text messages go, and the number that they come from. */
export function usePopbillLink(setting: CenterSetting) {
  const { form } = setting
  const notify = useNotifications()
  const isConnectOpen = ref(false)
  const connecting = ref(false)
  const connectError = ref('')
  const loadingNumbers = ref(false)
  const unlinking = ref(false)

  watch(() => [setting.isPopbillLinked, setting.senderNumbers], chooseNumber)
  return reactive({
    isConnectOpen,
    connecting,
    connectError,
    loadingNumbers,
    unlinking,
    connect,
    loadNumbers,
    unlink,
  })

  function chooseNumber() {
    if (!setting.isPopbillLinked) form.sender_number = ''
    else form.sender_number ||= setting.senderNumbers[0]?.number ?? ''
  }

  async function connect() {
    if (connecting.value || setting.locked) return
    const id = form.popbill_id.trim()
    const number = digitsOnly(form.popbill_corp_num)
    connectError.value = problemOf(id, number)
    if (connectError.value) return
    connecting.value = true
    const account = { popbill_id: id, popbill_corp_num: formatBusinessNumber(number) }
    Object.assign(form, account)
    try {
      connectError.value = await link(account)
    } catch (error) {
      if (!setting.concerns('popbill', error)) return
      setting.isPopbillLinked = false
      connectError.value = failureDetail(error, '팝빌 연동을 시작할 수 없습니다. 입력값을 확인해 주세요.')
    } finally {
      connecting.value = false
    }
  }

  function problemOf(id: string, number: string) {
    if (!id) return '팝빌 ID를 입력해 주세요.'
    return number.length === 10 ? '' : '사업자등록번호 10자리를 입력해 주세요.'
  }

  /** Answers what went wrong; nothing when the account is linked. */
  async function link(account: { popbill_id: string; popbill_corp_num: string }) {
    if (!(await setting.save())) return setting.saveError || '설정을 저장하지 못했습니다. 다시 시도해 주세요.'
    setting.isPopbillLinked = await checkPopbill(setting.center, account)
    if (!setting.isPopbillLinked)
      return '팝빌 연동을 확인하지 못했습니다. 입력값을 확인한 뒤 다시 시도해 주세요.'
    await loadNumbers()
    notify.success('연동 완료')
    isConnectOpen.value = false
    return ''
  }

  async function loadNumbers() {
    if (!form.popbill_id || !form.popbill_corp_num) return
    loadingNumbers.value = true
    try {
      const numbers = await listSenderNumbers(setting.center)
      if (!setting.isOpen()) return
      const isKnown = numbers.some(({ number }) => number === form.sender_number.trim())
      if (!isKnown) form.sender_number = numbers[0]?.number ?? ''
      setting.senderNumbers = numbers
      if (!numbers.length) notify.info('사용 가능한 발신번호가 없습니다. 팝빌에서 발신번호를 등록해 주세요.')
    } catch (error) {
      if (setting.concerns('sender numbers', error))
        notify.error(failureDetail(error, '발신번호 목록을 불러오지 못했습니다.'))
    } finally {
      loadingNumbers.value = false
    }
  }

  async function unlink() {
    if (unlinking.value) return
    unlinking.value = true
    const nothing = { popbill_id: '', popbill_corp_num: '', sender_number: '' }
    try {
      await changeCenterSetting(setting.center, nothing)
      if (!setting.isOpen()) return
      setting.keep(nothing)
      setting.senderNumbers = []
      setting.isPopbillLinked = false
      notify.success('연동 해제 완료')
    } catch (error) {
      if (!setting.concerns('popbill', error)) return
      notify.error('팝빌 연동을 해제하지 못했습니다. 현재 연동 상태를 확인해 주세요.')
      if (failureKind(error) === 'uncertain')
        await setting.readAgain('popbill_id', 'popbill_corp_num', 'sender_number')
    } finally {
      unlinking.value = false
    }
  }
}
