import { computed, proxyRefs, watch, type Ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { briefNames } from '@/utils/briefNames'

/** What families have got of a result, and what they would get without anything held back. */
interface Publication<Result> {
  published?: Result | null
  result: Result
}

/**
 * For results that are published again: what was held back from families the last time isn't ticked until people tick it. Until
 * it is known what families have, `isKnown` is false, and nothing can be published.
 */
export function useEarlierPublication<
  Result,
  Entry extends Publication<Result>,
  Part extends string,
>(options: {
  open: Ref<boolean>
  /** The chosen entries as they are by now. */
  read: (signal: AbortSignal) => Promise<Entry[]>
  /** Whether a result holds anything of a part. */
  parts: Record<Part, (result: Result) => boolean>
  /** What is ticked. */
  visibility: Record<Part, boolean>
  called: (entry: Entry) => string
}) {
  const { parts, visibility, called } = options
  const names = Object.keys(parts) as Part[]
  const { data, error, reload } = useLoad({
    open: options.open,
    key: 'published',
    read: (_key, signal) => options.read(signal),
    failure: '지난번에 공개한 내용을 확인하지 못했습니다. 다시 시도해 주세요.',
    tellsReason: true,
  })
  const earlier = computed(() => (data.value ?? []).filter(({ published }) => published))
  const given = (part: Part) => earlier.value.filter(({ published }) => parts[part](published!))
  const withheld = (part: Part) =>
    earlier.value.filter(({ published, result }) => parts[part](result) && !parts[part](published!))
  watch(data, () => names.forEach((part) => (visibility[part] = !withheld(part).length)), { flush: 'sync' })

  return proxyRefs({
    entries: data,
    isKnown: computed(() => !!data.value),
    error,
    reload,
    /** Below each box: whose family would get more, or less, than they have. */
    notes: computed(
      () => Object.fromEntries(names.map((part) => [part, noteOf(part)])) as Record<Part, string | undefined>,
    ),
  })

  function noteOf(part: Part) {
    const told = (words: string, those: Entry[]) =>
      those.length ? `${words}: ${briefNames(those.map(called))}` : undefined
    if (visibility[part]) return told('지난번에 공개하지 않은 내용도 공개합니다', withheld(part))
    return (
      told('지금 공개된 내용이 사라집니다', given(part)) ??
      told('지난 공개본에 없는 내용입니다', withheld(part))
    )
  }
}
