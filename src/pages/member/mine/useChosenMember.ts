import { computed, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useMyMemberDashboard } from '@/composables/useMyMemberDashboard'
import { onPageReturn } from '@/core/pageReturn'

/**
 * Returns the account's members and the chosen one: the member in the address, else the one that the
 * previous page showed.
 */
export function useChosenMember() {
  const route = useRoute()
  const router = useRouter()
  const mine = useMyMemberDashboard()
  const { selectedMemberId, loadingMembers, members } = mine
  watch(
    () => String(route.query.member ?? ''),
    (id) => id && (selectedMemberId.value = id),
    { immediate: true, flush: 'sync' },
  )
  onPageReturn(mine.refreshLinkedMembers)
  const chosenMember = computed({
    get: () => selectedMemberId.value,
    set(id) {
      selectedMemberId.value = id
      // Coming back to this address shows the same child.
      void router.replace({ query: { ...route.query, member: id } })
    },
  })

  /**
   * Returns the member whose records may be loaded. A member in the address counts only once it is known to
   * be still linked.
   */
  const confirmedMember = () => !loadingMembers.value && members.value.length > 0 && selectedMemberId.value
  return { ...mine, chosenMember, confirmedMember }
}
