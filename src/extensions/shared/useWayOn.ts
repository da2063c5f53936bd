import { ref, shallowRef } from 'vue'
import { useRouter, type RouteLocationRaw } from 'vue-router'

/** Leads to another screen once a dialog has gone. A way that was refused can be tried again. */
export function useWayOn() {
  const router = useRouter()
  const target = shallowRef<RouteLocationRaw>()
  const error = ref('')
  return {
    error,
    plan: (to: RouteLocationRaw) => void (target.value = to),
    async go() {
      if (!target.value) return
      error.value = ''
      const problem = await router.push(target.value).catch((cause: unknown) => cause)
      if (problem) error.value = '화면으로 이동하지 못했습니다. 다시 시도해 주세요.'
      else target.value = undefined
    },
  }
}
