import { ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { useListViewState } from '@/composables/useListViewState'
import { useMyMemberDashboard } from '@/composables/useMyMemberDashboard'

/**
 * The account's members, for a page about one of them: whom the page before showed, unless another was chosen here since. Where
 * the address names somebody, the page remembers that choice under its own name.
 */
export function useChosenMember(rememberAs: string) {
  const mine = useMyMemberDashboard()
  const { selectedMemberId, loadingMembers, members } = mine
  /** Outlasts a failed reading, after which nobody is selected. */
  const wanted = ref(String(useRoute().query.member ?? ''))
  if (wanted.value) useListViewState(rememberAs, { member: wanted })
  watch(wanted, select, { immediate: true, flush: 'sync' })
  watch(selectedMemberId, (id) => id && (wanted.value = id), { flush: 'sync' })

  /** Whose records to read. A remembered choice counts only once it is known to be linked still. */
  const confirmedMember = () => !loadingMembers.value && members.value.length > 0 && selectedMemberId.value
  return { ...mine, loadLinkedMembers, confirmedMember }

  function select() {
    selectedMemberId.value = wanted.value
  }

  function loadLinkedMembers() {
    select()
    return mine.loadLinkedMembers()
  }
}
