import { computed, shallowRef } from 'vue'
import {
  isNavigationFailure,
  NavigationFailureType,
  type RouteLocationNormalized,
  type Router,
} from 'vue-router'
import { afterPicture } from '@/utils/afterPicture'

/** The page that people are on their way to, while it loads. */
const nextPage = shallowRef<RouteLocationNormalized>()
/** True while the next page loads: nobody would see what a press on this one does. */
export const isLeavingPage = computed(() => !!nextPage.value)
/** For menus, which mark the entry that was pressed before its page stands. */
export const placeAhead = (current: RouteLocationNormalized) => nextPage.value ?? current

/**
 * Calls `begin` for every navigation, and `end` when none is under way any more: people who change their mind begin one before
 * the last has ended.
 */
export function followWays(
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
    // A guard may lead back to the page on screen: that way ends without having begun.
    router.afterEach((_to, _from, failure) => {
      if (!isNavigationFailure(failure, NavigationFailureType.cancelled)) end()
    }),
    router.onError((_cause, to) => {
      if (to === latest) end()
    }),
  ]
}

/**
 * Keeps `isLeavingPage`, and drops what a page still writes into its own address while the next one loads, as after a late
 * answer: it would call people back from the link that they have pressed.
 */
export function followLeaving(router: Router) {
  followWays(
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
 * Lets the browser draw once between a press and the page that it leads to. On a slow device nothing would show for a third of a
 * second, not even the press. A hidden window draws nothing, and doesn't wait.
 */
export function showPressFirst(router: Router) {
  let isPressed = false
  const press = () => {
    isPressed = !document.hidden
    setTimeout(() => (isPressed = false))
  }
  window.addEventListener('click', press, true)
  router.beforeResolve(() => (isPressed ? afterPicture() : undefined))
}
