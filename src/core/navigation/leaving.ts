import { readonly, ref } from 'vue'
import type { RouteLocationNormalized, Router } from 'vue-router'

const leaving = ref(false)
/** Another page has been decided on, and is still loading: what is pressed on this one by now would happen unseen. */
export const isLeavingPage = readonly(leaving)

/**
 * Follows the way to another page. What the old one still writes into its own address, such as a late answer, would call
 * everybody back who has pressed a link meanwhile: it is dropped.
 */
export function followLeaving(router: Router) {
  let target: RouteLocationNormalized | undefined
  const end = (to: RouteLocationNormalized) => {
    if (to === target) leaving.value = false
  }
  router.beforeEach((to, from) => {
    target = to
    leaving.value = to.path !== from.path
  })
  router.afterEach(end)
  router.onError((_cause, to) => end(to))
  const { replace } = router
  router.replace = async (to) => {
    const isOwn = router.resolve(to).path === router.currentRoute.value.path
    return leaving.value && isOwn ? undefined : replace(to)
  }
}
