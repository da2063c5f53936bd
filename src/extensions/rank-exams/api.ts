/*
 * Turns each operation on rank exams into one HTTP request below a common root, with the centre as
 * its first argument. Reads go through the extension client, and so do writes apart from the plain
 * patches and deletes, which use `request` directly. Saves and actions pass along revisions that
 * the caller got from an earlier read. A notice takes two calls: the preview returns a token,
 * which sending then needs. `readEntry` builds on the exam request to pick out a single candidate.
 */
import { request } from '@/api/request'
import type { PagedListPage } from '@/core/tableTypes'
import { ClientError } from '@/utils/clientError'
import type { PreparedImage } from '../shared/extensionImage'
import { createExtensionClient, FILE_TIMEOUT } from '../shared/extensionClient'
import { preparePicture } from '../shared/preparePicture'
import type { RevisionRef } from '../shared/revisions'
import type { UploadCall } from '../shared/usePictureUploads'
import type {
  PublishedRankExam,
  PublishedRankExamRow,
  RankExam,
  RankExamAttendance,
  RankExamDelivery,
  RankExamEntry,
  RankExamEvent,
  RankExamMember,
  RankExamResult,
  RankExamRow,
  RankExamRubric,
  RankExamScores,
  RankExamSettings,
  RankExamSettingsBody,
  RankExamValues,
  RubricForm,
} from './records'

/**
 * Typed as `object` so that filter interfaces without an index signature are accepted too.
 */
type Params = object

interface CandidatePage extends PagedListPage<RankExamMember> {
  attendance_period: { from: string; to: string }
}
/**
 * Every key is required, so an open choice has to be sent as `null` rather than left out.
 */
export interface NewCandidate {
  member_id: number
  track_id: string | null
  target_tag_id: number | null
  evaluator_id: number | null
  rubric_id: number | null
}
/** The parts of a result that families may see. */
export interface ResultVisibility {
  scores: boolean
  result: boolean
  comments: boolean
}
/** Actions that move an exam forward, with the data that each one needs. */
interface RankExamActions {
  entries: { revision: number; entries: NewCandidate[] }
  start: { revision: number; reason: string }
  cancel: { revision: number; reason: string }
  /**
   * `finalize` and `publish` act on chosen candidates, so they carry a revision for each entry
   * instead of one for the exam.
   */
  finalize: {
    entries: RevisionRef[]
    overrides: Record<string, { result: RankExamResult; reason: string }>
  }
  publish: { entries: RevisionRef[]; visibility: ResultVisibility }
  /**
   * The only action without a revision.
   */
  copy: Pick<RankExam, 'title' | 'date' | 'kind' | 'location' | 'notes'> & { member_ids?: number[] }
}

/**
 * Shares its address with `PrepareBody`; the `action` field tells the two apart.
 */
export interface ScoreBody {
  action: 'score' | 'correct'
  submit: boolean
  revision: number
  attendance: RankExamAttendance
  /**
   * Narrower than the progress of an entry: `waiting` and `complete` can't be sent.
   */
  progress: 'scoring' | 'hold'
  scores: RankExamScores
  praise: string
  improvement: string
  reason: string
  /** Left out if the user can't see the note: an empty one would delete it. */
  internal_note?: string
  correction_reason: string
  keep_current_grade: boolean
}
/**
 * For the optional fields, leaving one out differs from `null`: JSON drops an undefined key but
 * sends `null` as a value.
 */
export interface PrepareBody {
  action: 'prepare'
  revision: number
  evaluator_id: number | null
  group: string
  position: number | string
  track_id?: string | null
  target_tag_id?: number | null
  rubric_id?: number | null
  reason?: string
  reset_scores?: boolean
}

export interface NoticeBody {
  entries: RevisionRef[]
  channel: RankExamDelivery['channel']
  purpose: 'notice' | 'result'
  message: string
}
export interface NoticePreview {
  /**
   * Must be handed to `sendNotice`, which takes neither receivers nor message of its own.
   */
  token: string
  receivers: { key: string; name: string; recipient_name: string; recipient: string; message: string }[]
  blocked: { name: string; reason: string }[]
  cost: number
  cost_note: string
  /** Reason why the cost is unknown. Nothing can be sent while it is set. */
  cost_error: string
}
export type NoticeOutcome = Pick<RankExamDelivery, 'id' | 'state' | 'detail'>

export interface ExportBody {
  mode: 'roster' | 'results' | 'certificate'
  format: 'pdf' | 'csv'
  /** Entry ids; all entries if omitted. */
  ids?: number[]
}

/**
 * The client adds this prefix itself. Calls through `request` don't get it and must put it in
 * front of their path.
 */
const ROOT = '/rank-exams/'
/**
 * Here 409 counts as a refusal, but 503 doesn't: after a server error it stays open whether the
 * request took effect.
 */
const client = createExtensionClient(ROOT, {
  endsWithRefusal: (status) => status < 500,
})
/**
 * `examPath(7, 'events/')` gives `exams/7/events/`. The id is encoded, so one taken from a page
 * address can't add path segments; `rest` is inserted as it is and must bring its own final slash.
 */
const examPath = (exam: number | string, rest = '') => `exams/${encodeURIComponent(exam)}/${rest}`
/**
 * `entryPath(7, 12, 'photo/')` gives `exams/7/entries/12/photo/`.
 */
const entryPath = (exam: number | string, entry: number | string, rest = '') =>
  examPath(exam, `entries/${encodeURIComponent(entry)}/${rest}`)

/** Only requests that create records or move an exam forward carry an idempotency key. */
export const rankExamsApi = {
  // The empty object fills the place of the query parameters, so that the signal lands in the
  // options.
  settings: (center: string, signal?: AbortSignal) =>
    client.get<RankExamSettings>(center, 'settings/', {}, { signal }),
  saveSettings: (center: string, body: RankExamSettingsBody) =>
    request.patch<RankExamSettings>(center, `${ROOT}settings/`, body),

  rubrics: (center: string, signal?: AbortSignal) =>
    client.get<RankExamRubric[]>(center, 'rubrics/', {}, { signal }),
  // A rubric with an id is patched at its own address; one without is posted to the list as a new
  // record.
  saveRubric: (center: string, rubric: RubricForm) =>
    rubric.id
      ? client.write<RankExamRubric>(center, `rubrics/${encodeURIComponent(rubric.id)}/`, rubric, 'patch')
      : client.write<RankExamRubric>(center, 'rubrics/', rubric),
  removeRubric: (center: string, id: number) =>
    request.delete(center, `${ROOT}rubrics/${encodeURIComponent(id)}/`),

  members: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<CandidatePage>(center, 'members/', params, { signal }),
  setGrades: (center: string, body: { member_ids: number[]; track_id: string; tag_id: number }) =>
    client.preview(center, 'members/', body),

  exams: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<RankExamRow>>(center, 'exams/', params, { signal }),
  create: (center: string, values: RankExamValues) => client.write<RankExam>(center, 'exams/', values),
  exam: (center: string, exam: number | string, signal?: AbortSignal) =>
    client.get<RankExam>(center, examPath(exam), {}, { signal }),
  // Sends the exam as given, so its `revision` must be the last one known. `createExamChanges`
  // takes care of that and of requests without a response.
  saveExam: (center: string, exam: RankExam) =>
    request.patch<RankExam>(center, ROOT + examPath(exam.id), exam),
  // The type parameter ties the body to the action: `start` demands a reason, `publish` a
  // visibility. The action's name becomes the last path segment, as in `exams/7/start/`.
  action: <Action extends keyof RankExamActions>(
    center: string,
    exam: number,
    action: Action,
    body: RankExamActions[Action],
  ) => client.write<RankExam>(center, examPath(exam, `${action}/`), body),

  saveEntry: (center: string, exam: number, entry: number, body: ScoreBody | PrepareBody) =>
    request.patch<RankExamEntry>(center, ROOT + entryPath(exam, entry), body),
  // Resolves to the whole exam, not to the removed entry.
  removeEntry: (center: string, exam: number, entry: number) =>
    request.delete<RankExam>(center, ROOT + entryPath(exam, entry)),

  events: (center: string, exam: number, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<RankExamEvent>>(center, examPath(exam, 'events/'), params, { signal }),
  deliveries: (center: string, exam: number, signal?: AbortSignal) =>
    client.get<{ results: RankExamDelivery[] }>(center, examPath(exam, 'deliveries/'), {}, { signal }),
  // Uses the same address as `sendNotice`, whose body differs by `action: 'send'`.
  previewNotice: (center: string, exam: number, body: NoticeBody) =>
    client.preview<NoticePreview>(center, examPath(exam, 'deliveries/'), body, { timeout: FILE_TIMEOUT }),
  /** Sending with the same token again doesn't repeat the notice. With `retry`, only failed messages are sent again. */
  sendNotice: (center: string, exam: number, body: { token: string; retry: boolean }) =>
    client.preview<NoticeOutcome[]>(
      center,
      examPath(exam, 'deliveries/'),
      { action: 'send', ...body },
      { timeout: FILE_TIMEOUT },
    ),
  export: (center: string, exam: number, body: ExportBody) =>
    client.blob(center, examPath(exam, 'export/'), body),

  results: (center: string, params: Params, signal?: AbortSignal) =>
    client.get<PagedListPage<PublishedRankExamRow>>(center, 'results/', params, { signal }),
  // Takes the entry as a string and needs no exam id, unlike the requests for staff above.
  result: (center: string, entry: string, params: Params, signal?: AbortSignal) =>
    client.get<PublishedRankExam>(center, `results/${encodeURIComponent(entry)}/`, params, { signal }),

  photo: (center: string, exam: number, entry: number, signal: AbortSignal) =>
    client.get<Blob>(center, entryPath(exam, entry, 'photo/'), {}, { responseType: 'blob', signal }),
  // Prepares the picture, reports it, then uploads it. If preparing fails, the promise rejects
  // before anything is sent.
  async uploadPhoto(
    center: string,
    { exam, entry, revision, file }: { exam: number; entry: number; revision: number; file: File },
    { onPrepared, ...call }: UploadCall & { onPrepared: (image: PreparedImage) => void },
  ) {
    const prepared = await preparePicture(file, 'reference', call)
    // Called before the upload starts, so the caller has the image even if the upload fails later.
    onPrepared(prepared)
    const form = new FormData()
    form.set('file', prepared.file)
    // Form data holds only strings and files, hence the conversion.
    form.set('revision', String(revision))
    return client.upload<RankExamEntry>(center, entryPath(exam, entry, 'photo/'), form, {
      signal: call.signal,
    })
  },
  // The revision travels as a query parameter, since this request has no body.
  deletePhoto: (center: string, exam: number, entry: number, revision: number, signal: AbortSignal) =>
    request.delete<RankExamEntry>(center, ROOT + entryPath(exam, entry, 'photo/'), {
      params: { revision },
      signal,
    }),
}

/** Loads the latest version of one candidate. */
export async function readEntry(center: string, exam: number, id: number): Promise<RankExamEntry> {
  // There is no request for a single entry here, so the whole exam is loaded and searched.
  const { entries } = await rankExamsApi.exam(center, exam)
  const entry = entries.find((one) => one.id === id)
  // Thrown when the exam no longer lists this candidate, so callers never have to handle
  // `undefined`.
  if (!entry) throw new ClientError('담당 대상이 변경되었습니다. 채점 목록에서 다시 확인해 주세요.')
  return entry
}
