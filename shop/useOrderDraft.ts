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

/** What is typed into the order form. The server keeps it while it is typed, for the same person on any device. */
export function useOrderDraft() {
  const form = reactive({ buyer: noOrderer(), shipping: noAddress() })
  const requestId = ref(createRequestId())
  const isRead = ref(false)
  const loading = ref(false)
  const loadError = ref('')
  const saveError = ref('')
  /** Whose text stands in the form: it stays when they have to sign in again. */
  const owner = ref<number>()
  const ready = computed(() => isRead.value && owner.value === shopBuyer.value?.id)
  const isUnsaved = ref(false)
  const savesUnderWay = ref(0)
  /** Raised by each read and at the end: what belongs to an earlier one doesn't count any more. */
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

  /** Answers whether the form is still the one that it was at the call. */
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
      // What fills the form is no edit.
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

  /** Another order than the one that the server may know by now. */
  function takeNewRequestId() {
    requestId.value = createRequestId()
    isUnsaved.value = true
  }

  /** While an order is under way, it keeps its identity; a change meanwhile counts afterwards. */
  function hold(on: boolean) {
    isHeld = on
    if (on) changedWhileHeld = false
    else if (changedWhileHeld) noteEdit()
  }

  /** One after the other, each with what stood there when it was asked for. */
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

  /** An order and its draft carry the same identity, also when nothing was typed. */
  function saveForOrder() {
    isUnsaved.value = true
    return saveNow()
  }

  /** Somebody waits for it, and sees that. */
  async function saveNow() {
    const arrived = progressIndicator.begin()
    try {
      await save()
    } finally {
      arrived()
    }
  }
}

/** The fields of `empty` with the last text that is known of each: a draft may lack any of them. */
function overlaid<Fields extends object>(empty: Fields, ...layers: (object | undefined)[]): Fields {
  const known = Object.assign({}, ...layers) as Record<string, unknown>
  const entries = Object.entries(empty).map(([name, none]) => [name, known[name] ?? none])
  return Object.fromEntries(entries)
}
