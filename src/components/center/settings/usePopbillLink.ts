import { computed, reactive, ref, watch } from 'vue'
import { changeCenterSetting } from '@/api/centerSettings'
import { checkPopbill, listSenderNumbers } from '@/api/integrations'
import { useWrite } from '@/composables/useWrite'
import { useNotifications } from '@/core/overlay/notifications'
import { formatBusinessNumber } from '@/utils/businessNumber'
import { ClientError } from '@/utils/clientError'
import { digitsOnly } from '@/utils/digits'
import type { CenterSetting } from './useCenterSetting'

export type PopbillLink = ReturnType<typeof usePopbillLink>

const NOT_CONNECTED = '팝빌 연동을 시작할 수 없습니다. 입력값을 확인해 주세요.'
const NO_NUMBERS = '발신번호 목록을 불러오지 못했습니다.'
const NOT_UNLINKED = '팝빌 연동을 해제하지 못했습니다. 현재 연동 상태를 확인해 주세요.'

/** The centre's Popbill account, which sends its text messages, and its sender number. */
export function usePopbillLink(setting: CenterSetting) {
  const { form } = setting
  const notify = useNotifications()
  const isConnectOpen = ref(false)
  const inputError = ref('')
  const connecting = useWrite(NOT_CONNECTED, { uncertain: NOT_CONNECTED })
  const reading = useWrite(NO_NUMBERS, { uncertain: NO_NUMBERS, tell: (text) => notify.error(text) })
  const unlinking = useWrite(NOT_UNLINKED, { uncertain: NOT_UNLINKED, tell: tellUnlinking })

  /** The fields' values before the dialog was opened; restored if no account is connected. */
  let before: { popbill_id: string; popbill_corp_num: string } | undefined
  watch(isConnectOpen, (isOpen) => {
    const { popbill_id, popbill_corp_num } = form
    if (isOpen) before = { popbill_id, popbill_corp_num }
    else if (before) Object.assign(form, before)
  })
  watch([() => setting.isPopbillLinked, () => setting.senderNumbers], chooseNumber)
  return reactive({
    isConnectOpen,
    connecting: connecting.busy,
    connectError: computed(() => inputError.value || connecting.error.value),
    loadingNumbers: reading.busy,
    unlinking: unlinking.busy,
    connect,
    loadNumbers,
    unlink,
  })

  function chooseNumber() {
    if (!setting.isPopbillLinked) form.sender_number = ''
    else form.sender_number ||= setting.senderNumbers[0]?.number ?? ''
  }

  async function connect() {
    if (setting.locked) return
    const id = form.popbill_id.trim()
    const number = digitsOnly(form.popbill_corp_num)
    inputError.value = problemOf(id, number)
    if (inputError.value) return connecting.reset()
    const account = { popbill_id: id, popbill_corp_num: formatBusinessNumber(number) }
    Object.assign(form, account)
    await connecting.run(
      () => link(account),
      async () => {
        await loadNumbers()
        notify.success('연동 완료')
        before = undefined
        isConnectOpen.value = false
      },
    )
  }

  function problemOf(id: string, number: string) {
    if (!id) return '팝빌 ID를 입력해 주세요.'
    return number.length === 10 ? '' : '사업자등록번호 10자리를 입력해 주세요.'
  }

  async function link(account: { popbill_id: string; popbill_corp_num: string }) {
    if (!(await setting.save()))
      throw new ClientError(setting.saveError || '설정을 저장하지 못했습니다. 다시 시도해 주세요.')
    setting.isPopbillLinked = false
    setting.isPopbillLinked = await checkPopbill(setting.center, account)
    if (!setting.isPopbillLinked)
      throw new ClientError('팝빌 연동을 확인하지 못했습니다. 입력값을 확인한 뒤 다시 시도해 주세요.')
  }

  async function loadNumbers() {
    if (!form.popbill_id || !form.popbill_corp_num) return
    await reading.run(
      () => listSenderNumbers(setting.center),
      (numbers) => {
        const isKnown = numbers.some(({ number }) => number === form.sender_number.trim())
        if (!isKnown) form.sender_number = numbers[0]?.number ?? ''
        setting.senderNumbers = numbers
        if (!numbers.length)
          notify.info('사용 가능한 발신번호가 없습니다. 팝빌에서 발신번호를 등록해 주세요.')
      },
    )
  }

  function unlink() {
    const nothing = { popbill_id: '', popbill_corp_num: '', sender_number: '' }
    return unlinking.run(
      () => changeCenterSetting(setting.center, nothing),
      () => {
        setting.keep(nothing)
        setting.senderNumbers = []
        setting.isPopbillLinked = false
        notify.success('연동 해제 완료')
      },
    )
  }

  async function tellUnlinking(text: string, problem: string) {
    notify.error(text)
    if (problem === 'uncertain') await setting.readAgain('popbill_id', 'popbill_corp_num', 'sender_number')
  }
}
