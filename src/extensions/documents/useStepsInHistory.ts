import { watch, type Ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'

/**
 * Each step of a form is a place that Back leads to: a phone swipes back, and would leave with everything that was typed. Who
 * loads the page anew, or goes forward, comes no further than this form has led.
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
