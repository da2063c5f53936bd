import { computed, proxyRefs, watch, type Ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { readIfPossible } from '@/core/readIfPossible'
import { briefNames } from '@/utils/briefNames'

/** What families have got of a result, and what they would get without anything held back. */
interface Publication<Result> {
  published?: Result | null
  result: Result
}

/**
 * For results that are published again: what was held back from families the last time isn't ticked until people tick it. If it
 * can't be loaded what families have, nothing is ticked. `isChecked` is false for 3 seconds at most.
 */
export function useEarlierPublication<
  Result,
  Entry extends Publication<Result>,
  Part extends string,
>(options: {
  open: Ref<boolean>
  /** The chosen entries as they are by now. */
  read: (signal: AbortSignal) => Promise<Entry[]>
  /** The same as the page knows them, for when they can't be loaded. */
  shown?: Entry[]
  /** Whether a result holds anything of a part. */
  parts: Record<Part, (result: Result) => boolean>
  /** What is ticked. */
  visibility: Record<Part, boolean>
  called: (entry: Entry) => string
}) {
  const { parts, visibility, called } = options
  const names = Object.keys(parts) as Part[]
  const { data } = useLoad({
    open: options.open,
    key: 'published',
    read: async () => ({ entries: (await readIfPossible(options.read)) ?? options.shown }),
    failure: '',
  })
  const isUnknown = computed(() => !!data.value && !data.value.entries)
  const earlier = computed(() => (data.value?.entries ?? []).filter(({ published }) => published))
  const given = (part: Part) => earlier.value.filter(({ published }) => parts[part](published!))
  const withheld = (part: Part) =>
    earlier.value.filter(({ published, result }) => parts[part](result) && !parts[part](published!))
  watch(
    data,
    () => names.forEach((part) => (visibility[part] = !isUnknown.value && !withheld(part).length)),
    { flush: 'sync' },
  )

  return proxyRefs({
    entries: computed(() => data.value?.entries ?? []),
    isChecked: computed(() => !!data.value),
    /** Below each box: whose family would get more, or less, than they have. */
    notes: computed(
      () => Object.fromEntries(names.map((part) => [part, noteOf(part)])) as Record<Part, string | undefined>,
    ),
  })

  function noteOf(part: Part) {
    if (isUnknown.value) return '지난번에 공개했는지 확인하지 못했습니다. 공개할 내용을 선택해 주세요.'
    const told = (words: string, those: Entry[]) =>
      those.length ? `${words}: ${briefNames(those.map(called))}` : undefined
    if (visibility[part]) return told('지난번에 공개하지 않은 내용도 공개합니다', withheld(part))
    return (
      told('지금 공개된 내용이 사라집니다', given(part)) ??
      told('지난 공개본에 없는 내용입니다', withheld(part))
    )
  }
}
