/*
 * Sends the requests of the exam builder through one client, with the center as the first argument
 * of each call. Lists and records are read with `client.get`, and most changes go through `write`,
 * which refuses them while the shared counter `uploads` is above zero. Previews and the saving of
 * a running attempt use `client.preview` directly, so an upload doesn't hold them up. For a
 * two-step action, the caller first asks for the preview and then sends its token back with the
 * actual request.
 */
import { ref } from 'vue'
import type { PagedListPage } from '@/core/tableTypes'
import { ClientError } from '@/utils/clientError'
import { AS_FILE, createExtensionClient } from '../shared/extensionClient'
import { preparePicture } from '../shared/preparePicture'
import type { RevisionRef } from '../shared/revisions'
import type { UploadCall } from '../shared/usePictureUploads'
import type { ResultNoticePreview } from '../shared/useResultNotice'
import type {
  AttemptRecord,
  AttemptRow,
  AttemptSave,
  ExamGrade,
  ExamHistoryEvent,
  ExamMode,
  ExamPaper,
  ExamParticipant,
  ExamQuestion,
  ExamRecord,
  ExamRow,
  ExamSettings,
  ExamValues,
  MistakeRow,
  MistakeSummary,
  SavedQuestion,
} from './records'

/**
 * `object` also accepts interfaces. They have no index signature and so wouldn't fit
 * `Record<string, unknown>`.
 */
type Params = object

/** The body for saving an exam. */
export type ExamBody = Omit<ExamValues, 'subject_name'> &
  ExamPaper & { subject_name?: string; member_ids: number[]; revision?: number }
/** The body for all actions on an exam or its participants. */
export interface ExamActionBody {
  action: string
  revision: number
  /**
   * `previewAction` returns a token of this name for `close` and `cancel`. It is optional here
   * because the same body serves actions that have no such preview.
   */
  active_token?: string
  reason: string
  copy_members: boolean
  deadline: string | null
  evaluator_id: number | ''
  participants: RevisionRef[]
}
/** Members who are currently answering an exam that is about to be closed or cancelled. */
export interface ExamActivePreview {
  active: { name: string }[]
  revision: number
  active_token: string
}
/**
 * `actOnParticipants` sends this body or an `ExamActionBody` to the same address. The fixed
 * `action` marks the form in which each participant brings a comment and grades of their own.
 */
export interface ExamGradeBody {
  action: 'grade'
  participants: (RevisionRef & { comment: string; grades: Record<string, ExamGrade> })[]
  reason: string
}
/** The body for each `ExamReviewStep`. The server reads only the fields that belong to the step. */
export interface ExamReviewBody {
  exam_revision: number
  participants: RevisionRef[]
  review: boolean
  unpublish: boolean
  kind: 'exam' | 'result'
  question_id: string
  solutions: string[]
  all_correct: boolean
  recheck_manual: boolean
  reason: string
}
/** Steps after grading. `correction`: changes the accepted answers of a question. `transfer`: copies the scores to the grades. */
export type ExamReviewStep = 'publish' | 'notifications' | 'correction' | 'transfer'
interface ReviewRow {
  id: string
  name: string
}
/** Preview of an `ExamReviewStep`. The fields depend on the step. */
export interface ExamReviewPreview extends Partial<Omit<ResultNoticePreview, 'token'>> {
  /**
   * Left out of the partial base and declared here as required, because `review` can't be called
   * without a token.
   */
  token: string
  results?: (ReviewRow & {
    score?: number | null
    maximum?: number
    comment?: string
    review?: boolean
    before?: { score?: number | null } | null
    after?: { score?: number | null; status?: string } | null
    changed?: boolean
  })[]
  changes?: (ReviewRow & { before: number | null; after: number | null; kept_manual?: boolean })[]
  title?: string
  subject?: string
  maximum?: number
}
export interface MistakeDraftBody {
  /** Lesson in the page's address. */
  lesson_context: string
  member: number
  start: string
  end: string
  subject: string
  title: string
  date: string
  mode: ExamMode
  lesson_ids: number[]
  questions: { id: string; version: number; participant_id: string }[]
}

/**
 * The callback returns true for a status below 500, so a 409 counts as a refusal and a 503
 * doesn't.
 */
const client = createExtensionClient('/exam-builder/', {
  endsWithRefusal: (status) => status < 500,
})
/**
 * The id is encoded so that a slash in it can't change the path: `a/b` becomes `a%2Fb`. `rest`
 * needs its own closing slash: `examPath('5', 'history/')` gives `exams/5/history/`, and without
 * `rest` the result is `exams/5/`.
 */
const examPath = (exam: string, rest = '') => `exams/${encodeURIComponent(exam)}/${rest}`
const attemptPath = (participant: string, rest = '') => `attempts/${encodeURIComponent(participant)}/${rest}`

/**
 * A counter rather than a flag, because uploads can overlap: when the first of two ends, it drops
 * from 2 to 1 and saving stays blocked. It belongs to the module, so all pages share it.
 */
const uploads = ref(0)
/** Refuses to save while a picture is uploading, because it would be missing from the saved data. */
const write: typeof client.write = (...call) => {
  // Returns a rejected promise instead of throwing, so callers handle it like a failed request.
  // The counter is read only when the call starts; an upload that begins later doesn't stop a
  // request already sent.
  if (uploads.value)
    return Promise.reject(new ClientError('이미지를 저장하고 있습니다. 업로드가 끝난 뒤 저장해 주세요.'))
  return client.write(...call)
}

export const examBuilderApi = {
  settings: (center: string, signal?: AbortSignal) =>
    client.get<ExamSettings>(center, 'settings/', {}, { signal }),
  members: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<{ id: number; name: string; member_number?: string }>>(
      center,
      'members/',
      params,
      { signal },
    ),

  exams: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<ExamRow>>(center, 'exams/', params, { signal }),
  exam: (center: string, exam: string, signal?: AbortSignal) =>
    client.get<ExamRecord>(center, examPath(exam), {}, { signal }),
  create: (center: string, body: ExamBody) => write<{ id: string }>(center, 'exams/', body),
  update: (center: string, exam: string, body: ExamBody) =>
    write<{ id: string }>(center, examPath(exam), body, 'patch'),
  // Uses the address of `act`, so `preview: true` is what sets the two requests apart. The
  // returned `revision` and `active_token` fit the fields of the same names in `ExamActionBody`.
  previewAction: (center: string, exam: string, action: 'close' | 'cancel') =>
    client.preview<ExamActivePreview>(center, examPath(exam, 'action/'), { action, preview: true }),
  act: (center: string, exam: string, body: ExamActionBody) =>
    write<{ id?: string; deleted?: boolean }>(center, examPath(exam, 'action/'), body),
  events: (center: string, exam: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<ExamHistoryEvent>>(center, examPath(exam, 'history/'), params, { signal }),
  export: (center: string, exam: string, body: { key: boolean } | { participant_id: string }) =>
    client.blob(center, examPath(exam, 'export/'), body),

  participants: (center: string, exam: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<ExamParticipant>>(center, examPath(exam, 'participants/'), params, { signal }),
  addMembers: (center: string, exam: string, body: { revision: number; member_ids: number[] }) =>
    write<unknown>(center, examPath(exam, 'participants/'), body),
  actOnParticipants: (center: string, exam: string, body: ExamActionBody | ExamGradeBody) =>
    write<unknown>(center, examPath(exam, 'participants/'), body, 'patch'),

  previewReview: (center: string, exam: string, step: ExamReviewStep, body: ExamReviewBody) =>
    client.preview<ExamReviewPreview>(center, examPath(exam, `${step}/`), body),
  // Repeats the address and the body of `previewReview` for the same step, and adds the token, the
  // confirmation and the choice whether to send. Keep both paths in step, or the token would reach
  // a different address from the one that issued it.
  review: (
    center: string,
    exam: string,
    step: ExamReviewStep,
    body: ExamReviewBody & { token: string; confirm: true; send: boolean },
  ) => write<unknown>(center, examPath(exam, `${step}/`), body),

  questions: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<SavedQuestion>>(center, 'questions/', params, { signal }),
  // The `id` decides between changing and creating. An empty `id` counts as none, so the question
  // is created.
  saveQuestion: (center: string, question: Partial<SavedQuestion>) =>
    question.id
      ? write<SavedQuestion>(center, `questions/${encodeURIComponent(question.id)}/`, question, 'patch')
      : write<SavedQuestion>(center, 'questions/', question),
  /** Checks whether an answer would be accepted. */
  check: (center: string, body: { content: ExamQuestion; answer: string }) =>
    client.preview<{ score: string | number; maximum: string | number }>(center, 'questions/check/', body),

  asset: (center: string, id: string, signal: AbortSignal) =>
    client.get<Blob>(center, `assets/${encodeURIComponent(id)}/`, {}, { ...AS_FILE, signal }),
  isUploading: () => uploads.value > 0,
  /** Uploads a picture. Nothing else in the exams can be saved meanwhile. */
  async upload(center: string, file: File, call: UploadCall) {
    // Raised before the picture is prepared, so saving is already blocked during that step.
    // `finally` lowers it after a failure or an abort too; otherwise `write` would refuse until
    // the page is reloaded.
    uploads.value++
    try {
      const form = new FormData()
      form.set('file', (await preparePicture(file, 'exam', call)).file)
      // The `await` matters: without it, `finally` would lower the counter as soon as the upload
      // had started, not when it had ended.
      return await client.upload<{ id: string }>(center, 'assets/', form, { signal: call.signal })
    } finally {
      uploads.value--
    }
  },

  attempts: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<AttemptRow>>(center, 'attempts/', params, { signal }),
  /** Loads one participant's exam. Shows no progress bar, because a running exam is loaded and saved in the background. */
  attempt: (center: string, participant: string, signal?: AbortSignal) =>
    client.get<AttemptRecord>(center, attemptPath(participant), {}, { signal, skipProgress: true }),
  // Shares its address with `saveAttempt` and differs by its `action`. Unlike that one, it goes
  // through `write`, so it is refused during an upload.
  start: (center: string, participant: string) =>
    write<AttemptRecord>(center, attemptPath(participant), { action: 'start' }),
  /** The body contains its own `request_id`, which is kept until the server has responded. */
  saveAttempt: (center: string, participant: string, body: AttemptSave) =>
    client.preview<AttemptRecord>(center, attemptPath(participant), body, { skipProgress: true }),
  attemptPdf: (center: string, participant: string) =>
    client.get<Blob>(center, attemptPath(participant, 'pdf/'), {}, AS_FILE),

  // The paths under `review/` concern mistakes. They have nothing to do with `review` above, whose
  // paths start with `exams/`. One response holds both the page of rows and the summary.
  mistakes: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<MistakeRow> & MistakeSummary>(center, 'review/', params, { signal }),
  mistakeMembers: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<{ id: number; name: string }>>(center, 'review/members/', params, { signal }),
  draftFromMistakes: (center: string, body: MistakeDraftBody) =>
    write<{ id: string }>(center, 'review/draft/', body),
}
