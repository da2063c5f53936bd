import { computed, proxyRefs, watch, type Ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { readIfPossible } from '@/core/readIfPossible'
import { comparePart, leftOutText, partNote, type PublishedPart } from './publishedParts'

/** A result and its published version, which the family reads. */
interface Publication<Result> {
  published_at?: string | null
  /** May be an empty object if the result was never published. */
  published?: Result | null
  result: Result
}

/**
 * Preselects the parts of a result that families already see when results are published again. A part that no
 * published version has starts unselected, and so do all parts if the published versions can't be loaded.
 * `isChecked` becomes `true` after 3 seconds at most.
 */
export function useEarlierPublication<
  Result,
  Entry extends Publication<Result>,
  Part extends string,
>(options: {
  open: Ref<boolean>
  /** Loads the current version of the chosen entries. */
  read: (signal: AbortSignal) => Promise<Entry[]>
  /** The entries loaded so far, used if `read` fails or takes too long. */
  loaded?: readonly Entry[]
  /** `isIn` returns whether a result has any content for the part. */
  parts: Record<Part, { label: string; isIn: (result: Result) => boolean }>
  /** The selected parts. */
  visibility: Record<Part, boolean>
  distinctName: (entry: Entry) => string
}) {
  const { visibility, distinctName } = options
  const names = Object.keys(options.parts) as Part[]
  const { data } = useLoad({
    open: options.open,
    key: 'published',
    async read() {
      const entries = await readIfPossible(options.read)
      const { loaded = [] } = options
      return { entries: entries ?? [...loaded], isUnknown: !entries && !loaded.length }
    },
    failure: '',
  })
  const isUnknown = computed(() => !!data.value?.isUnknown)
  const parts = computed(() => {
    const published = (data.value?.entries ?? []).filter(({ published_at }) => published_at)
    const compared = names.map((name) => {
      const { label, isIn } = options.parts[name]
      const isRead = (entry: Entry) => !!entry.published && isIn(entry.published)
      return [
        name,
        comparePart(label, published, distinctName, { isIn: ({ result }) => isIn(result), isRead }),
      ]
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
    /** Text below each part's checkbox, with the names of members whose family would see more or less than before. */
    notes: computed(
      () => Object.fromEntries(names.map((name) => [name, noteOf(name)])) as Record<Part, string | undefined>,
    ),
    /** Names the parts that weren't published, for the end of the success message. */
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
