import { computed, shallowRef } from 'vue'
import {
  isNavigationFailure,
  NavigationFailureType,
  type RouteLocationNormalized,
  type Router,
} from 'vue-router'
import { afterPicture } from '@/utils/afterPicture'

/** Another page has been decided on, and is still loading. */
const nextPage = shallowRef<RouteLocationNormalized>()
/** What is pressed on this page by now would happen unseen. */
export const isLeavingPage = computed(() => !!nextPage.value)
/** For menus, which mark the entry that was pressed before its page stands. */
export const placeAhead = (current: RouteLocationNormalized) => nextPage.value ?? current

/** Tells of every way to a page, and when none is left: where somebody changes their mind, one begins before the last has ended. */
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
 * Follows the way to another page. What the old one still writes into its own address, such as a late answer, would call
 * everybody back who has pressed a link meanwhile: it is dropped.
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
 * A page whose files are there would be drawn within the very press that leads to it, which on a slow device shows nothing for a
 * third of a second. One picture in between shows the press. A hidden window gets no pictures.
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
