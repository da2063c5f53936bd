import { participantLabel, type BracketMatch, type BracketParticipant, type BracketRound } from './records'

export const isPlayable = ({ status }: BracketMatch) => status === 'ready' || status === 'done'

/** Describes the state of a match. `canEnter`: the user can enter its result. */
export function matchStatusText({ status, reason }: BracketMatch, canEnter: boolean) {
  if (status === 'bye') return '경기 없이 진출'
  if (status === 'done') return reason === 'forfeit' ? '상대 불참·기권' : '경기 완료'
  if (status === 'ready') return canEnter ? '결과 입력' : '경기 예정'
  return '앞 경기 대기'
}

/** Returns both sides of a match with their names and results. A side that isn't decided yet names the match it depends on. */
export function matchSides(
  match: BracketMatch,
  before: BracketRound | undefined,
  participants: Map<string, BracketParticipant>,
) {
  return match.participants.map((id, side) => {
    const participant = id ? participants.get(id) : undefined
    const isWinner = !!id && match.winner === id
    const awaited = before ? `${before.name} ${2 * match.index + side + 1}경기 승자` : '상대 없음 (부전승)'
    return {
      text: participant ? participantLabel(participant) : awaited,
      isWinner,
      outcome: String(match.scores?.[side] ?? (isWinner ? '승' : '')),
    }
  })
}
