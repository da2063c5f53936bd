import { computed, onScopeDispose, shallowRef, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { readMemberNumbers } from '@/api/members'
import { useStaffAccess } from '@/core/center/staffAccess'
import { isCancelled } from '@/core/errors'
import { onPageReturn } from '@/core/pageReturn'
import { namesakesAmong, nameWithDetail, personId, type Person } from '@/utils/namesakes'
import { useCenter } from './useCenter'

/**
 * Tells people with the same name apart:
 *
 *     const distinctName = useDistinctNames(rows, (row) => ({ id: row.member_id, name: row.member_name }))
 *
 * `distinctName(row)` returns "정도윤", or "정도윤(1015)" if another 정도윤 is among the rows. Use it in every cell, label and question.
 * Requests, including the names in messages, use the row's own name.
 *
 * Return `number` or `birth` if the rows contain them. Without the field `number`, the rows count as members, and the numbers of
 * those who share a name are loaded once. Until then, and for users who may not read members, only the names show.
 */
export function useDistinctNames<Row>(
  rows: MaybeRefOrGetter<readonly Row[] | undefined>,
  toPerson: (row: Row) => Person,
) {
  const center = useCenter()
  const access = useStaffAccess(center)
  const leaving = new AbortController()
  onScopeDispose(() => leaving.abort())

  const numbers = shallowRef(new Map<string, string>())
  const asked = new Set<string>()
  const namesakes = computed(() => namesakesAmong((toValue(rows) ?? []).map(toPerson)))
  /** Returns the previous map if nothing has changed: a new one would draw all rows of the list again. */
  const details = computed<Map<string, string>>((before) => {
    const now = new Map<string, string>()
    for (const person of namesakes.value) {
      const number = person.number || numbers.value.get(personId(person))
      now.set(keyOf(person), nameWithDetail({ ...person, number }))
    }
    const isSame = now.size === before?.size && [...now].every(([id, name]) => before.get(id) === name)
    return isSame ? before : now
  })
  const unknown = computed(() =>
    access.can('members')
      ? [...new Set(namesakes.value.flatMap((person) => ('number' in person ? [] : person.name!.trim())))]
      : [],
  )
  watch(unknown, read, { immediate: true })
  onPageReturn(read)

  return (row: Row) => {
    const person = toPerson(row)
    return details.value.get(keyOf(person)) ?? person.name ?? ''
  }

  async function read() {
    const names = unknown.value.filter((name) => !asked.has(name))
    if (!names.length) return
    for (const name of names) asked.add(name)
    try {
      const found = await readMemberNumbers(center, names, leaving.signal)
      numbers.value = new Map([...numbers.value, ...found])
    } catch (cause) {
      // Try again when the rows change, or when the user or the network returns.
      if (!isCancelled(cause)) for (const name of names) asked.delete(name)
    }
  }
}

/** Includes the name, because the id may be a phone number that siblings share. */
const keyOf = (person: Person) => `${personId(person)} ${person.name}`
