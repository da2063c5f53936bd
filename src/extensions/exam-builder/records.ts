import type { RevisionRef } from '../shared/revisions'

export const QUESTION_TYPE_LABELS = {
  choice: '객관식',
  multiple: '복수선택',
  ox: 'O/X',
  short: '단답형',
  essay: '주관식',
} as const
export type QuestionType = keyof typeof QUESTION_TYPE_LABELS

export const EXAM_MODE_LABELS = { online: '온라인 응시', paper: '종이 시험' } as const
export type ExamMode = keyof typeof EXAM_MODE_LABELS

export const EXAM_STATUS_LABELS = {
  draft: '작성 중',
  open: '응시 열림',
  closed: '마감',
  cancelled: '취소',
} as const
type ExamState = keyof typeof EXAM_STATUS_LABELS

export const PARTICIPANT_STATUS_LABELS = {
  assigned: '응시 전',
  active: '응시 중',
  submitted: '제출 완료',
  absent: '결시',
  exempt: '면제',
  cancelled: '취소',
} as const
export type ParticipantState = keyof typeof PARTICIPANT_STATUS_LABELS

/** An uploaded picture. It has no public address: `useExamImages` loads it. */
export interface ExamImage {
  id: string
  alt: string
}
export interface ExamPassage {
  id: string
  title: string
  /** HTML. */
  body: string
  images: ExamImage[]
}
interface ExamChoice {
  id: string
  text: string
}
export interface ExamQuestion {
  id: string
  type: QuestionType
  /** HTML. */
  body: string
  /** Points as typed. */
  points: string
  images: ExamImage[]
  explanation: string
  explanation_images: ExamImage[]
  /** Id of one of the exam's passages, or empty. */
  passage_id: string
  case_sensitive: boolean
  /** Kept when the question's type changes, although only some types use them. */
  choices: ExamChoice[]
  /** Ids of choices, or accepted texts. */
  solutions: string[]
  unit?: string
  /** The saved question from which this one was copied. */
  bank_import?: RevisionRef
  /** Passage of a saved question, which belongs to no exam. */
  passage?: ExamPassage | null
  /** Set by a correction: every answer counts as correct. */
  all_correct?: boolean
}
export interface ExamPaper {
  questions: ExamQuestion[]
  passages: ExamPassage[]
}
/** A text, the id of a choice, or the ids of several. */
export type ExamAnswer = string | string[]
export type ExamAnswers = Record<string, ExamAnswer>

export interface ExamStatistic {
  id: string
  correct_rate: number | null
  mean: number | null
  graded: number
  submitted: number
  pending: number
}
/** Editable fields of an exam, besides its questions. */
export interface ExamValues {
  title: string
  date: string
  /** Empty if a new subject is entered. */
  subject_id: string
  subject_name: string
  scope: string
  instructions: string
  mode: ExamMode
  /** Times in ISO format. `null` if the exam is opened and closed by hand. */
  starts_at: string | null
  ends_at: string | null
  limit_minutes: number | string | null
  lesson_ids?: number[]
}
export interface ExamRecord extends ExamValues {
  id: string
  revision: number
  state: ExamState
  /** Whether the exam accepts no more answers. Its `state` may still be `open`. */
  closed: boolean
  archived: boolean
  can_manage: boolean
  owner_name: string
  question_count: number
  counts: { total: number; active: number; submitted: number; pending: number; confirmed: number }
  maximum: number
  paper: ExamPaper
  statistics: ExamStatistic[]
  /** Id of the grade exam that the scores were copied to. */
  grade_exam_id?: string
}
/** Fields of an exam that the list shows. */
export type ExamRow = Pick<
  ExamRecord,
  'id' | 'title' | 'date' | 'subject_name' | 'state' | 'closed' | 'counts'
>

export interface ExamGrade {
  /** Empty if not graded yet. */
  score: string | number | null
  comment: string
}
export interface ExamParticipant extends RevisionRef<string> {
  member_id: number
  member_number: string
  name: string
  member_name: string
  /** Whether the member has an account that can take online exams. */
  linked: boolean
  state: ParticipantState
  actor_name: string
  score: number | null
  confirmed: boolean
  published_at?: string | null
  needs_publish: boolean
  needs_transfer: boolean
  can_edit: boolean
  answers: ExamAnswers
  /** Grades by question id, one for every question. */
  grades: Record<string, ExamGrade>
  comment: string
}
/** Returns the participant in the format of `useDistinctNames`. */
export const toPerson = ({ member_id: id, name, member_number: number }: ExamParticipant) => ({
  id,
  name,
  number,
})
export interface ExamHistoryEvent {
  id: number
  action: string
  actor: string
  created_at: string
  data: { reason?: string }
}
export interface ExamSettings {
  today: string
  subjects: { id: string; name: string }[]
  lessons: { id: number; title: string }[]
  tags: { id: number; name: string }[]
  staff: { id: number; name: string }[]
  permissions: { write?: boolean; conduct?: boolean; publish?: boolean; view_all?: boolean }
  is_admin: boolean
  /** Whether the centre uses grade management. */
  grade_enabled: boolean
}

/** A question saved for use in several exams. */
export interface SavedQuestion {
  /** Empty until the question is saved. */
  id: string
  subject_id: string
  subject_name: string
  unit: string
  content: ExamQuestion
  archived: boolean
  revision: number | ''
  can_edit: boolean
}

/** One member's attempt at an exam, as returned to the member. */
export interface AttemptRecord {
  user_id: number
  /** Whether the signed-in account started the attempt. */
  owns_attempt: boolean
  actor_name: string
  name: string
  title: string
  subject: string
  instructions: string
  question_count: number
  maximum: number
  limit_minutes: number | string | null
  starts_at: string | null
  ends_at: string | null
  mode: ExamMode
  exam_state: ExamState
  state: ParticipantState
  /** Whether the centre accepts new attempts. */
  enabled: boolean
  deadline: string | null
  server_time: string
  revision: number
  answers: ExamAnswers
  flags: string[]
  /** The questions, without solutions. */
  paper: ExamPaper
  result?: AttemptResult | Record<string, never> | null
}
export interface AttemptResult {
  id: string
  score: number
  maximum: number
  comment: string
  /** Whether answers and solutions are published as well. */
  review: boolean
  paper: ExamPaper
  grades: Record<string, ExamGrade>
  answers: ExamAnswers
}
export interface AttemptSave {
  action: 'save' | 'submit'
  revision: number
  answers: ExamAnswers
  flags: string[]
  request_id: string
}
export interface AttemptRow {
  id: string
  title: string
  name: string
  date: string
  mode: ExamMode
  state: ParticipantState
  published: boolean
}

export const MISTAKE_STATUS_LABELS = {
  wrong: '오답',
  partial: '부분점수',
  resolved: '다시 풀어 정답',
} as const
/** A question that a member has answered wrongly at least once. */
export interface MistakeRow {
  id: string
  version: number
  participant_id: string
  question: ExamQuestion
  passages: ExamPassage[]
  subject_name: string
  unit: string
  date: string
  exam_title: string
  number: number
  status: keyof typeof MISTAKE_STATUS_LABELS
  /** In chronological order. */
  attempts: {
    exam_id: string
    title: string
    date: string
    number: number
    score: number | null
    maximum: number
    answer: ExamAnswer
    comment: string
  }[]
}
export interface MistakeUnit {
  subject_id: string
  subject_name: string
  unit: string
  correct: number
  total: number
  wrong: number
  partial: number
}
/** Summary of the whole period and subject. Other filters of the list don't affect it. */
export interface MistakeSummary {
  units: MistakeUnit[]
  counts: { wrong?: number; partial?: number; resolved?: number }
  total_questions: number
}
