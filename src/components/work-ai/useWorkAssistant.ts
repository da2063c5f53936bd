import { computed, onScopeDispose, ref, watch } from 'vue'
import { isNavigationFailure, NavigationFailureType, useRouter } from 'vue-router'
import {
  confirmWorkAi,
  isWorkAiExpired,
  requestWorkAi,
  type WorkAiAnswer,
  type WorkAiRequest,
} from '@/api/workAi'
import { useWrite } from '@/composables/useWrite'
import { readRefusal } from '@/core/refusal'
import { openHelpArticle } from '@/core/navigation/help'
import { currentAccount } from '@/core/session/authSession'
import {
  closeWorkAssistant,
  workAssistantActionCount,
  workAssistantInput,
  workAssistantOpen,
  workAssistantPendingQuestion,
} from '@/core/overlay/workAssistant'
import { isHelpId } from '@/help/directory'
import { clearMemberDraft, saveMemberDraft } from '@/utils/memberDraft'
import { isAssistantLink } from './assistantLink'

export interface WorkAssistantEntry {
  id: string
  role: 'user' | 'assistant'
  /** The user's text; empty for an answer. */
  parts: string[]
  answer?: WorkAiAnswer
  error: string
  /** The request that failed, to be sent again as it was. */
  retry?: { request: WorkAiRequest; text: string }
  cancelled?: boolean
  /**
   * The user has confirmed the task, but no response came: it may have been carried out. Its button stays, and checks the result.
   */
  isUnsettled?: boolean
}
export type WorkAssistantState = ReturnType<typeof useWorkAssistant>

/** Shown if a confirmed task gets no response: it may have saved a record or sent a message. */
const UNCERTAIN = '처리 결과를 확인하지 못했습니다. 이미 처리되었을 수 있습니다.'

/** Kinds of answers that continue only through their own buttons. A new request cancels them. */
const ACTED_ON = ['confirmation', 'choice', 'form']
export const isActedOn = (answer?: WorkAiAnswer) => ACTED_ON.includes(answer?.kind ?? '')

/**
 * The conversation of an administrator with the work assistant of one centre. Only the newest answer may act, and a task
 * is carried out only after the user's confirmation, by the server.
 */
export function useWorkAssistant(center: string) {
  const router = useRouter()
  const entries = ref<WorkAssistantEntry[]>([])
  const currentId = ref('')
  const work = ref<'asking' | 'confirming' | 'navigating'>()
  const isAcknowledged = ref(false)
  const current = computed(() => entries.value.find(({ id }) => id === currentId.value))
  /** Closing the dialog now would hide the result of the task or the navigation. */
  const mustStay = computed(() => work.value === 'confirming' || work.value === 'navigating')

  let lastId = 0
  let context = ''
  let lastMessage = ''
  /** Increases with each request: answers to an earlier one are dropped. */
  let generation = 0
  let request: AbortController | undefined
  const confirming = useWrite('요청을 처리하지 못했습니다. 잠시 후 다시 시도해 주세요.', {
    owner: () => generation,
    uncertain: UNCERTAIN,
  })

  watch(workAssistantOpen, (open) => (open ? empty() : end()), { flush: 'sync' })
  watch(
    workAssistantInput,
    () => {
      if (isActedOn(current.value?.answer)) leaveCurrent()
    },
    { flush: 'sync' },
  )
  watch(() => (mustStay.value ? '' : workAssistantPendingQuestion.value), askPending, {
    immediate: true,
    flush: 'sync',
  })
  onScopeDispose(() => {
    clearMemberDraft()
    drop()
    empty()
    closeWorkAssistant()
  })
  return {
    center,
    entries,
    currentId,
    work,
    mustStay,
    isAcknowledged,
    submit,
    choose,
    retry,
    confirm,
    cancel,
    continueInForm,
    openScreen,
    openArticle,
    startAnew,
    requestClose,
  }

  function submit() {
    const message = workAssistantInput.value.trim()
    if (message) void ask(context ? { message, context } : { message }, message)
  }
  function choose(token: string) {
    const choice = current.value?.answer?.choices?.find((option) => option.token === token)
    if (choice) void ask({ choice: token }, choice.label)
  }
  function retry() {
    const failed = current.value?.retry
    if (failed) void ask(failed.request, failed.text)
  }
  function askPending(question: string) {
    if (!question) return
    workAssistantPendingQuestion.value = ''
    drop()
    context = ''
    void ask({ message: question }, question)
  }

  async function ask(body: WorkAiRequest, text: string) {
    if (work.value || !workAssistantOpen.value) return
    const message = 'message' in body ? body.message : ''
    if (message) lastMessage = message
    const mine = ++generation
    const { signal } = (request = new AbortController())
    work.value = 'asking'
    leaveCurrent()
    add({ role: 'user', parts: [text] })
    workAssistantInput.value = ''
    try {
      const answer = await requestWorkAi(center, body, signal)
      if (mine !== generation) return
      context = answer.context ?? ''
      addCurrent({ answer })
    } catch (error) {
      const { text: reason } = await readRefusal(error)
      if (mine !== generation) return
      if (isWorkAiExpired(error)) {
        context = ''
        addCurrent({
          error: '대화 확인 시간이 지나 이전 맥락을 비웠습니다. 대상과 조건을 확인한 뒤 다시 요청해 주세요.',
        })
        workAssistantInput.value = lastMessage
      } else {
        addCurrent({ error: reason, retry: { request: body, text } })
        workAssistantInput.value = message
      }
    } finally {
      if (mine === generation) work.value = undefined
    }
  }

  /** Confirms a task, or checks its result: the same token never carries it out twice. */
  async function confirm(entry: WorkAssistantEntry) {
    const { token, acknowledgement } = entry.answer ?? {}
    const mayConfirm = entry.isUnsettled || !acknowledgement || isAcknowledged.value
    if (work.value || !token || !mayConfirm) return
    entry.error = ''
    work.value = 'confirming'
    const isDone = await confirming.run(
      () => confirmWorkAi(center, token, !!acknowledgement),
      (answer) => {
        addCurrent({ answer })
        workAssistantActionCount.value++
      },
    )
    const isUnknown = confirming.problem.value === 'uncertain'
    const reason = confirming.error.value
    // Keep the warning if an earlier attempt got no response: this refusal doesn't tell whether that one was carried out.
    entry.error = reason && entry.isUnsettled && !isUnknown ? `${UNCERTAIN} ${reason}` : reason
    entry.isUnsettled = !isDone && (isUnknown || entry.isUnsettled)
    work.value = undefined
  }
  function cancel() {
    if (work.value || !current.value) return
    current.value.cancelled = true
    leaveCurrent()
  }

  /** Opens the member form with the draft. The member is registered only when the user saves the form. */
  async function continueInForm() {
    const entry = current.value
    const { kind, member_draft } = entry?.answer ?? {}
    if (work.value || !entry || kind !== 'form' || !member_draft) return
    const account = currentAccount()
    if (!account) {
      entry.error = '현재 계정 정보를 확인하지 못했습니다. 다시 로그인해 주세요.'
      return
    }
    const draft = saveMemberDraft(center, account, member_draft)
    const form = { name: 'MemberCreate', params: { code: center }, query: { ai_draft: draft } }
    const hasOpened = await leaveFor(entry, () => router.push(form), {
      refused: '등록 화면으로 이동하지 않았습니다. 입력을 확인한 뒤 다시 시도해 주세요.',
      failed: '등록 화면을 열지 못했습니다. 다시 시도해 주세요.',
    })
    if (!hasOpened) clearMemberDraft(draft)
  }
  function openScreen(entry: WorkAssistantEntry, address: unknown) {
    if (isAssistantLink(address, center)) void leaveFor(entry, () => router.push(address))
  }
  function openArticle(entry: WorkAssistantEntry, id: string) {
    if (isHelpId(id)) void leaveFor(entry, () => openHelpArticle(router, id))
  }
  /** Opens another screen. Closes the dialog if that succeeds, and shows a message otherwise. */
  async function leaveFor(
    entry: WorkAssistantEntry,
    navigate: () => Promise<unknown>,
    texts = {
      refused: '화면 이동을 취소했습니다. 답변을 확인한 뒤 다시 시도해 주세요.',
      failed: '화면을 열지 못했습니다. 답변을 확인한 뒤 다시 시도해 주세요.',
    },
  ) {
    if (work.value || !workAssistantOpen.value) return false
    const mine = generation
    work.value = 'navigating'
    entry.error = ''
    try {
      const failure = await navigate()
      const isThere =
        !isNavigationFailure(failure) || isNavigationFailure(failure, NavigationFailureType.duplicated)
      if (mine === generation && isThere) workAssistantOpen.value = false
      else if (mine === generation) entry.error = texts.refused
      return isThere
    } catch {
      if (mine === generation) entry.error = texts.failed
      return false
    } finally {
      work.value = undefined
    }
  }

  function startAnew() {
    if (work.value) return
    empty()
    workAssistantInput.value = workAssistantPendingQuestion.value = ''
  }
  function requestClose() {
    if (!mustStay.value) workAssistantOpen.value = false
  }
  /** Ends the conversation, unless the server is carrying out a task: its result still counts. */
  function end() {
    if (work.value === 'confirming') return
    drop()
    leaveCurrent()
    context = workAssistantPendingQuestion.value = ''
  }
  function drop() {
    generation++
    request?.abort()
    if (work.value === 'asking') work.value = undefined
  }
  function empty() {
    entries.value = []
    leaveCurrent()
    context = lastMessage = ''
  }

  function add(entry: Partial<WorkAssistantEntry> & Pick<WorkAssistantEntry, 'role'>) {
    entries.value.push({ id: String(++lastId), parts: [], error: '', ...entry })
  }
  function addCurrent(answer: Pick<Partial<WorkAssistantEntry>, 'answer' | 'error' | 'retry'>) {
    add({ role: 'assistant', ...answer })
    currentId.value = String(lastId)
    isAcknowledged.value = false
  }
  function leaveCurrent() {
    currentId.value = ''
    isAcknowledged.value = false
  }
}
