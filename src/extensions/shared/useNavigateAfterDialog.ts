import { computed, shallowRef } from 'vue'
import { useRouter, type RouteLocationRaw } from 'vue-router'

/** Opens another page after a dialog has closed. A navigation that failed can be tried again. */
export function useNavigateAfterDialog() {
  const router = useRouter()
  let planned: RouteLocationRaw | undefined
  const refused = shallowRef<RouteLocationRaw>()
  return {
    isRefused: computed(() => !!refused.value),
    plan: (to: RouteLocationRaw) => void (planned = to),
    go,
    retry: () => refused.value && lead(refused.value),
    drop,
  }

  /** Call this after the dialog has closed. Opens the page given to `plan`, if any, and forgets it. */
  async function go() {
    const to = planned
    drop()
    if (to) await lead(to)
  }
  async function lead(to: RouteLocationRaw) {
    const problem = await router.push(to).catch((cause: unknown) => cause)
    refused.value = problem ? to : undefined
  }
  function drop() {
    planned = refused.value = undefined
  }
}
