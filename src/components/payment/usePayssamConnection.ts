import { computed, onScopeDispose, reactive, watch } from 'vue'
import {
  applyForPayssam,
  changePayssamConnection,
  readPayssamConnection,
  type PayssamConnection,
} from '@/api/payssam'
import { isCancelled, logFailure } from '@/core/errors'
import { onPageReturn } from '@/core/pageReturn'
import { errorMessage } from '@/utils/errorMessage'
import { webAddress } from '@/utils/links'
import { reviewOf, reviewText } from './payssamReview'

export type PayssamCard = ReturnType<typeof usePayssamConnection>

const fresh = () => ({
  connection: undefined as PayssamConnection | undefined,
  /** A read is under way; `running`: an action is. */
  loading: false,
  running: false,
  statusError: '',
  actionError: '',
  /** Where the centre goes on with the service, as the last application answered it. */
  address: '',
  /** What became of the window that opened there. */
  windowNote: '',
  businessNumber: '',
  numberError: '',
  dialog: undefined as 'number' | 'signup' | 'disconnect' | undefined,
  isHelpOpen: false,
})

/** A centre's connection to the bill service: apply, follow the review, disconnect. The server talks to the service. */
export function usePayssamConnection(center: () => string) {
  const card = reactive(fresh())
  const review = computed(() => reviewOf(card.connection))
  const busy = computed(() => card.loading || card.running)
  let opened: Window | null = null
  /** The review is asked for again whenever the user comes back to this window. */
  let isWatching = false
  let [reads, actions] = [0, 0]

  watch(center, begin, { immediate: true })
  watch(() => card.businessNumber, forgetAddress)
  onPageReturn(comeBack)
  onScopeDispose(leave)
  return reactive({
    card,
    review,
    busy,
    status: computed(() => reviewText(card.connection, card.loading)),
    check,
    openConnection,
    disconnect: () => act('disconnect'),
  })

  function begin() {
    leave()
    Object.assign(card, fresh())
    void read()
  }

  function leave() {
    reads++
    actions++
    opened = null
    isWatching = false
  }

  /** Asks the service itself where that is possible, else only our server. */
  async function check() {
    if (busy.value) return
    await (review.value.canRefresh ? act('refresh') : read())
  }

  async function read(asksService = true) {
    const turn = ++reads
    card.loading = true
    try {
      const connection = await readPayssamConnection(center())
      if (turn !== reads) return
      take(connection)
      if (asksService && review.value.canRefresh && !review.value.isLinked) await act('refresh')
    } catch (error) {
      if (isCancelled(error)) return
      logFailure('payssam', error)
      const text = await errorMessage(error, '연동 상태를 불러오지 못했습니다.')
      if (turn === reads) card.statusError = text
    } finally {
      if (turn === reads) card.loading = false
    }
  }

  function take(connection: PayssamConnection) {
    card.connection = connection
    card.statusError = ''
    isWatching = review.value.canRefresh && !review.value.isLinked
    if (!review.value.isLinked) return
    if (card.dialog !== 'disconnect') card.dialog = undefined
    card.isHelpOpen = false
    card.businessNumber = ''
    forgetAddress()
  }

  function forgetAddress() {
    card.address = card.windowNote = card.numberError = ''
    opened = null
  }

  async function openConnection(signsUp: boolean) {
    if (busy.value || !review.value.canStart) return
    const number = signsUp ? '' : card.businessNumber.replace(/[-\s]/g, '')
    if (number && !/^\d{10}$/.test(number)) {
      card.numberError = '사업자등록번호 10자리를 입력해 주세요.'
      return
    }
    card.numberError = card.windowNote = ''
    opened = null
    await act('apply', openBlankWindow(), number)
  }

  async function act(action: 'apply' | 'refresh' | 'disconnect', target?: Window | null, number = '') {
    const isAllowed = {
      apply: true,
      refresh: review.value.canRefresh,
      disconnect: review.value.canDisconnect,
    }
    if (card.running || !isAllowed[action]) return target?.close()
    const turn = ++actions
    const isCurrent = () => turn === actions
    card.running = true
    if (action !== 'refresh') card.actionError = ''
    try {
      if (action === 'apply') await apply(number, target, isCurrent)
      else {
        const connection = await changePayssamConnection(center(), action)
        if (!isCurrent()) return
        take(connection)
        if (action === 'disconnect') card.businessNumber = ''
      }
      if (isCurrent() && card.dialog === 'disconnect') card.dialog = undefined
    } catch (error) {
      target?.close()
      if (isCurrent()) await tellFailure(action, error, isCurrent)
    } finally {
      if (isCurrent()) card.running = false
    }
  }

  async function apply(number: string, target: Window | null | undefined, isCurrent: () => boolean) {
    const address = webAddress(await applyForPayssam(center(), number))
    if (!isCurrent()) return target?.close()
    if (!address) throw new Error('No web address')
    card.address = address
    card.dialog = undefined
    isWatching = true
    if (!target) card.windowNote = '새 창이 열리지 않았습니다. 아래에서 다시 열어 주세요.'
    else if (target.closed) card.windowNote = WINDOW_CLOSED
    else {
      target.location.replace(address)
      opened = target
    }
    await read(false)
  }

  async function tellFailure(action: string, error: unknown, isCurrent: () => boolean) {
    logFailure('payssam', error)
    const isRefresh = action === 'refresh'
    const fallback = isRefresh ? '연동 상태를 확인하지 못했습니다.' : '연동 요청을 처리하지 못했습니다.'
    const text = await errorMessage(error, fallback)
    if (isCurrent()) card[isRefresh ? 'statusError' : 'actionError'] = text
  }

  function comeBack() {
    if (opened?.closed && card.address) {
      card.windowNote = WINDOW_CLOSED
      opened = null
    }
    if (isWatching && !busy.value && review.value.canRefresh) void act('refresh')
  }
}

const WINDOW_CLOSED = '연결 창을 닫았습니다. 아래에서 다시 열 수 있습니다.'

/** While the click still counts as the user's; its address comes later. */
function openBlankWindow() {
  try {
    const target = window.open('about:blank')
    if (target) target.opener = null
    return target
  } catch {
    return null
  }
}
