import { computed, shallowRef } from 'vue'
import { useRoute } from 'vue-router'
import type { PortfolioOptions } from './records'

/** The same pages serve those who keep the works and those who may only look. */
export function usePortfolioRights() {
  const route = useRoute()
  const options = shallowRef<PortfolioOptions>()
  const isPublic = computed(() => route.meta.portfolioPublic === true)
  return { options, isPublic, canManage: computed(() => !isPublic.value && !!options.value?.can_manage) }
}
