import { computed, shallowRef } from 'vue'
import { useRoute } from 'vue-router'
import type { PortfolioOptions } from './records'

/** The options and permissions of the portfolio pages, which both staff and families use. */
export function usePortfolioRights() {
  const route = useRoute()
  const options = shallowRef<PortfolioOptions>()
  const isPublic = computed(() => route.meta.portfolioPublic === true)
  return { options, isPublic, canManage: computed(() => !isPublic.value && !!options.value?.can_manage) }
}
