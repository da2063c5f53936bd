import { fieldsOf, itemsBy, wholeList, type MergeRules } from '@/utils/mergeRecord'
import type { ExamPassage, ExamQuestion } from '../records'

const images = (name: string) =>
  itemsBy<ExamQuestion['images'][number]>(
    ({ id }) => id,
    () => name,
    { id: '', alt: '설명' },
  )

/** Labels of a passage's fields, and rules for merging the changes of two people. */
export const PASSAGE_RULES: MergeRules<ExamPassage> = {
  id: '',
  title: '제목',
  body: '내용',
  images: images('이미지'),
}

/** Labels of a question's fields, and rules for merging the changes of two people. */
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
  // Merge as a whole: two different corrections can't both be right.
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
