/*
 * Builds sample evaluation sheets and turns stored rows into what the client receives. An
 * evaluation holds its own schema as `snapshot`; entries point to the evaluation by id and key
 * their answers by the ids of its items. Names, scores, permissions and counts aren't stored:
 * `shownEntry` and `shownEvaluation` work them out for the call. The exception is a published
 * result, which `publish` writes into the entry with the revision it was taken from, so that later
 * edits can be told apart from it.
 */
import type {
  Evaluation,
  EvaluationAnswers,
  EvaluationEntry,
  EvaluationEvent,
  EvaluationItem,
  EvaluationResult,
  EvaluationSchema,
  EvaluationSettings,
  EvaluationTemplate,
  PublishVisibility,
} from '../../src/extensions/evaluation-sheets/records'
import {
  applyPublishVisibility,
  calculateEvaluationScore,
} from '../../src/extensions/evaluation-sheets/score'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { canAccess, isBound } from './centers'
import { evaluatorNames, inLesson } from './extensions'
import { employeeOf } from './employees'
import { members } from './members'

const TOOL = 'evaluation-sheets'
/**
 * `number` must be a single digit, or the last group of the id grows past 12 characters. The
 * defaults describe a required score out of 10.
 */
const item = (number: number, name: string, more: Partial<EvaluationItem> = {}): EvaluationItem => ({
  id: `00000000-0000-4000-8000-00000000000${number}`,
  name,
  description: '',
  type: 'score',
  max: 10,
  required: true,
  allow_na: false,
  options: [],
  ...more,
})
/**
 * The values run from `level-0` to `level-2`. The sample answers in `entries` build the same
 * strings, so change both together.
 */
const LEVELS = ['보완 필요', '보통', '잘함'].map((label, at) => ({
  value: `level-${at}`,
  label,
  description: '',
}))
/**
 * The order of items matters: `entries` answers items 0, 1, 2 and 4 by position and leaves the
 * optional choice at 3 open. An `items` list in `more` replaces this one whole, it isn't merged.
 */
export const schema = (name: string, more: Partial<EvaluationSchema> = {}): EvaluationSchema => ({
  name,
  description: '한 달 동안의 성장을 함께 살펴봅니다.',
  show_total: true,
  items: [
    item(1, '기본 동작', { description: '자세와 중심을 봅니다.' }),
    item(2, '품새', { max: 20, allow_na: true }),
    item(3, '수업 태도', { type: 'scale', options: LEVELS }),
    item(4, '다음 달 목표', {
      type: 'choice',
      required: false,
      options: ['체력', '유연성', '집중력'].map((label) => ({ value: label, label, description: '' })),
    }),
    item(5, '선생님 한마디', { type: 'text', required: false }),
  ],
  ...more,
})
export const EXAMPLES = [
  { id: 'general', schema: schema('기본 성장 평가') },
  { id: 'short', schema: schema('간단 평가', { items: [item(1, '종합'), item(2, '노력')] }) },
]

export const evaluationSettings = table<Pick<EvaluationSettings, 'revision' | 'snippets'> & { id: number }>(
  'evaluation settings',
  () => [{ id: 1, revision: 1, snippets: ['꾸준히 노력하는 모습이 돋보입니다.', '친구들을 잘 도와줍니다.'] }],
  () => [{ id: 1, revision: 1, snippets: [] }],
)
export const templates = table<EvaluationTemplate>('evaluation templates', (make) =>
  ['월간 성장 평가', '승급 준비 점검', '지난해 양식'].map((name, at) => ({
    id: at + 1,
    schema: schema(name),
    revision: at + 1,
    archived: at === 2,
    updated_at: `${make.day(-30 * at - 3)}T05:00:00Z`,
  })),
)

/**
 * The omitted fields depend on the entries or on who is asking, so `shownEvaluation` adds them for
 * each call.
 */
type EvaluationRow = Omit<Evaluation, 'counts' | 'can_manage' | 'evaluators'> & {
  template_id?: number
}
export const evaluations = table<EvaluationRow>('evaluations', (make) =>
  make.list(26, (id) => {
    // Template ids start at 1, so the lookups below subtract 1. Evaluation 1 gets template 2, and
    // evaluation 2 gets template 1. In `state`, id 4 is tested before `id > 2`, which would
    // otherwise make it completed.
    const template = 1 + (id % 2)
    return {
      id,
      title:
        id === 2
          ? '주말 시범단 준비반 상반기 종합 성장 평가와 다음 학기 목표 세우기'
          : `${1 + (id % 12)}월 성장 평가`,
      date: make.day(-12 * (id - 1)),
      template_name: ['월간 성장 평가', '승급 준비 점검'][template - 1]!,
      template_id: template,
      state: id === 4 ? 'cancelled' : id > 2 ? 'completed' : 'draft',
      lesson_ids: id === 1 ? [2] : [],
      snapshot: schema(['월간 성장 평가', '승급 준비 점검'][template - 1]!),
      revision: 1,
    }
  }),
)

export type EntryRow = Omit<
  EvaluationEntry,
  'member_name' | 'evaluator_name' | 'can_edit' | 'needs_publish' | 'calculation' | 'result' | 'published'
> & {
  evaluation: number
  /** The result that families read, and its revision. */
  published?: EvaluationResult | null
  /**
   * The entry's `revision` at the time of publishing. `shownEntry` compares the two to set
   * `needs_publish`.
   */
  published_revision?: number
}
const STATES = ['waiting', 'draft', 'completed', 'completed', 'skipped'] as const

export const entries = table<EntryRow>('evaluation entries', (make) => {
  const people = make.rows(members).rows
  const classmates = people.filter((member) => inLesson(member, 2))
  // Counts across all evaluations, not within one, so entry ids stay unique in the whole table.
  let id = 0
  return make.rows(evaluations).rows.flatMap((evaluation) => {
    // Evaluation 1 belongs to lesson 2, so its entries are for the members of that lesson.
    // Evaluation 2 takes up to 60 members and the others up to 15.
    const chosen = evaluation.id === 1 ? classmates : people.slice(0, evaluation.id === 2 ? 60 : 15)
    return chosen.map((member, at): EntryRow => {
      const isDone = evaluation.id > 2
      // In finished evaluations the ninth of every nine members is skipped and the rest are
      // completed. Drafts cycle through `STATES`, so place 0 is waiting and place 7 is completed.
      const state = isDone ? (at % 9 === 8 ? 'skipped' : 'completed') : STATES[at % STATES.length]!
      // Waiting and skipped entries have no answers. Scores stay within the maximum of their
      // items: 6–10 of 10 and 11–19 of 20. At every seventh place the second item is marked as not
      // applicable, which its `allow_na` permits.
      const answers: EvaluationAnswers =
        state === 'completed' || state === 'draft'
          ? {
              [evaluation.snapshot.items[0]!.id]: {
                value: String(6 + (at % 5)),
                comment: at % 3 ? '' : '자세가 좋아졌습니다.',
              },
              [evaluation.snapshot.items[1]!.id]:
                at % 7 ? { value: String(11 + (at % 9)) } : { value: '', na: true },
              [evaluation.snapshot.items[2]!.id]: { value: `level-${at % 3}` },
              [evaluation.snapshot.items[4]!.id]: { value: '다음 달에도 함께해요!' },
            }
          : {}
      const row: EntryRow = {
        id: ++id,
        evaluation: evaluation.id,
        member_id: member.id,
        evaluator_id: at % 2 ? 1 : 900,
        state,
        revision: 1,
        updated_at: state === 'waiting' ? null : `${evaluation.date}T08:30:00Z`,
        published_at: null,
        answers,
        summary: state === 'completed' ? '기본기가 탄탄해졌습니다.' : '',
        praise: state === 'completed' ? '끝까지 포기하지 않습니다.' : '',
        next_goal: '',
        internal_note: at % 6 ? '' : '보호자 상담 예정',
        reason: state === 'skipped' ? '결석' : '',
      }
      // All results of older evaluations are published. Of the newest, a few are, and one of these has been corrected since.
      const isPublished =
        state === 'completed' && evaluation.state !== 'cancelled' && (isDone || at % 10 === 2)
      if (!isPublished) return row
      row.published_at = `${evaluation.date}T09:00:00Z`
      // Revision 0 differs from the row's 1, so places 2 and 22 of a draft show as needing to be
      // published again, while place 12 is up to date.
      row.published_revision = at % 20 === 2 && !isDone ? 0 : 1
      row.published = resultOf(row, evaluation, member.name, '박강사')
      return row
    })
  })
})

export const events = table<EvaluationEvent & { evaluation: number }>('evaluation events', (make) => [
  {
    id: 1,
    evaluation: 1,
    created_at: `${make.day(-3)}T01:00:00Z`,
    action: 'created',
    actor_name: '김대표',
  },
  {
    id: 2,
    evaluation: 1,
    created_at: `${make.day(-1)}T02:00:00Z`,
    action: 'published',
    actor_name: '박강사',
    name: '정도윤',
  },
])

/**
 * Picks the fields that go into a published result; `internal_note` and `reason` stay out.
 * `answers` and `snapshot` are the same objects as in the rows, not copies, so give an entry a new
 * `answers` object rather than editing the old one if an earlier result must keep its content.
 */
function resultOf(
  entry: EntryRow,
  evaluation: EvaluationRow,
  name: string,
  evaluator_name: string,
): EvaluationResult {
  const { id, answers, summary, praise, next_goal } = entry
  const { title, date, snapshot } = evaluation
  const calculation = calculateEvaluationScore(snapshot, answers) ?? {}
  return { id, title, name, date, evaluator_name, snapshot, answers, calculation, summary, praise, next_goal }
}

/** Returns a function that converts an entry to the client's format. */
export function shownEntry(call: Call) {
  // The lookups are made once per call, so use one returned function for a whole list instead of
  // calling `shownEntry` for each row.
  const names = new Map(call.rows(members).rows.map(({ id, name }) => [id, name]))
  const staff = evaluatorNames(call)
  // Undefined when the user has no employee, and then no evaluator id matches it: a bound user
  // without an employee can't edit.
  const own = employeeOf(call)?.id
  const onlyOwn = isBound(call, TOOL)
  const canWrite = canAccess(call, TOOL, 'write')
  return ({ published_revision, ...row }: EntryRow): EvaluationEntry => {
    const evaluation = call.rows(evaluations).get(row.evaluation)
    const evaluator_name = staff.get(row.evaluator_id ?? 0) ?? ''
    const result = resultOf(row, evaluation, names.get(row.member_id) ?? '', evaluator_name)
    // `result` is worked out from the current answers, while `published` comes unchanged from the
    // row. An entry that was never published doesn't need publishing again, whatever its revision.
    return {
      ...row,
      member_name: result.name,
      evaluator_name,
      can_edit: canWrite && evaluation.state !== 'cancelled' && (!onlyOwn || row.evaluator_id === own),
      needs_publish: !!row.published && published_revision !== row.revision,
      calculation: result.calculation,
      result,
    }
  }
}
/**
 * Compares as text, so an id taken from a request path as "3" finds the entries of evaluation 3.
 */
export const entriesOf = (call: Call, evaluation: unknown) =>
  call.rows(entries).rows.filter((entry) => String(entry.evaluation) === String(evaluation))

/**
 * Changes the row in place. Raise `revision` for an edit before calling this: the current value is
 * stored as published, and raising it afterwards makes the entry look outdated at once.
 */
export function publish(call: Call, row: EntryRow, visibility: PublishVisibility) {
  row.published = applyPublishVisibility(shownEntry(call)(row).result, visibility)
  row.published_revision = row.revision
  row.published_at = call.world.now.toISOString()
}

export function shownEvaluation(call: Call) {
  const staff = evaluatorNames(call)
  return (row: EvaluationRow): Evaluation => {
    const own = entriesOf(call, row.id)
    const count = (test: (entry: EntryRow) => unknown) => own.filter(test).length
    // A cancelled evaluation reports no published results, even if its entries still hold some.
    // Evaluators are made unique by name, so two with the same name appear once, and ids without a
    // name are left out.
    return {
      ...row,
      counts: {
        total: own.length,
        completed: count(({ state }) => state === 'completed'),
        skipped: count(({ state }) => state === 'skipped'),
        published: row.state === 'cancelled' ? 0 : count(({ published }) => published),
      },
      evaluators: [...new Set(own.map(({ evaluator_id }) => staff.get(evaluator_id ?? 0) ?? ''))].filter(
        Boolean,
      ),
      can_manage: canAccess(call, TOOL, 'write') && !isBound(call, TOOL),
    }
  }
}
