import { computed, ref, shallowRef } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { copyOf } from '@/utils/copyOf'
import { throwHomepageError } from './api'
import { homepageSectionFields, withDefaults, withoutLostPhotos } from './fields'
import type { HomepageContent, HomepageDraft, HomepageSection } from './records'
import { useHomepageStore } from './store'

const FIELDS = Object.values(homepageSectionFields).flat()

/** The homepage's texts and sections while they are edited. The page decides when to save them. */
export function useHomepageEditor(center: string) {
  const store = useHomepageStore()
  const content = shallowRef<HomepageContent>()
  const sections = shallowRef<HomepageSection[]>([])
  /** The last loaded or saved values, as JSON. */
  const saved = ref('')
  const textOf = () => JSON.stringify({ content: content.value, sections: sections.value })
  const { loading, error, reload } = useLoad({ key: center, read: load, failure: '' })

  return {
    content,
    sections,
    loading,
    error,
    reload,
    /** Discards unsaved edits and loads a colleague's version. */
    loadLatest: () => load(center),
    isDirty: computed(() => !!saved.value && textOf() !== saved.value),
    isReady: computed(
      () => !loading.value && !error.value && store.available && !!store.site && !!content.value,
    ),
    take,
    save,
  }

  async function load(code: string, signal?: AbortSignal) {
    const isCurrent = await store.load(code).catch(throwHomepageError)
    if (isCurrent && !signal?.aborted && store.site) take(store.site)
    return isCurrent
  }

  function take(site: HomepageDraft) {
    content.value = withDefaults(copyOf(site.content))
    sections.value = copyOf(site.sections)
    saved.value = textOf()
  }

  async function save() {
    if (!saved.value || textOf() === saved.value) return
    content.value = withoutLostPhotos(content.value!, FIELDS, store.site?.assets)
    const sent = textOf()
    await store.save(content.value, sections.value)
    // Not the current texts: edits made during the request still have to be saved.
    saved.value = sent
  }
}
