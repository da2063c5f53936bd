import { computed, inject, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { askSupport } from '@/api/support'
import { useCenterRef } from '@/composables/useCenter'
import { useWrite } from '@/composables/useWrite'
import { isCancelled, isRateLimited } from '@/core/errors'
import { appHelp } from '@/core/navigation/help'
import { currentAccount } from '@/core/session/authSession'
import { useUserStore } from '@/core/session/userStore'
import { findHelpArticle } from '@/help/articles'
import type { HelpArticle } from '@/help/types'
import { ClientError } from '@/utils/clientError'
import { createLatestReads } from '@/utils/latestReads'

export const LONGEST_QUESTION = 500
const SHORTEST_QUESTION = 2
const MOST_SCREENS = 40
const FAILED = '답변을 불러오지 못했습니다. 입력한 질문으로 다시 시도해 주세요.'
const TOO_MANY = '질문이 많습니다. 잠시 후 다시 시도해 주세요.'

/** Sends one question at a time about how to use the system, and holds its answer. */
export function useHelpQuestion(memberTitle: () => string) {
  const user = useUserStore()
  const center = useCenterRef()
  const help = inject(appHelp, undefined)

  const question = ref('')
  const answer = ref('')
  const sources = shallowRef<HelpArticle[]>([])
  const owner = () => JSON.stringify([center.value, currentAccount(), user.role])
  const { busy, error, run } = useWrite(FAILED, { owner })
  const canSend = computed(() => !busy.value && question.value.trim().length >= SHORTEST_QUESTION)

  const requests = createLatestReads()
  onScopeDispose(requests.dispose)
  // An answer depends on the user's role: clear it when the role or account changes.
  watch(owner, reset, { flush: 'sync' })

  return { question, answer, sources, error, busy, canSend, send }

  function reset() {
    requests.cancelAll()
    question.value = ''
    clearOutcome()
  }
  function clearOutcome() {
    answer.value = error.value = ''
    sources.value = []
  }

  async function send() {
    if (!canSend.value) return
    clearOutcome()
    const body = {
      question: question.value.trim().slice(0, LONGEST_QUESTION),
      audience: 'app',
      member_title: memberTitle(),
      available_screens: availableScreens(),
    } as const
    await run(() => askSupport(center.value, body, requests.start()).catch(explain), take)
  }

  /** Replaces the server's message with one that helps the user. */
  function explain(cause: unknown): never {
    throw isCancelled(cause) ? cause : new ClientError(isRateLimited(cause) ? TOO_MANY : FAILED)
  }

  function take(found: Awaited<ReturnType<typeof askSupport>>) {
    const text = typeof found?.answer === 'string' ? found.answer : ''
    if (!text.trim()) return void (error.value = FAILED)
    answer.value = text
    const named = Array.isArray(found.sources) ? found.sources : []
    sources.value = named.flatMap((source) => findHelpArticle(source?.id) ?? [])
  }

  function availableScreens() {
    return (help?.commands.value ?? [])
      .slice(0, MOST_SCREENS)
      .map(({ label, group, description }) => ({ label, group, description }))
  }
}
