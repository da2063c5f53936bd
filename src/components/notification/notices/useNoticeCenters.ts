import { reactive, ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { listNoticeCenters } from '@/api/platformNotices'
import { useLoad } from '@/composables/useLoad'
import { TYPING_PAUSE } from '@/composables/useSearchText'

/** Searches the service's centres by name or code, while `isNeeded`. */
export function useNoticeCenters(isNeeded: () => boolean) {
  const search = ref('')
  const searched = ref('')
  /** Names by code of all centres found so far, to show the selected ones. */
  const names = reactive(new Map<string, string>())
  const { isPending: isTyping, start, stop } = useTimeoutFn(find, TYPING_PAUSE, { immediate: false })

  const { data, loading, error, reload } = useLoad({
    // An array, because `useLoad` loads nothing for an empty text, but an empty search is valid.
    key: () => [searched.value],
    open: isNeeded,
    async read([text], signal) {
      const centers = await listNoticeCenters(text, signal)
      for (const { center_code, center_name } of centers) names.set(center_code, center_name)
      return centers
    },
    failure: '기관을 불러오지 못했습니다.',
    showsServerReason: true,
  })
  return reactive({ search, isTyping, names, found: data, loading, error, reload, type, find })

  function type(text: string) {
    if (text === search.value) return
    search.value = text
    start()
  }

  function find() {
    stop()
    searched.value = search.value.trim()
  }
}
export type NoticeCenters = ReturnType<typeof useNoticeCenters>
