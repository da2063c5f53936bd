import { createSavesInOrder } from '@/composables/savesInOrder'
import { sameValue } from '@/utils/sameValue'
import { bracketsApi as api } from './api'
import { toBracketDraft, type TournamentBracket } from './records'

/** An action on the whole bracket. */
type BracketStep = { name: 'draw' | 'start' | 'reset' } | { name: 'swap'; a: number; b: number }

/**
 * Returns a function that runs an action on the whole bracket. After a request without a response, the bracket is loaded to see
 * whether the action was done, so that it isn't mistaken for a colleague's change.
 */
export function createBracketSteps(code: string, bracket: () => TournamentBracket) {
  const saves = createSavesInOrder({
    send: ({ revision, ...step }: BracketStep & { revision: number }) => send(revision, step),
    read: () => api.get(code, bracket().id),
    isHeld: (stored, step) => isTaken(step, stored, bracket()),
    // Keep the old revision: the server then refuses any other action until the user has seen the result of this one.
    follow: () => undefined,
  })
  return (step: BracketStep) => saves.save(() => ({ ...step, revision: bracket().revision }))

  function send(revision: number, step: BracketStep) {
    const { id } = bracket()
    if (step.name === 'swap') return api.action(code, id, 'swap', { revision, a: step.a, b: step.b })
    if (step.name === 'reset') return api.action(code, id, 'reset', { revision, confirm: true })
    return api.action(code, id, step.name, { revision })
  }
}

/** Whether `now` is the result of the action on `before`. */
function isTaken(step: BracketStep, now: TournamentBracket, before: TournamentBracket) {
  const isDrawn = now.slots.length > 0
  switch (step.name) {
    case 'draw':
      // Don't compare the positions: with few participants, a new draw can give the same ones.
      return (
        isDrawn &&
        now.state === 'draft' &&
        now.revision !== before.revision &&
        sameValue(toBracketDraft(now), toBracketDraft(before))
      )
    case 'start':
      return now.state !== 'draft'
    case 'reset':
      return !isDrawn && now.state === 'draft'
    case 'swap':
      return now.slots[step.a] === before.slots[step.b] && now.slots[step.b] === before.slots[step.a]
  }
}
