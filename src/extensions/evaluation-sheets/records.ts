import type { RevisionRef } from '../shared/revisions'

/** Types of the items in an evaluation. Only `score` counts towards the total. */
export const EVALUATION_ITEM_TYPES = [
  { value: 'score', label: '점수' },
  { value: 'scale', label: '단계' },
  { value: 'choice', label: '선택' },
  { value: 'text', label: '서술' },
] as const
export type EvaluationItemType = (typeof EVALUATION_ITEM_TYPES)[number]['value']

/** Labels for the states of entries and evaluations. */
export const EVALUATION_STATE_LABELS = {
  waiting: '미작성',
  draft: '작성 중',
  completed: '완료',
  skipped: '평가 제외',
  cancelled: '취소',
} as const

export interface EvaluationItemOption {
  /** The value stored in an answer. */
  value: string
  label: string
  description?: string
}
export interface EvaluationItem {
  id: string
  name: string
  description?: string
  type: EvaluationItemType
  /** Maximum score, as typed. */
  max: number | string
  required: boolean
  allow_na: boolean
  /** The levels, lowest first, or the choices. They are kept when the type changes. */
  options: EvaluationItemOption[]
}
/** The items by which members are evaluated. */
export interface EvaluationSchema {
  name: string
  description: string
  show_total: boolean
  items: EvaluationItem[]
}
export interface EvaluationTemplate {
  id: number
  schema: EvaluationSchema
  revision: number
  archived: boolean
  updated_at: string
}

interface Named<Id = number> {
  id: Id
  name: string
}
export interface EvaluationSettings {
  permissions: { write?: boolean; publish?: boolean; templates?: boolean; view_all?: boolean }
  is_admin: boolean
  /** Id of the signed-in employee. */
  membership_id: number
  staff: Named[]
  /** Phrases that can be inserted into the comments. */
  snippets: string[]
  today: string
  examples: { id: string; schema: EvaluationSchema }[]
  lessons: { id: number; title: string }[]
  tags: Named[]
  revision: number
}

export interface Evaluation {
  id: number
  title: string
  date: string
  template_name: string
  state: 'draft' | 'completed' | 'cancelled'
  lesson_ids: number[]
  counts: { total: number; completed: number; skipped: number; published: number }
  /** The template as it was when the evaluation was created. */
  snapshot: EvaluationSchema
  revision: number
  can_manage: boolean
  evaluators?: string[]
}

/** An answer. `value` is a score as typed, or the `value` of an option. */
export interface EvaluationAnswer {
  value: string | null
  na?: boolean
  comment?: string
}
export type EvaluationAnswers = Record<string, EvaluationAnswer>
export interface EvaluationScore {
  total: number
  maximum: number
  /** The score converted to a maximum of 100. */
  normalized: number
}

/** The displayed result of one member. */
export interface EvaluationResult {
  id: number
  title: string
  name: string
  date: string
  evaluator_name: string
  snapshot: EvaluationSchema
  answers: EvaluationAnswers
  calculation: Partial<EvaluationScore>
  summary: string
  praise: string
  next_goal: string
}
export interface EvaluationEntry extends RevisionRef<number> {
  member_id: number
  member_name: string
  evaluator_id: number | null
  evaluator_name: string
  state: 'waiting' | 'draft' | 'completed' | 'skipped'
  can_edit: boolean
  updated_at: string | null
  published_at: string | null
  /** The result has changed since it was published. */
  needs_publish: boolean
  answers: EvaluationAnswers
  summary: string
  praise: string
  next_goal: string
  /** Never shown to families and never printed. */
  internal_note: string
  reason: string
  calculation: Partial<EvaluationScore>
  result: EvaluationResult
  published?: EvaluationResult | null
}
/** A row in the list of an evaluation's members. */
export type EvaluationEntryRow = Pick<
  EvaluationEntry,
  | 'id'
  | 'revision'
  | 'member_id'
  | 'member_name'
  | 'evaluator_id'
  | 'evaluator_name'
  | 'state'
  | 'can_edit'
  | 'published_at'
  | 'needs_publish'
  | 'calculation'
>
/** Returns the member in the format of `useDistinctNames`. */
export const toPerson = ({ member_id: id, member_name: name }: EvaluationEntryRow) => ({ id, name })
/** The content of an entry as sent to the server. */
export type EvaluationEntryContent = Pick<
  EvaluationEntry,
  'answers' | 'summary' | 'praise' | 'next_goal' | 'internal_note' | 'reason' | 'revision'
> & { state: 'draft' | 'completed' | 'skipped' }

export interface PublishVisibility {
  items: boolean
  comments: boolean
  overall: boolean
}

/** A member to evaluate, and the evaluator. */
export interface EvaluationRecipient {
  member_id: number
  name: string
  evaluator_id: number
}

/** A result compared with an earlier one of the same member. */
export interface EvaluationComparison {
  current: EvaluationResult
  previous: EvaluationResult | null
  history: { id: number; date: string; title: string }[]
  rows: {
    item: EvaluationItem | null
    previous_item: EvaluationItem | null
    status: 'same' | 'changed' | 'new' | 'removed'
    current?: EvaluationAnswer | null
    previous?: EvaluationAnswer | null
    delta: number | null
  }[]
  total_delta: number | null
}

export interface EvaluationEvent {
  id: number
  created_at: string
  /** Name of the member concerned, if any. */
  name?: string
  action: string
  actor_name: string
  reason?: string
}
/** A published result in the list for families. */
export interface EvaluationResultRow {
  id: number
  title: string
  name: string
  date: string
}
