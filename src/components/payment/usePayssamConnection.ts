import { computed, reactive, ref, watch } from 'vue'
import {
  applyForPayssam,
  changePayssamConnection,
  readPayssamConnection,
  type PayssamConnection,
} from '@/api/payssam'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { openOutsideWindow, type OutsideWindow } from '@/core/outsideWindow'
import { onPageReturn } from '@/core/pageReturn'
import { ClientError } from '@/utils/clientError'
import { webAddress } from '@/utils/links'
import { reviewOf, reviewText } from './payssamReview'

export type PayssamCard = ReturnType<typeof usePayssamConnection>

const NOT_REFRESHED = '연동 상태를 확인하지 못했습니다.'
const NOT_DONE = '연동 요청을 처리하지 못했습니다.'
const UNCERTAIN = '연동 요청 결과를 확인하지 못했습니다. 연동 상태를 확인해 주세요.'

/** A centre's connection to the bill service: apply, follow the review, disconnect. The server talks to the service. */
export function usePayssamConnection(center: string) {
  const status = useLoad({
    key: center,
    read: readPayssamConnection,
    failure: '연동 상태를 불러오지 못했습니다.',
    showsServerReason: true,
    area: 'payssam',
  })
  const running = ref(false)
  const refreshing = useWrite(NOT_REFRESHED, {
    busy: running,
    uncertain: NOT_REFRESHED,
    tell: (text) => (status.error.value = text),
  })
  /**
   * Loads the connection's state when the user returns to this window. Buttons stay enabled meanwhile, because the
   * click with which the user returns may be on one of them.
   */
  const following = useWrite(NOT_REFRESHED, {
    uncertain: NOT_REFRESHED,
    tell: (text) => (status.error.value = text),
  })
  const requesting = useWrite(NOT_DONE, {
    busy: running,
    uncertain: UNCERTAIN,
    tell: (_text, problem) => problem === 'uncertain' && status.reload(),
  })
  const card = reactive({
    connection: status.data,
    /** Whether the connection's state is being loaded. `running`: an action is being carried out. */
    loading: status.loading,
    running,
    statusError: status.error,
    actionError: requesting.error,
    /** Address of the bill service's page for the next step. The server returns it when the centre applies. */
    address: '',
    /** Message if the window for `address` didn't open or was closed. */
    windowNote: '',
    businessNumber: '',
    numberError: '',
    dialog: undefined as 'number' | 'signup' | 'disconnect' | undefined,
    isHelpOpen: false,
  })
  const review = computed(() => reviewOf(status.data.value))
  const busy = computed(() => card.loading || card.running)
  let opened: OutsideWindow | undefined

  watch(status.data, finishWhenLinked, { flush: 'sync' })
  // Our server's state may be older than the service's: ask the service after the first response.
  watch(status.data, () => isUnderReview() && refresh(), { once: true })
  watch(() => card.businessNumber, forgetAddress)
  onPageReturn(comeBack)
  return reactive({
    card,
    review,
    busy,
    status: computed(() => reviewText(status.data.value, card.loading)),
    check,
    openConnection,
    disconnect,
  })

  function isUnderReview() {
    return review.value.canRefresh && !review.value.isLinked
  }

  function take(connection: PayssamConnection) {
    status.data.value = connection
    status.error.value = ''
  }

  function finishWhenLinked() {
    if (!review.value.isLinked) return
    if (card.dialog !== 'disconnect') card.dialog = undefined
    card.isHelpOpen = false
    card.businessNumber = ''
    forgetAddress()
  }

  function forgetAddress() {
    card.address = card.windowNote = card.numberError = ''
    opened = undefined
  }

  /** Loads the connection's state from the bill service if possible, else as our server last stored it. */
  async function check() {
    if (!busy.value) await (review.value.canRefresh ? refresh() : status.reload())
  }

  function refresh() {
    return refreshing.run(() => changePayssamConnection(center, 'refresh'), take)
  }

  async function disconnect() {
    if (!review.value.canDisconnect) return
    await requesting.run(
      () => changePayssamConnection(center, 'disconnect'),
      (connection) => {
        take(connection)
        card.businessNumber = ''
        card.dialog = undefined
      },
    )
  }

  async function openConnection(signsUp: boolean) {
    if (busy.value || !review.value.canStart) return
    const number = signsUp ? '' : card.businessNumber.replace(/[-\s]/g, '')
    if (number && !/^\d{10}$/.test(number)) {
      card.numberError = '사업자등록번호 10자리를 입력해 주세요.'
      return
    }
    card.numberError = card.windowNote = ''
    opened = undefined
    const target = openBlankWindow()
    const hasAddress = await requesting.run(
      () => apply(number),
      (address) => showAddress(address, target),
    )
    if (!hasAddress) target?.close()
  }

  async function apply(number: string) {
    const address = webAddress(await applyForPayssam(center, number))
    if (!address) throw new ClientError(NOT_DONE)
    return address
  }

  async function showAddress(address: string, target?: OutsideWindow) {
    card.address = address
    card.dialog = undefined
    if (!target) card.windowNote = '새 창이 열리지 않았습니다. 아래에서 다시 열어 주세요.'
    else if (target.show(address)) opened = target
    else card.windowNote = WINDOW_CLOSED
    await status.reload()
  }

  /** Updates the state when the user returns: the review may have progressed. */
  function comeBack() {
    if (opened?.closed && card.address) {
      card.windowNote = WINDOW_CLOSED
      opened = undefined
    }
    if (busy.value || !isUnderReview()) return
    const known = status.data.value
    void following.run(
      () => changePayssamConnection(center, 'refresh'),
      (connection) => busy.value || status.data.value !== known || take(connection),
    )
  }
}

const WINDOW_CLOSED = '연결 창을 닫았습니다. 아래에서 다시 열 수 있습니다.'

function openBlankWindow() {
  try {
    return openOutsideWindow()
  } catch {
    return undefined
  }
}
