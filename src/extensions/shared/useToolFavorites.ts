import { ref, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useEventListener } from '@vueuse/core'
import { sendEvent } from '@/core/events'
import type { ToolDescriptor } from '@/utils/productCatalog'
import { toolCatalog } from './toolCatalog'

const keyOf = (userId: unknown) => `tool_favorites_v1:${userId || 'guest'}`

function clean(stored: unknown): string[] {
  if (!Array.isArray(stored)) return []
  const known = new Set(toolCatalog.extensions.map(({ id }) => id))
  return [...new Set(stored.filter((id) => known.has(id)))]
}

/** A user's favourite extensions. They are stored in this browser and synchronised between its windows. */
export function useToolFavorites(
  userId: MaybeRefOrGetter<string | number | null | undefined>,
  enabled: MaybeRefOrGetter<boolean> = true,
) {
  const favorites = ref<string[]>([])
  const error = ref('')
  watch([() => toValue(userId), () => toValue(enabled)], reload, { immediate: true })
  useEventListener(window, 'storage', follow)
  useEventListener(window, 'tool-favorites-changed', ({ detail }) => detail.key === key() && reload())
  return { favorites, error, reload, toggle }

  function key() {
    return keyOf(toValue(userId))
  }

  /** An empty key means that the whole storage was cleared. */
  function follow(event: StorageEvent) {
    if (!event.key || event.key === key()) reload()
  }

  function reload() {
    error.value = ''
    favorites.value = toValue(enabled) ? read(key()) : []
  }

  function toggle(id: string) {
    if (!toValue(enabled)) return
    const kept = favorites.value.filter((one) => one !== id)
    const changed = kept.length < favorites.value.length ? kept : [...kept, id]
    try {
      localStorage.setItem(key(), JSON.stringify(clean(changed)))
    } catch {
      error.value = '자주 쓰는 도구를 저장하지 못했습니다. 브라우저 저장 공간을 확인해 주세요.'
      return
    }
    sendEvent('tool-favorites-changed', { key: key() })
  }
}

function read(key: string) {
  try {
    return clean(JSON.parse(localStorage.getItem(key) ?? 'null'))
  } catch {
    return []
  }
}

export const orderToolsByFavorites = (tools: ToolDescriptor[], favorites: string[]) => [
  ...tools.filter(({ id }) => favorites.includes(id)),
  ...tools.filter(({ id }) => !favorites.includes(id)),
]
