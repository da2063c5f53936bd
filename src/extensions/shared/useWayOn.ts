import { computed, shallowRef } from 'vue'
import { useRouter, type RouteLocationRaw } from 'vue-router'

/** Leads to another screen once a dialog has gone. A way that was refused can be tried again. */
export function useWayOn() {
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

  /** Called once the dialog has gone: goes where `plan` said, if it was called, and forgets an earlier way. */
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
