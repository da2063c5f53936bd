import { createSavesInOrder } from '@/composables/savesInOrder'
import { sameValue } from '@/utils/sameValue'
import { bracketsApi as api } from './api'
import { toBracketDraft, type TournamentBracket } from './records'

/** What is done with a bracket as a whole. */
type BracketStep = { name: 'draw' | 'start' | 'reset' } | { name: 'swap'; a: number; b: number }

/**
 * The steps of a bracket. The server knows none of them again: after a lost answer the bracket itself tells whether the step was
 * done, so that nobody reads of a change by others that was their own.
 */
export function createBracketSteps(code: string, bracket: () => TournamentBracket) {
  const saves = createSavesInOrder({
    send: ({ revision, ...step }: BracketStep & { revision: number }) => send(revision, step),
    read: () => api.get(code, bracket().id),
    isHeld: (stored, step) => isTaken(step, stored, bracket()),
    // The page shows the bracket as it was before.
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

/** Whether `now` is what the step makes of `before`. */
function isTaken(step: BracketStep, now: TournamentBracket, before: TournamentBracket) {
  const isDrawn = now.slots.length > 0
  switch (step.name) {
    case 'draw':
      // Of few entrants a new draw may leave everybody in their place.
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
