import { copyOf } from '@/utils/copyOf'

export type BracketKind = 'individual' | 'team'
type BracketState = 'draft' | 'active' | 'completed'

export interface BracketParticipant {
  id: string
  /** `null` unless the participant was chosen among the members. */
  member_id: number | string | null
  name: string
  /** Distinguishes participants with the same name. */
  label?: string
}

/** Values for the two sides of a match, upper one first. */
export type Sides<Value> = [Value, Value]
export interface BracketMatch {
  id: string
  round: number
  index: number
  /** `bye`, `ready` or `done`. With any other value, the match waits for an earlier one. */
  status: string
  participants: Sides<string | null>
  winner?: string | null
  scores?: Sides<number | null>
  reason?: MatchReason
}
export type MatchReason = 'played' | 'forfeit'
export interface BracketRound {
  name: string
  matches: BracketMatch[]
}

export interface TournamentBracket {
  id: string
  title: string
  date: string | null
  kind: BracketKind
  participants: BracketParticipant[]
  /** Participant ids by position; `null` for an empty position. */
  slots: (string | null)[]
  rounds: BracketRound[]
  state: BracketState
  champion?: string | null
  runner_up?: string | null
  revision: number
}
export type BracketRow = Pick<TournamentBracket, 'id' | 'title' | 'date' | 'kind' | 'state'> & {
  participant_count: number
}
export type BracketDraft = Pick<TournamentBracket, 'title' | 'date' | 'kind' | 'participants'>

export const bracketStateLabels: Record<BracketState, string> = {
  draft: '준비 중',
  active: '진행 중',
  completed: '완료',
}
export const bracketStateColors = { draft: 'neutral', active: 'primary', completed: 'success' } as const
export const bracketKindLabels: Record<BracketKind, string> = { individual: '개인전', team: '팀전' }
/** Returns the Korean counter for participants. */
export const participantUnit = (kind: BracketKind) => (kind === 'team' ? '팀' : '명')

export const toBracketDraft = ({ title, date, kind, participants }: TournamentBracket): BracketDraft => ({
  title,
  date: date || null,
  kind,
  participants: copyOf(participants),
})

export const participantLabel = (participant?: BracketParticipant) =>
  participant ? participant.name + (participant.label ? ` (${participant.label})` : '') : ''
