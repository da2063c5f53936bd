import { fieldsOf, itemsBy, wholeList, type MergeRules } from '@/utils/mergeRecord'
import type { ExamPassage, ExamQuestion } from '../records'

const images = (name: string) =>
  itemsBy<ExamQuestion['images'][number]>(
    ({ id }) => id,
    () => name,
    { id: '', alt: '설명' },
  )

/** How two people's changes of one passage are put together, and what they call its parts. */
export const PASSAGE_RULES: MergeRules<ExamPassage> = {
  id: '',
  title: '제목',
  body: '내용',
  images: images('이미지'),
}

/** The same of a question. */
export const QUESTION_RULES: MergeRules<ExamQuestion> = {
  id: '',
  type: '유형',
  body: '내용',
  points: '배점',
  images: images('이미지'),
  explanation: '해설',
  explanation_images: images('해설 이미지'),
  passage_id: '지문',
  choices: itemsBy(
    ({ id }) => id,
    (_choice, place) => `보기 ${place + 1}`,
    { id: '', text: '' },
  ),
  // Two answers that were corrected differently aren't both right.
  solutions: wholeList('정답'),
  unit: '단원',
  bank_import: '',
  passage: fieldsOf<ExamPassage>({
    id: '',
    title: '지문 제목',
    body: '지문 내용',
    images: images('지문 이미지'),
  }),
}
