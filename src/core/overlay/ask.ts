import { onScopeDispose, shallowReactive, type VNodeChild } from 'vue'
import { standingQuestions } from './standingQuestions'
import { isPageCovered, whenUncovered } from '../session/sessionPause'

export { isAsking, standingQuestions } from './standingQuestions'

export interface Question {
  title: string
  /** A function where names in it may still get their numbers. */
  message?: string | (() => string)
  confirmText?: string
  cancelText?: string
  type?: 'primary' | 'error' | 'warning' | 'success'
  /** False: a click outside does nothing. */
  dismissOutside?: boolean
  /** False where the phone's Back button is what is asked about. */
  overlayHistory?: boolean
  /** While this is true the question waits for its answer. */
  isLocked?: () => boolean
  /** The answer comes once the question has gone: for what then takes the focus or opens another dialog. */
  late?: boolean
  /** What it is about, below the message. */
  content?: () => VNodeChild
  /** A way besides yes and no. */
  other?: { label: string; choose: () => unknown }
}

export type StandingQuestion = ReturnType<typeof createStanding>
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
    standingQuestions.delete(standing)
    settle(false)
  }
  function leave() {
    standingQuestions.delete(standing)
    settle(isConfirmed)
  }
}

let lastId = 0

/**
 * Questions with a yes and a no: `const ask = useAsk()`, then `if (await ask({ title, … })) …`. The answer is no as well when the
 * screen that asks is left, when `ask.withdraw()` takes the question back because its subject has changed, and for a second
 * question of the same screen while the first is open, as after a double click.
 */
export function useAsk() {
  let own: StandingQuestion | undefined
  let isGone = false
  onScopeDispose(() => {
    isGone = true
    own?.withdraw()
  }, true)

  return Object.assign(ask, { withdraw: () => own?.withdraw() })

  async function ask(question: Question) {
    // While the page lies covered nobody would see the question: it waits.
    if (isPageCovered() && !(await isUncovered())) return false
    if (isGone || own) return false
    const isConfirmed = await new Promise<boolean>((resolve) => {
      own = createStanding(++lastId, question, resolve)
      standingQuestions.add(own)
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
