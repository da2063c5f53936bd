import { ref, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import type { PaymentType } from '@/api/payments'
import { readStored, writeStored } from '@/utils/storedText'

/** The type of payment that a list shows: the one in the address, or else the one last chosen in this browser. */
export function usePaymentTab(storageKey: string, types: PaymentType[]) {
  const route = useRoute()
  const router = useRouter()
  const valid = (text: unknown) => types.find((type) => type === text)
  const named = () => valid(route.query.payment_type)
  const tab = ref<PaymentType>(named() ?? valid(readStored(storageKey)) ?? 'period')
  if (named()) remember()
  watch(named, (type) => type && (tab.value = type))

  return { tab, choose }

  function choose(type: PaymentType) {
    tab.value = type
    remember()
    if (named() && named() !== type)
      void router.replace({ query: { ...route.query, payment_type: type }, hash: route.hash })
  }

  function remember() {
    writeStored(storageKey, tab.value)
  }
}
