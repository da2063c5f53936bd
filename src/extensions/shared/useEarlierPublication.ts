import { computed, proxyRefs, watch, type Ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { readIfPossible } from '@/core/readIfPossible'
import { comparePart, leftOutText, partNote, type PublishedPart } from './publishedParts'

/** A result as it is now, and the copy that its family reads. */
interface Publication<Result> {
  published_at?: string | null
  /** The server may send an empty one for a result that was never published. */
  published?: Result | null
  result: Result
}

/**
 * Begins with the parts of a result that families have, when results are published again. A part that none of them has starts
 * unticked, and so do all parts if the earlier copies can't be loaded. `isChecked` is false for 3 seconds at most.
 */
export function useEarlierPublication<
  Result,
  Entry extends Publication<Result>,
  Part extends string,
>(options: {
  open: Ref<boolean>
  /** The chosen entries as they are by now. */
  read: (signal: AbortSignal) => Promise<Entry[]>
  /** Those that count if `read` fails or takes too long: the page's rows, or what was loaded until then. */
  known: readonly Entry[]
  /** `isIn` tells whether a result holds anything of the part. */
  parts: Record<Part, { label: string; isIn: (result: Result) => boolean }>
  /** What is ticked. */
  visibility: Record<Part, boolean>
  called: (entry: Entry) => string
}) {
  const { visibility, called } = options
  const names = Object.keys(options.parts) as Part[]
  const { data } = useLoad({
    open: options.open,
    key: 'published',
    async read() {
      const entries = await readIfPossible(options.read)
      return { entries: entries ?? [...options.known], isUnknown: !entries && !options.known.length }
    },
    failure: '',
  })
  const isUnknown = computed(() => !!data.value?.isUnknown)
  const parts = computed(() => {
    const published = (data.value?.entries ?? []).filter(({ published_at }) => published_at)
    const compared = names.map((name) => {
      const { label, isIn } = options.parts[name]
      const isRead = (entry: Entry) => !!entry.published && isIn(entry.published)
      return [name, comparePart(label, published, called, { isIn: ({ result }) => isIn(result), isRead })]
    })
    return Object.fromEntries(compared) as Record<Part, PublishedPart>
  })
  watch(
    data,
    () => {
      for (const name of names) {
        const { kept, fresh } = parts.value[name]
        visibility[name] = !isUnknown.value && (kept.length > 0 || !fresh.length)
      }
    },
    { flush: 'sync' },
  )

  return proxyRefs({
    entries: computed(() => data.value?.entries ?? []),
    isChecked: computed(() => !!data.value),
    /** Below each box: whose family would get more, or less, than they have. */
    notes: computed(
      () => Object.fromEntries(names.map((name) => [name, noteOf(name)])) as Record<Part, string | undefined>,
    ),
    /** For the message of success. */
    leftOut: computed(() =>
      leftOutText(
        names.filter((name) => !visibility[name]).map((name) => parts.value[name]),
        isUnknown.value,
      ),
    ),
  })

  function noteOf(name: Part) {
    return isUnknown.value
      ? '지난번에 공개했는지 확인하지 못했습니다. 공개할 내용을 선택해 주세요.'
      : partNote(parts.value[name], visibility[name])
  }
}
