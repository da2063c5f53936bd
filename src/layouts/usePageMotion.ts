import { nextTick, onScopeDispose, ref, watch, type Ref } from 'vue'
import { useEventListener } from '@vueuse/core'
import type { RouteLocationNormalizedLoaded, RouteLocationRaw, RouteRecord, Router } from 'vue-router'
import { breadcrumbLink } from '@/core/navigation/breadcrumbs'
import { getDeviceClass } from '@/core/overlay/overlay'
import { takeSnapshot } from '@/utils/pageSnapshot'

type Route = RouteLocationNormalizedLoaded
/** push: to a page further down in the hierarchy. pop: to one further up. */
type MotionKind = 'push' | 'pop' | 'switch'

const EASING = 'cubic-bezier(0.32, 0.72, 0, 1)'

/** Elements that lose their content when their component is removed. Pages with them are copied for the animation. */
const SHORT_LIVED = 'canvas, [contenteditable], iframe, object, embed, audio, video'

/**
 * Animates the change from page to page inside one layout: pages slide on phones and cross-fade elsewhere.
 * `page` holds the page, `scroller` is the scrolling container around it. `scope` identifies the account
 * and centre: when it changes, a running animation ends at once.
 *
 * An old page that is replaced as a whole stays in the document for the animation, which costs next to
 * nothing. If only its content changes, it is copied. For this the page element needs `pageKey` as its key
 * and a transition that calls `keep`.
 */
export function usePageMotion(
  router: Router,
  route: Route,
  page: Ref<HTMLElement | null>,
  scroller: Ref<HTMLElement | null>,
  scope: () => unknown,
) {
  const layout = route.matched[0]
  const calm = matchMedia('(prefers-reduced-motion: reduce)')
  const pageKey = ref(0)
  /**
   * Vue inserts the new page before the next sibling of the old one, which is this text. It is moved before
   * the old page, so that searches in the document find the new page first.
   */
  const spot = document.createTextNode('')
  let version = 0
  let target: Route | undefined
  let prepared: { kind: MotionKind; pace: Pace; old: OldPage } | undefined
  let animations: Animation[] = []

  const removeHooks = [router.beforeResolve(prepare), router.afterEach(finish), router.onError(cancel)]
  watch(() => JSON.stringify(scope()), cancel, { flush: 'sync' })
  useEventListener(calm, 'change', cancel)
  useEventListener(window, ['resize', 'beforeprint'], cancel)
  onScopeDispose(() => {
    for (const remove of removeHooks) remove()
    cancel()
  })

  return { pageKey, keep }

  function prepare(to: Route, from: Route) {
    if (to.path === from.path) return
    cancel()
    target = to
    const kind = motionKind(from, to, { layout, isPhone: getDeviceClass().isMobile, pathOf })
    if (!kind || calm.matches || !page.value || !scroller.value || !('animate' in page.value)) return
    // Read the styles before the page changes: afterwards the browser would have to compute the layout once more.
    const pace = readPace(page.value, kind)
    const givesWay = screenOf(to) !== screenOf(from) && !page.value.querySelector(SHORT_LIVED)
    const old = givesWay ? wholePage(page.value, scroller.value) : copiedPage(page.value, scroller.value)
    if (givesWay) page.value.after(spot)
    prepared = { kind, pace, old }
  }

  async function finish(to: Route, from: Route, failure: unknown) {
    if (failure) return target?.fullPath === to.fullPath ? cancel() : undefined
    if (to.path === from.path) return
    const own = version
    if (spot.isConnected) pageKey.value++
    await nextTick()
    if (own !== version || !prepared || !page.value || !scroller.value) return
    const { kind, pace, old } = prepared
    old.show()
    scroller.value.dataset.pageMotion = kind
    animations = play(kind, pace, page.value, old.layer)
    await Promise.allSettled(animations.map(({ finished }) => finished))
    if (own === version) cancel()
  }

  /** Called by the transition when the old page is to be removed. */
  function keep(element: Element, remove: () => void) {
    if (prepared?.old.layer !== element) return remove()
    element.before(spot)
    prepared.old.remove = remove
    // A cross-fade ("switch") doesn't need `inert`, which would draw the whole old page again: the new page already covers it.
    prepared.old.layer.inert = prepared.kind !== 'switch'
    if (element.contains(document.activeElement)) (document.activeElement as HTMLElement).blur()
  }

  function cancel() {
    version++
    for (const animation of animations) animation.cancel()
    animations = []
    spot.remove()
    prepared?.old.remove()
    prepared = target = undefined
    delete scroller.value?.dataset.pageMotion
  }

  function screenOf({ matched }: Route) {
    return matched[matched.indexOf(layout!) + 1]?.components?.default
  }

  function pathOf(link: RouteLocationRaw) {
    return typeof link === 'string' ? link : router.resolve(link).path
  }
}

/** The old page during the animation: in the place of the scrolling container, at the same scroll position. */
interface OldPage {
  layer: HTMLElement
  show: () => void
  remove: () => void
}

function wholePage(layer: HTMLElement, scroller: HTMLElement): OldPage {
  // The page may be narrower than its scrolling container.
  const { left, width } = layer.getBoundingClientRect()
  const { top, height } = scroller.getBoundingClientRect()
  const { scrollTop } = scroller
  return {
    layer,
    show() {
      putAt({ left, top, width, height }, layer)
      if (!scrollTop) return
      // Without this, the padding would keep elements that stick to the upper edge away from it.
      const { paddingTop } = getComputedStyle(layer)
      layer.style.paddingTop = '0'
      layer.scrollTop = scrollTop - Number.parseFloat(paddingTop)
    },
    remove() {},
  }
}

function copiedPage(page: HTMLElement, scroller: HTMLElement): OldPage {
  const { copy, restoreScroll } = takeSnapshot(page)
  const place = scroller.getBoundingClientRect()
  const { left, top, width } = page.getBoundingClientRect()
  Object.assign(copy.style, {
    position: 'absolute',
    left: `${left - place.left}px`,
    top: `${top - place.top}px`,
    width: `${width}px`,
  })
  const layer = document.createElement('div')
  layer.inert = true
  layer.append(copy)
  putAt(place, layer)
  return {
    layer,
    show() {
      scroller.append(layer)
      restoreScroll()
    },
    remove: () => layer.remove(),
  }
}

type Place = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>
function putAt({ left, top, width, height }: Place, layer: HTMLElement) {
  layer.classList.add('app-page-visual')
  layer.ariaHidden = 'true'
  Object.assign(layer.style, {
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
  })
}

type Pace = ReturnType<typeof readPace>
function readPace(page: HTMLElement, kind: MotionKind) {
  const style = getComputedStyle(page)
  const duration = style.getPropertyValue(`--app-motion-${kind === 'switch' ? 'switch' : 'page'}-duration`)
  const aside = `translateX(-${style.getPropertyValue('--app-motion-parallax').trim() || '0px'})`
  return { duration: milliseconds(duration), aside }
}

function play(
  kind: MotionKind,
  { duration, aside }: Pace,
  page: HTMLElement,
  layer: HTMLElement,
): Animation[] {
  const move = (element: HTMLElement, frames: PropertyIndexedKeyframes) =>
    element.animate(frames, { duration, easing: kind === 'switch' ? 'linear' : EASING, fill: 'both' })
  // Starts above 0, so that the first frame already shows the new page.
  if (kind === 'switch') return [move(page, { opacity: [0.1, 1] })]
  if (kind === 'push')
    return [
      move(page, { transform: ['translateX(100%)', 'none'] }),
      move(layer, { transform: ['none', aside] }),
    ]
  return [
    move(page, { transform: [aside, 'none'] }),
    move(layer, { transform: ['none', 'translateX(100%)'] }),
  ]
}

/** Converts a duration from a style sheet, such as "0.3s" or "140ms", to milliseconds. */
const milliseconds = (duration: string) =>
  (Number.parseFloat(duration) || 0) * (/\dms\s*$/.test(duration) ? 1 : 1_000)

interface Surroundings {
  layout: RouteRecord | undefined
  isPhone: boolean
  pathOf: (link: RouteLocationRaw) => string
}
export function motionKind(
  from: Route,
  to: Route,
  { layout, isPhone, pathOf }: Surroundings,
): MotionKind | undefined {
  const isInside = (route: Route) => !!layout && route.matched.includes(layout)
  if (from.path === to.path || from.params.code !== to.params.code) return undefined
  if (!isInside(from) || !isInside(to)) return undefined
  if (from.meta.pageMotion === false || to.meta.pageMotion === false) return undefined
  if (!isPhone) return 'switch'
  if (liesBelow(to, from, pathOf)) return 'push'
  return liesBelow(from, to, pathOf) ? 'pop' : 'switch'
}

function liesBelow(lower: Route, upper: Route, pathOf: Surroundings['pathOf']) {
  const [low, high] = [plainPath(lower.path), plainPath(upper.path)]
  if (low === high) return false
  if (low.startsWith(`${high}/`)) return true
  const { breadcrumb } = lower.meta
  const items = typeof breadcrumb === 'function' ? breadcrumb(lower) : (breadcrumb ?? [])
  return items.some((item) => {
    const link = breadcrumbLink(item, lower)
    return !!link && plainPath(pathOf(link)) === high
  })
}
const plainPath = (path: string) => path.replace(/[?#].*$/, '').replace(/\/$/, '')
