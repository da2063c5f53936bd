import { onScopeDispose, shallowReactive, type VNodeChild } from 'vue'
import { openQuestions } from './openQuestions'
import { isPageCovered, whenUncovered } from '../session/sessionPause'

export { isAsking, openQuestions } from './openQuestions'

export interface Question {
  title: string
  /**
   * Pass a function if the text may change while the question is open, for example when numbers are added to
   * people with the same name.
   */
  message?: string | (() => string)
  confirmText?: string
  cancelText?: string
  type?: 'primary' | 'error' | 'warning' | 'success'
  /** False: a click outside does nothing. */
  dismissOutside?: boolean
  /** `false`: the phone's Back button doesn't close the question. For questions about leaving by Back. */
  overlayHistory?: boolean
  /** While this returns true, the question can't be answered yet. */
  isLocked?: () => boolean
  /**
   * Returns the answer only after the dialog has closed. Needed if the next step moves the focus or opens
   * another dialog.
   */
  late?: boolean
  /** Shown below the message. */
  content?: () => VNodeChild
  /** A third choice besides yes and no. */
  other?: { label: string; choose: () => unknown }
}

export type OpenQuestion = ReturnType<typeof createStanding>
const createStanding = (id: number, question: Question, settle: (isConfirmed: boolean) => void) => {
  let isConfirmed = false
  const standing = shallowReactive({ id, question, isOpen: true, answer, withdraw, leave })
  return standing

  function answer(choice: boolean) {
    isConfirmed = choice
    standing.isOpen = false
    if (!question.late) settle(choice)
  }
  function withdraw() {
    openQuestions.delete(standing)
    settle(false)
  }
  function leave() {
    openQuestions.delete(standing)
    settle(isConfirmed)
  }
}

let lastId = 0

/**
 * Asks questions with a yes and a no: `const ask = useAsk()`, then `if (await ask({ title, … })) …`. The
 * answer is also no when the screen that asks is left, when `ask.withdraw()` closes the question because
 * its subject has changed, and for a second question of the same screen while the first is open, as after a
 * double click.
 */
export function useAsk() {
  let own: OpenQuestion | undefined
  let isGone = false
  onScopeDispose(() => {
    isGone = true
    own?.withdraw()
  }, true)

  return Object.assign(ask, { withdraw: () => own?.withdraw() })

  async function ask(question: Question) {
    // Wait while the page is covered: nobody would see the question.
    if (isPageCovered() && !(await isUncovered())) return false
    if (isGone || own) return false
    const isConfirmed = await new Promise<boolean>((resolve) => {
      own = createStanding(++lastId, question, resolve)
      openQuestions.add(own)
    })
    own = undefined
    return isConfirmed
  }
}

const isUncovered = () =>
  Promise.resolve(whenUncovered()).then(
    () => true,
    () => false,
  )
