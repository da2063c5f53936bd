import { computed, onScopeDispose, reactive, ref, shallowRef, type Ref } from 'vue'
import { listConsultationTargets } from '@/api/consultations'
import { createLatestReads } from '@/utils/latestReads'
import type { ConsultedPerson } from './consultationRow'

export const TARGETS_FAILED = '상담 대상을 불러오지 못했습니다.'
const keyOf = ({ type, id }: ConsultedPerson) => `${type}:${id}`

/** Searches the people for a consultation. The chosen person stays in the list. */
export function useConsultationTargets(center: string, target: Ref<ConsultedPerson | undefined>) {
  const reads = createLatestReads()
  const found = shallowRef<ConsultedPerson[]>([])
  const people = computed(() => {
    const chosen = target.value
    const isFound = !chosen || found.value.some((person) => keyOf(person) === keyOf(chosen))
    return isFound ? found.value : [chosen, ...found.value]
  })
  const options = computed(() =>
    people.value.map((person) => ({
      value: keyOf(person),
      label: person.name || (person === target.value ? '선택된 대상' : '-'),
      detail: person.detail,
    })),
  )
  const selected = computed({
    get: () => (target.value ? keyOf(target.value) : null),
    set: (key) => (target.value = people.value.find((person) => keyOf(person) === key)),
  })
  const hasAnswered = ref(false)
  const hasFailed = ref(false)
  const isSearching = ref(false)
  /** Text of the empty list while searching or after a failure; otherwise the default one is shown. */
  const emptyText = computed(() =>
    isSearching.value ? '검색 중…' : hasFailed.value ? TARGETS_FAILED : undefined,
  )
  let lastSearch = ''

  void load('')
  onScopeDispose(reads.dispose)
  return reactive({ options, selected, hasAnswered, hasFailed, emptyText, load })

  /** Searches again with the last text if none is given. */
  async function load(search = lastSearch) {
    lastSearch = search
    const signal = reads.start()
    hasFailed.value = false
    isSearching.value = true
    try {
      const { members = [], prospects = [] } = await listConsultationTargets(center, search.trim(), signal)
      if (signal.aborted) return
      found.value = [
        ...members.map(({ member_id, ...member }) => ({ ...member, detail: String(member_id ?? '').trim() })),
        ...prospects.map((prospect) => ({ ...prospect, detail: '' })),
      ]
    } catch {
      if (signal.aborted) return
      found.value = []
      hasFailed.value = true
    }
    isSearching.value = false
    hasAnswered.value = true
  }
}
