import { toValue, type MaybeRefOrGetter } from 'vue'
import { MEMBER_LIST, type Member } from '@/api/members'
import { usePagedList } from '@/composables/usePagedList'

/** The centre's members, a page at a time; those chosen are kept across pages. */
export function useMemberList(
  center: MaybeRefOrGetter<string>,
  status: MaybeRefOrGetter<string>,
  tags: MaybeRefOrGetter<string[]>,
) {
  const list = usePagedList<Member>({
    center: () => toValue(center),
    url: MEMBER_LIST,
    filters: () => ({ status: toValue(status), tags: toValue(tags).join(',') }),
  })
  return { ...list, members: list.rows, selectedMembers: list.selectedRows }
}
