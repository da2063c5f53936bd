import { computed } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { queried } from '@/utils/queried'

/** The member for whom a list, a form or a record was opened, if there is one. */
export function useMemberInAddress() {
  const route = useRoute()
  const router = useRouter()
  const member = computed(() => queried(route.query, 'member'))
  return {
    member,
    /** Takes the member along to another page. */
    memberQuery: computed(() => (member.value ? { member: member.value } : {})),
    showMember,
    showAllMembers,
  }

  function showMember(id: number | string) {
    void router.replace({ query: { ...route.query, member: String(id) }, hash: route.hash })
  }

  function showAllMembers() {
    const { member: _member, ...query } = route.query
    if (member.value) void router.replace({ query, hash: route.hash })
  }
}
