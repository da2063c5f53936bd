import { computed } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { queryValue } from '@/utils/queryValue'

/** The member in the address's query, for whom a list, form or record was opened. */
export function useMemberInUrl() {
  const route = useRoute()
  const router = useRouter()
  const member = computed(() => queryValue(route.query, 'member'))
  return {
    member,
    /** Query that passes the member on to another page. */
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
