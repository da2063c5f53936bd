import { reactive, ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { listNoticeCenters } from '@/api/platformNotices'
import { useLoad } from '@/composables/useLoad'
import { TYPING_PAUSE } from '@/composables/useSearchText'

/** The service's centres to choose from, found by name or code. It asks while `isNeeded`. */
export function useNoticeCenters(isNeeded: () => boolean) {
  const search = ref('')
  const searched = ref('')
  /** By code, of all centres that a search has found: the chosen ones are shown by name. */
  const names = reactive(new Map<string, string>())
  const { isPending: isTyping, start, stop } = useTimeoutFn(find, TYPING_PAUSE, { immediate: false })

  const { data, loading, error, reload } = useLoad({
    // A list, for an empty search is one, too.
    key: () => [searched.value],
    open: isNeeded,
    async read([text], signal) {
      const centers = await listNoticeCenters(text, signal)
      for (const { center_code, center_name } of centers) names.set(center_code, center_name)
      return centers
    },
    failure: '기관을 불러오지 못했습니다.',
    tellsReason: true,
  })
  return reactive({ search, isTyping, names, found: data, loading, error, reload, type, find })

  function type(text: string) {
    search.value = text
    start()
  }

  function find() {
    stop()
    searched.value = search.value.trim()
  }
}
export type NoticeCenters = ReturnType<typeof useNoticeCenters>
