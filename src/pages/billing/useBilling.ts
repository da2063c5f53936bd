import { computed, ref, shallowRef, watch } from 'vue'
import { readBillingConfig, readPurchases, type BillingConfig, type BillingPurchases } from '@/api/billing'
import { useLoad } from '@/composables/useLoad'
import { isAndroidNativeApp } from '@/core/device/platform'
import { useNotifications } from '@/core/overlay/notifications'

const UNAVAILABLE = '현재 환경에서는 결제를 이용할 수 없습니다.'

/**
 * Loads what the centre can buy and has bought. Another page of the list of purchases loads without
 * loading the rest again.
 */
export function useBilling(center: string) {
  const notify = useNotifications()
  const sellsHere = !isAndroidNativeApp()
  /** The page of purchases that was requested last. */
  const page = ref(1)
  const purchases = shallowRef<Pick<BillingPurchases, 'payments' | 'payment_pagination'>>()

  const all = useLoad({
    key: center,
    read: async (code, signal) => {
      const wanted = page.value
      const [config, current] = await Promise.all([
        sellsHere ? readBillingConfig(code, signal) : ({} as BillingConfig),
        readPurchases(code, wanted, signal),
      ])
      return { config, current, wanted }
    },
    failure: '요금 정보를 불러오지 못했습니다.',
    showsServerReason: true,
  })
  const paging = useLoad({
    key: () =>
      page.value === purchases.value?.payment_pagination.page ? null : purchases.value && page.value,
    read: (wanted, signal) => readPurchases(center, wanted, signal),
    failure: '결제 내역을 불러오지 못했습니다. 다시 시도해 주세요.',
    showsServerReason: true,
  })
  watch(all.data, (answer) => answer?.wanted === page.value && (purchases.value = answer.current))
  watch(paging.data, (answer) => answer && (purchases.value = answer))
  watch(all.error, (text) => text && notify.error(text))

  const config = computed(() => all.data.value?.config)
  const error = computed(() => {
    if (all.error.value || all.loading.value) return all.error.value
    const isReady = config.value?.ready && config.value.client_key
    return sellsHere && config.value && !isReady ? UNAVAILABLE : ''
  })
  return {
    sellsHere,
    turnTo,
    purchases,
    config,
    current: computed(() => all.data.value?.current),
    loading: all.loading,
    loadError: all.error,
    error,
    reload: all.reload,
    paging,
  }

  /** Shows another page of the purchases. Loads the current one again if it has failed. */
  function turnTo(wanted: number) {
    if (wanted === page.value) void paging.reload()
    page.value = wanted
  }
}
