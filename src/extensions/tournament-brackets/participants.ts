import { createRequestId } from '@/utils/requestIdentity'
import type { BracketDraft, BracketParticipant } from './records'

export const MOST_PARTICIPANTS = 128
export const MOST_LETTERS = 60
export const TOO_MANY = `참가자는 최대 ${MOST_PARTICIPANTS}명(팀)까지 추가할 수 있습니다.`

export const createBracketItemId = () => createRequestId()

/** Parses one participant per line. In two columns from a spreadsheet, the second one is the label. */
export const parseParticipantLines = (text: string) =>
  text
    .split(/\r?\n/)
    .filter((line) => line.trim())
    .map((line) => {
      const [name = '', label = ''] = line.split('\t')
      return { name: name.trim(), label: label.trim() }
    })

const isTooLong = ({ name, label = '' }: Pick<BracketParticipant, 'name' | 'label'>) =>
  name.length > MOST_LETTERS || label.length > MOST_LETTERS
export const isNamed = (participant: Pick<BracketParticipant, 'name' | 'label'>) =>
  !!participant.name.trim() && !isTooLong(participant)

/** Returns the first error that prevents saving a draft; empty if there is none. */
export function validateBracketDraft({ title, participants }: BracketDraft): string {
  if (!title.trim()) return '대진표 이름을 입력해 주세요.'
  if (participants.length > MOST_PARTICIPANTS) return TOO_MANY
  return participants.every(isNamed) ? '' : `참가자 이름과 구분명을 ${MOST_LETTERS}자 이내로 확인해 주세요.`
}
