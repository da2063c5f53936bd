import { nextTick, onBeforeUnmount, ref, type Ref } from 'vue'
import { pickTurnstileSiteKey } from '@/core/supportInquiry'
import { loadTurnstileScript, type Turnstile } from './turnstile'

const COMPACT_BELOW = 300

/** Shows the bot check in a dialog. Each token is valid for one request. */
export function useBotCheck(place: Readonly<Ref<HTMLElement | null>>, isOpen: () => boolean) {
  const token = ref('')
  const error = ref('')
  const loading = ref(false)
  /** Number of the latest rendering; callbacks of earlier ones are ignored. */
  let newest = 0
  let removeWidget = () => {}
  onBeforeUnmount(reset)
  return { token, error, loading, render, reset }

  function reset() {
    newest++
    removeWidget()
    removeWidget = () => {}
    token.value = ''
    loading.value = false
  }

  async function render() {
    reset()
    const mine = newest
    error.value = ''
    loading.value = true
    try {
      const turnstile = await loadTurnstileScript()
      await nextTick()
      if (mine === newest && isOpen() && place.value) show(turnstile, place.value, mine)
    } catch {
      if (mine === newest) error.value = '보안 확인을 불러오지 못했습니다. 다시 확인해 주세요.'
    } finally {
      if (mine === newest) loading.value = false
    }
  }

  function show(turnstile: Turnstile, at: HTMLElement, mine: number) {
    const tell = (newToken: string, problem: string) => {
      if (mine !== newest) return
      token.value = newToken
      error.value = problem
    }
    const widget = turnstile.render(at, {
      sitekey: pickTurnstileSiteKey(),
      theme: 'auto',
      language: 'ko',
      size: at.clientWidth < COMPACT_BELOW ? 'compact' : 'normal',
      callback: (solved) => tell(solved, ''),
      'expired-callback': () => tell('', '보안 확인이 만료되었습니다. 다시 확인해 주세요.'),
      'error-callback': () => tell('', '보안 확인을 완료하지 못했습니다. 다시 확인해 주세요.'),
    })
    if (widget) removeWidget = () => turnstile.remove(widget)
  }
}
