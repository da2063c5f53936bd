import { watch, type Ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'

/**
 * Adds a history entry for each step of a form, so that swiping back on a phone returns to the previous step
 * instead of leaving the form. Reloading or going forward can't skip steps that haven't been reached.
 */
export function useStepsInHistory(step: Ref<number>, goTo: (step: number) => void) {
  const route = useRoute()
  const router = useRouter()
  const placed = () => Number(route.query.step) || 0
  const placeAt = (next: number) => ({ hash: route.hash, query: { ...route.query, step: next || undefined } })
  let furthest = step.value

  if (placed()) void router.replace(placeAt(0))
  watch(step, (now) => {
    furthest = Math.max(furthest, now)
    if (now > placed()) void router.push(placeAt(now))
    else if (now < placed()) router.go(now - placed())
  })
  watch(placed, (now) => now !== step.value && now <= furthest && goTo(now))
}
