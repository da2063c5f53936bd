import { computed } from 'vue'
import { useRouter, type RouteLocationNormalizedLoaded } from 'vue-router'
import { useCenterRef } from '@/composables/useCenter'
import { useStaffAccess } from '@/core/center/staffAccess'
import { routeTitleText } from '@/core/navigation/routeRules'
import type { RouteCommand } from '@/core/navigation/shortcuts'
import { useUserStore } from '@/core/session/userStore'
import { applyHelpMemberTitle } from '@/help/articles'
import { isHelpFor, toHelpRole } from '@/help/search'
import type { HelpArticle } from '@/help/types'

/** Pages that redirect signed-in users: those for visitors, and the lock page while no kiosk runs. */
const REDIRECTING_PAGES = ['Login', 'Signup', 'AttendanceLock']

type FeatureCommand = Pick<RouteCommand, 'id' | 'type' | 'to' | 'label'>

/** Returns the first screen of an article that the user may open. */
export function useArticleFeature(article: () => HelpArticle | undefined, memberTitle: () => string) {
  const router = useRouter()
  const user = useUserStore()
  const center = useCenterRef()
  // Loads the permissions only while an article is open.
  const access = useStaffAccess(() => (article() ? center.value : ''))

  return computed<FeatureCommand | undefined>(() => {
    const shown = article()
    if (!shown || !user.isLoggedIn || !isHelpFor(shown, toHelpRole(user.role))) return undefined
    for (const name of centerScreensFirst(shown.routeNames)) {
      const target = resolve(name)
      if (!target || !access.mayOpen(target)) continue
      const { title } = target.meta
      const text = applyHelpMemberTitle(
        routeTitleText(typeof title === 'function' ? title(target as RouteLocationNormalizedLoaded) : title),
        memberTitle(),
      )
      const to = { name, params: needsCenter(target) ? { code: center.value } : {} }
      return { id: name, type: 'route', to, label: text ? `${text} 이동` : '해당 기능으로 이동' }
    }
    return undefined
  })

  /** Returns nothing for a screen about a single record, because the article doesn't know which one. */
  function resolve(name: string) {
    const path = router.getRoutes().find((route) => route.name === name)?.path
    if (path === undefined || REDIRECTING_PAGES.includes(name)) return undefined
    const params = [...path.matchAll(/:([A-Za-z_]+)/g)].map(([, param]) => param)
    if (params.some((param) => param !== 'code' || !center.value)) return undefined
    return router.resolve({ name, params: params.length ? { code: center.value } : {} })
  }
}

const needsCenter = ({ params }: { params: object }) => 'code' in params
const centerScreensFirst = (names: string[]) => {
  const isOfCenter = (name: string) => name.startsWith('Center')
  return [...names.filter(isOfCenter), ...names.filter((name) => !isOfCenter(name))]
}
