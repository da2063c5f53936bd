import { computed, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useMyMemberDashboard } from '@/composables/useMyMemberDashboard'

/** The account's members, for a page about one of them: the one in the address, else whom the page before showed. */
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
  const chosenMember = computed({
    get: () => selectedMemberId.value,
    set(id) {
      selectedMemberId.value = id
      // Who comes back to this address finds the same child.
      void router.replace({ query: { ...route.query, member: id } })
    },
  })

  /** Whose records to read. A member in the address counts only once it is known to be linked still. */
  const confirmedMember = () => !loadingMembers.value && members.value.length > 0 && selectedMemberId.value
  return { ...mine, chosenMember, confirmedMember }
}
