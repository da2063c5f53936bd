import { computed, shallowRef } from 'vue'
import {
  isNavigationFailure,
  NavigationFailureType,
  type RouteLocationNormalized,
  type Router,
} from 'vue-router'
import { afterPaint } from '@/utils/afterPaint'

/** Page that is loading after a click on a link; `undefined` if none is. */
export const nextPage = shallowRef<RouteLocationNormalized>()
/** True while the next page loads: nobody would see the result of a click on this one. */
export const isLeavingPage = computed(() => !!nextPage.value)
/** Returns the page that is loading, else the current one. Menus use it to mark a clicked entry at once. */
export const placeAhead = (current: RouteLocationNormalized) => nextPage.value ?? current

/**
 * Calls `begin` at the start of every navigation, and `end` when the last one is over: a second click
 * starts another navigation before the first has ended. Returns the functions that remove the hooks.
 */
export function watchNavigations(
  router: Router,
  begin: (to: RouteLocationNormalized, from: RouteLocationNormalized) => unknown,
  end: () => unknown,
) {
  let latest: RouteLocationNormalized | undefined
  return [
    router.beforeEach((to, from) => {
      latest = to
      begin(to, from)
    }),
    // A guard may redirect to the current page. The router then reports the end of a navigation, but not
    // its beginning.
    router.afterEach((_to, _from, failure) => {
      if (!isNavigationFailure(failure, NavigationFailureType.cancelled)) end()
    }),
    router.onError((_cause, to) => {
      if (to === latest) end()
    }),
  ]
}

/**
 * Updates `isLeavingPage`. Ignores changes that a page makes to its own address while the next one loads,
 * as after a late response: they would cancel the navigation.
 */
export function followLeaving(router: Router) {
  watchNavigations(
    router,
    (to, from) => (nextPage.value = to.path === from.path ? undefined : to),
    () => (nextPage.value = undefined),
  )
  const { replace } = router
  router.replace = async (to) => {
    const isOwn = router.resolve(to).path === router.currentRoute.value.path
    return isLeavingPage.value && isOwn ? undefined : replace(to)
  }
}

/**
 * Lets the browser draw once between a click and the next page. Otherwise a slow device would show nothing
 * for a third of a second, not even the pressed button. A hidden window draws nothing and doesn't wait.
 */
export function showPressFirst(router: Router) {
  let isPressed = false
  const press = () => {
    isPressed = !document.hidden
    setTimeout(() => (isPressed = false))
  }
  window.addEventListener('click', press, true)
  router.beforeResolve(() => (isPressed ? afterPaint() : undefined))
}
