import { computed, nextTick, onScopeDispose, reactive, ref, watch } from 'vue'
import { useEventListener, useTimeoutFn } from '@vueuse/core'
import { progressIndicator } from '@/core/overlay/progress'
import { formatPhoneNumber } from '@/utils/phone'
import { createRequestId } from '@/utils/requestIdentity'
import { readDraft, saveDraft, shopErrorMessage } from './api'
import type { ShopOrderDraft, ShopOrderer, ShopShippingAddress } from './records'
import { cartLines, shopBuyer } from './store'
import { cartKey } from './useCartQuote'

const TYPING_PAUSE_MS = 400
const NOT_SAVED = '입력 내용 저장에 실패했습니다. 페이지를 닫지 말고 다시 시도해 주세요.'
const noOrderer = (): ShopOrderer => ({ name: '', phone: '', email: '' })
const noAddress = (): ShopShippingAddress => ({
  name: '',
  phone: '',
  zipcode: '',
  address: '',
  address_detail: '',
  memo: '',
})

/** The content of the order form. The server saves it during typing, so that the buyer can continue on another device. */
export function useOrderDraft() {
  const form = reactive({ buyer: noOrderer(), shipping: noAddress() })
  const requestId = ref(createRequestId())
  const isRead = ref(false)
  const loading = ref(false)
  const loadError = ref('')
  const saveError = ref('')
  /** Id of the buyer whose text is in the form. The text stays if the session ends and the same buyer signs in again. */
  const owner = ref<number>()
  const ready = computed(() => isRead.value && owner.value === shopBuyer.value?.id)
  const isUnsaved = ref(false)
  const savesUnderWay = ref(0)
  /**
   * Increases when the draft is loaded again and when the page closes. Responses to requests of an earlier generation are
   * ignored.
   */
  let generation = 0
  let lastSave: Promise<void> = Promise.resolve()
  let isHeld = false
  let changedWhileHeld = false
  const typing = useTimeoutFn(() => void save().catch(() => {}), TYPING_PAUSE_MS, { immediate: false })

  watch(
    () => shopBuyer.value?.id,
    (id) => {
      if (!id) typing.stop()
      else if (id !== owner.value || !isRead.value) void read()
      else if (isUnsaved.value) typing.start()
    },
    { immediate: true },
  )
  watch([form, cartLines], noteEdit)
  onScopeDispose(() => generation++)
  useEventListener(window, 'beforeunload', (event) => {
    if (isUnsaved.value || savesUnderWay.value || isHeld) event.preventDefault()
  })

  return {
    form,
    requestId,
    ready,
    loading,
    loadError,
    saveError,
    read,
    saveNow,
    saveForOrder,
    hold,
    takeNewRequestId,
    follow,
  }

  /** Returns a function that tells whether the draft is still the same: not loaded again, and its page not closed. */
  function follow() {
    const started = generation
    return () => started === generation
  }

  async function read() {
    const isCurrent = (generation++, follow())
    typing.stop()
    lastSave = lastSave.catch(() => {})
    isRead.value = isUnsaved.value = isHeld = false
    const buyer = shopBuyer.value
    if (!buyer) return
    loading.value = true
    loadError.value = ''
    try {
      const draft = await readDraft()
      if (!isCurrent()) return
      fill(overlaid(noOrderer(), buyer, draft.buyer), overlaid(noAddress(), draft.shipping))
      requestId.value = (draft.cart_key === cartKey() && draft.request_id) || createRequestId()
      owner.value = buyer.id
      // Let the form's watcher run before `isRead` is set: filling the form must not count as an edit.
      await nextTick()
      if (isCurrent()) isRead.value = true
    } catch (cause) {
      if (isCurrent()) loadError.value = shopErrorMessage(cause)
    } finally {
      if (isCurrent()) loading.value = false
    }
  }

  function fill(buyer: ShopOrderer, shipping: ShopShippingAddress) {
    const { name, phone, email } = buyer
    form.buyer = { name, phone: formatPhoneNumber(phone), email }
    form.shipping = { ...shipping, phone: formatPhoneNumber(shipping.phone) }
  }

  function noteEdit() {
    if (!isRead.value) return
    if (isHeld) {
      changedWhileHeld = true
      return
    }
    takeNewRequestId()
    typing.start()
  }

  /** Gives the order a new id: the server may already know the old one with other content. */
  function takeNewRequestId() {
    requestId.value = createRequestId()
    isUnsaved.value = true
  }

  /**
   * Keeps the order's request id unchanged while the order is being sent. If the form is edited meanwhile, it gets a new one
   * afterwards.
   */
  function hold(on: boolean) {
    isHeld = on
    if (on) changedWhileHeld = false
    else if (changedWhileHeld) noteEdit()
  }

  /** Saves the form as it is now, after all earlier saves have ended. */
  function save(): Promise<void> {
    typing.stop()
    if (!isRead.value || !isUnsaved.value) return lastSave
    const isCurrent = follow()
    const draft: ShopOrderDraft = {
      buyer: { ...form.buyer },
      shipping: { ...form.shipping },
      request_id: requestId.value,
      cart_key: cartKey(),
    }
    isUnsaved.value = false
    savesUnderWay.value++
    lastSave = lastSave
      .catch(() => {})
      .then(() => (isCurrent() ? send(draft, isCurrent) : undefined))
      .finally(() => savesUnderWay.value--)
    return lastSave
  }

  async function send(draft: ShopOrderDraft, isCurrent: () => boolean) {
    try {
      await saveDraft(draft)
      if (isCurrent()) saveError.value = ''
    } catch (cause) {
      if (isCurrent()) {
        isUnsaved.value = true
        saveError.value = NOT_SAVED
      }
      throw cause
    }
  }

  /** Saves the draft even without edits, so that it has the same request id as the order. */
  function saveForOrder() {
    isUnsaved.value = true
    return saveNow()
  }

  /** Saves and shows the progress bar, because the buyer is waiting. */
  async function saveNow() {
    const arrived = progressIndicator.begin()
    try {
      await save()
    } finally {
      arrived()
    }
  }
}

/** Returns all fields of `empty`, each with its value from the last layer that has it. */
function overlaid<Fields extends object>(empty: Fields, ...layers: (object | undefined)[]): Fields {
  const known = Object.assign({}, ...layers) as Record<string, unknown>
  const entries = Object.entries(empty).map(([name, none]) => [name, known[name] ?? none])
  return Object.fromEntries(entries)
}
