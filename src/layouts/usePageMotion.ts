import { nextTick, onScopeDispose, watch, type Ref } from 'vue'
import { useEventListener } from '@vueuse/core'
import type { RouteLocationNormalizedLoaded, RouteLocationRaw, RouteRecord, Router } from 'vue-router'
import { breadcrumbLink } from '@/core/navigation/breadcrumbs'
import { getDeviceClass } from '@/core/overlay/overlay'
import { takeSnapshot } from '@/utils/pageSnapshot'

type Route = RouteLocationNormalizedLoaded
/** push: the new page lies below the old one. pop: the old one lies below the new. */
type MotionKind = 'push' | 'pop' | 'switch'

const EASING = 'cubic-bezier(0.32, 0.72, 0, 1)'

/**
 * Moves from page to page inside one layout: like the screens of a phone on phones, with a short cross-fade elsewhere.
 * `page` holds the page, `scroller` is the scrolling container around it. `scope` names whose screens they are: when it
 * changes, a running motion ends at once.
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
  let version = 0
  let target: Route | undefined
  let prepared: { kind: MotionKind; pace: Pace; layer: HTMLElement; restoreScroll: () => void } | undefined
  let animations: Animation[] = []

  const removeHooks = [router.beforeResolve(prepare), router.afterEach(finish), router.onError(cancel)]
  watch(() => JSON.stringify(scope()), cancel, { flush: 'sync' })
  useEventListener(calm, 'change', cancel)
  useEventListener(window, 'resize', cancel)
  onScopeDispose(() => {
    for (const remove of removeHooks) remove()
    cancel()
  })

  function prepare(to: Route, from: Route) {
    if (to.path === from.path) return
    cancel()
    target = to
    const kind = motionKind(from, to, { layout, isPhone: getDeviceClass().isMobile, pathOf })
    if (!kind || calm.matches || !page.value || !scroller.value || !('animate' in page.value)) return
    // Asked for later, among the new page's elements, it would cost a layout of its own.
    const pace = readPace(page.value, kind)
    const { copy, restoreScroll } = takeSnapshot(page.value)
    const place = scroller.value.getBoundingClientRect()
    const { left, top, width } = page.value.getBoundingClientRect()
    Object.assign(copy.style, {
      position: 'absolute',
      left: `${left - place.left}px`,
      top: `${top - place.top}px`,
      width: `${width}px`,
    })
    prepared = { kind, pace, layer: layerAt(place, copy), restoreScroll }
  }

  async function finish(to: Route, from: Route, failure: unknown) {
    if (failure) return target?.fullPath === to.fullPath ? cancel() : undefined
    if (to.path === from.path) return
    const own = version
    await nextTick()
    if (own !== version || !prepared || !page.value || !scroller.value) return
    const { kind, pace, layer, restoreScroll } = prepared
    scroller.value.append(layer)
    restoreScroll()
    scroller.value.dataset.pageMotion = kind
    animations = play(kind, pace, page.value, layer)
    await Promise.allSettled(animations.map(({ finished }) => finished))
    if (own === version) cancel()
  }

  function cancel() {
    version++
    for (const animation of animations) animation.cancel()
    animations = []
    prepared?.layer.remove()
    prepared = target = undefined
    delete scroller.value?.dataset.pageMotion
  }

  function pathOf(link: RouteLocationRaw) {
    return typeof link === 'string' ? link : router.resolve(link).path
  }
}

function layerAt({ left, top, width, height }: DOMRect, copy: HTMLElement) {
  const layer = document.createElement('div')
  layer.className = 'app-page-visual'
  layer.inert = true
  layer.ariaHidden = 'true'
  Object.assign(layer.style, {
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
  })
  layer.append(copy)
  return layer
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
  // The old page fades over the new one, which is there to be read from the first moment.
  if (kind === 'switch') return [move(layer, { opacity: [1, 0] })]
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

/** A duration of a style sheet: "0.3s" or "140ms". */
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
