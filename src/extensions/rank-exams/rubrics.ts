import { copyOf } from '@/utils/copyOf'
import { createRequestId } from '@/utils/requestIdentity'
import { withEnding } from '@/utils/withEnding'
import { isWithin } from '../shared/points'
import type { RankExamRubric, RubricForm, RubricItem } from './records'

export const newRubricItem = (): RubricItem => ({
  id: createRequestId(),
  name: '',
  max: '100',
  min: null,
  required: true,
})
export const newRubric = (): RubricForm => ({
  name: '',
  description: '',
  mode: 'score',
  threshold: '70',
  items: [newRubricItem()],
})
/** Creates a new rubric from an existing one or from a sample. */
export function copyOfRubric({ id: _id, ...rubric }: RankExamRubric | RubricForm): RubricForm {
  return { ...copyOf(rubric), name: withEnding(rubric.name, ' 복사') }
}
export const modeText = ({ mode }: Pick<RankExamRubric, 'mode'>) =>
  mode === 'score' ? '점수제' : '통과 방식'

/** Returns an item's errors by field. Points are checked only in `score` mode. */
export function itemProblems({ name, max, min }: RubricItem, { mode }: Pick<RubricForm, 'mode'>) {
  const isScored = mode === 'score'
  const isEmpty = min === null || min === ''
  return {
    name: name.trim() ? undefined : '항목 이름을 입력해 주세요.',
    max: isScored && !isWithin(max, 0.01, 1000) ? '0.01부터 1000까지 0.01 단위로 입력해 주세요.' : undefined,
    min:
      isScored && !isEmpty && !isWithin(min, 0, Number(max) || 0)
        ? '0부터 만점까지 0.01 단위로 입력해 주세요.'
        : undefined,
  }
}
export const rubricProblems = (rubric: RubricForm) => ({
  name: rubric.name.trim() ? undefined : '평가표 이름을 입력해 주세요.',
  threshold:
    rubric.mode === 'score' && !isWithin(rubric.threshold, 0, 100)
      ? '0부터 100까지 0.01 단위로 입력해 주세요.'
      : undefined,
})
export const isRubricComplete = (rubric: RubricForm) =>
  ![rubricProblems(rubric), ...rubric.items.map((item) => itemProblems(item, rubric))].some((problems) =>
    Object.values(problems).some(Boolean),
  )
