import { failureKind, isConflict, isGone, statusOf } from '@/core/errors'
import { copyOf } from '@/utils/copyOf'
import { isSavedAs } from '@/utils/isSavedAs'
import { createRequestId } from '@/utils/requestIdentity'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { answerOf, certificatesErrorText, type DraftValues } from './api'
import {
  beginWithTemplate,
  completeIssueData,
  freshIssueData,
  initialIssueStep,
  issuePayload,
  nameOfIssue,
  type IssueStep,
} from './issueData'
import {
  isInTheMaking,
  type CertificateBatch,
  type CertificateDraft,
  type CertificateIssueData,
  type CertificateIssueRequest,
  type CertificateOptions,
  type CertificateProblem,
  type CertificateTemplate,
  type CertificateWarning,
  type Id,
} from './records'

const PAUSE = 900
const POLL = 3_000
export const NOT_CONFIRMED =
  '처리 결과를 확인하지 못했습니다. 다시 누르면 같은 발급 요청의 결과를 확인합니다.'
const NOT_KEPT = '발급 요청을 안전하게 저장하지 못했습니다. 초안 저장을 다시 시도해 주세요.'
/**
 * Error statuses after which certainly no certificate was issued: a missing right, a deleted record or a colleague's change.
 */
const REFUSED = [403, 404, 409]

interface IssuePorts {
  client: {
    drafts: () => Promise<CertificateDraft[]>
    draft: (id: Id) => Promise<CertificateDraft>
    saveDraft: (draft: DraftValues) => Promise<CertificateDraft>
    deleteDraft: (id: Id) => Promise<unknown>
    issue: (request: CertificateIssueRequest) => Promise<CertificateBatch>
    correct: (id: Id, request: CertificateIssueRequest & { reason?: string }) => Promise<CertificateBatch>
    batch: (id: Id) => Promise<CertificateBatch>
    retry: (id: Id) => Promise<CertificateBatch>
  }
  /** Runs a function later and returns a function that cancels it. */
  clock: { after: (ms: number, run: () => void) => () => void }
  options: Pick<CertificateOptions, 'center_name' | 'today'>
  /** Called after certificates were issued or their PDFs are being created again. */
  issued?: () => unknown
}
export type SaveStatus = 'idle' | 'waiting' | 'saving' | 'saved' | 'failed' | 'conflict'
interface IssueState {
  data: CertificateIssueData
  step: IssueStep
  /** Whether the draft is saved automatically. Set by the first change. */
  isKept: boolean
  status: SaveStatus
  draft?: Pick<CertificateDraft, 'id' | 'revision'>
  /** The account's drafts; `undefined` until they are loaded. */
  drafts?: CertificateDraft[]
  isSending: boolean
  isRetrying: boolean
  /** Whether the confirmation dialog is open. */
  isConfirming: boolean
  errors: CertificateProblem[]
  warnings: CertificateWarning[]
  isAcknowledged: boolean
  error: string
  /** The issued certificates. */
  batch?: CertificateBatch
  /** The progress of the PDFs couldn't be loaded. It is loaded again automatically. */
  isUnread: boolean
}
export const newIssueState = (options: IssuePorts['options']): IssueState => ({
  data: freshIssueData(options),
  step: 1,
  isKept: false,
  status: 'idle',
  isSending: false,
  isRetrying: false,
  isConfirming: false,
  errors: [],
  warnings: [],
  isAcknowledged: false,
  error: '',
  isUnread: false,
})

/**
 * Logic of issuing certificates, from the first text to the finished PDFs. The input is saved as a draft on
 * the server. Before the request to issue is sent, it is stored in that draft with its `request_id`, so that
 * repeating it, even from another device, returns the issued certificates instead of issuing them again.
 */
export function createIssue({ client, clock, options, issued }: IssuePorts, state = newIssueState(options)) {
  /** Increased when pending responses must be ignored, such as after opening another draft. */
  let generation = 0
  let isDisposed = false
  /** The data as last checked for changes, and as the server certainly holds it. */
  let seen = payloadText()
  let saved = ''
  let saving: Promise<boolean> | undefined
  let saves = createSaves()
  let isComposing = false
  /** `pending_request` was sent without a clear response, possibly from another device: the certificates may have been issued. */
  let isPerhapsIssued = false
  let openings = 0
  let batchReads = 0
  let stopPause = () => {}
  let stopPoll = () => {}

  return {
    state,
    load,
    begin: (templates: CertificateTemplate[]) =>
      load(beginWithTemplate(templates, options), { isFresh: true }),
    changed,
    keepSoon,
    beginComposition() {
      isComposing = true
      stopPause()
    },
    endComposition() {
      isComposing = false
      if (state.status === 'waiting') keepSoon()
    },
    save,
    saveAsNew,
    readDrafts,
    open,
    stopOpening: () => void openings++,
    removeDraft,
    confirm,
    reconsider,
    retry,
    dispose() {
      isDisposed = true
      generation++
      stopPause()
      stopPoll()
    },
  }

  function stillCurrent() {
    const mine = generation
    return () => !isDisposed && mine === generation
  }
  function payloadText() {
    return JSON.stringify(issuePayload(state.data))
  }

  function load(
    data: Partial<CertificateIssueData>,
    { draft, isFresh = false }: { draft?: CertificateDraft; isFresh?: boolean } = {},
  ) {
    generation++
    stopPause()
    stopPoll()
    const complete = completeIssueData(data, options)
    Object.assign(state, {
      ...newIssueState(options),
      drafts: state.drafts,
      data: complete,
      draft: draft && { id: draft.id, revision: draft.revision },
      isKept: !isFresh && (!!draft || !!complete.content.title),
      status: draft ? 'saved' : 'idle',
      step: initialIssueStep(complete),
      batch: undefined,
    })
    seen = payloadText()
    saved = draft ? JSON.stringify(state.data) : ''
    saving = undefined
    saves = createSaves()
    isPerhapsIssued = !!complete.pending_request
    if (!draft) keepSoon()
  }

  /** Called when the data may have been edited. Schedules saving the draft if it was. */
  function changed() {
    const now = payloadText()
    if (now === seen) return
    seen = now
    if (state.data.pending_request || state.batch) return
    state.isKept = true
    state.errors = []
    state.warnings = []
    keepSoon()
  }

  function keepSoon() {
    if (!state.isKept || state.batch || state.data.pending_request || state.status === 'conflict') return
    stopPause()
    state.status = 'waiting'
    if (!isComposing) stopPause = clock.after(PAUSE, () => void save())
  }

  /** Saves the draft and returns whether the server has the latest data. */
  async function save(): Promise<boolean> {
    stopPause()
    if (!state.isKept) return true
    while (saving) await saving
    if (isDisposed || state.batch || state.status === 'conflict') return false
    if (JSON.stringify(state.data) === saved) {
      state.status = 'saved'
      return true
    }
    const mine = (saving = send())
    const isSaved = await mine
    if (saving === mine) saving = undefined
    if (state.status === 'waiting') keepSoon()
    return isSaved
  }

  async function send(): Promise<boolean> {
    const isCurrent = stillCurrent()
    let text = ''
    state.status = 'saving'
    // A save without a response may have replaced it.
    saved = ''
    try {
      const isFirst = !state.draft
      const draft = await saves.save(() => {
        text = JSON.stringify(state.data)
        return draftValues()
      })
      if (!isCurrent()) return false
      take(draft)
      if (isFirst) state.drafts = [...(state.drafts ?? []), draft]
      saved = text
      state.status = JSON.stringify(state.data) === text ? 'saved' : 'waiting'
      return true
    } catch (cause) {
      if (!isCurrent()) return false
      if (isGone(cause) && state.draft) {
        // The draft was issued or deleted elsewhere: save the current data as a new one.
        forgetDraft()
        return send()
      }
      state.status = isConflict(cause) ? 'conflict' : 'failed'
      return false
    }
  }

  function draftValues(): DraftValues {
    return {
      ...state.draft,
      name: nameOfIssue(state.data, options) || '상장 초안',
      data: copyOf(state.data),
    }
  }
  function take({ id, revision }: CertificateDraft) {
    state.draft = { id, revision }
  }
  function forgetDraft() {
    state.draft = undefined
    saved = ''
    saves = createSaves()
  }

  /**
   * The server doesn't recognise a repeated request to save a draft. After a request without a response, the stored drafts are
   * loaded and compared.
   */
  function createSaves() {
    const isCurrent = stillCurrent()
    let before: Id[] | undefined
    return createSavesInOrder<DraftValues, CertificateDraft>({
      send(draft) {
        before ??= state.drafts?.map(({ id }) => id)
        return client.saveDraft(draft)
      },
      follow: (draft) => void (isCurrent() && take(draft)),
      async read({ id, name, data }) {
        if (id !== undefined) return client.draft(id)
        // Ignore older drafts with the same text: they may be meant for another day.
        const drafts = before ? await client.drafts() : []
        return drafts.find(
          (draft) => !before?.includes(draft.id) && isSavedAs(draft, { name, data }, { inOrder: true }),
        )
      },
    })
  }

  async function saveAsNew() {
    forgetDraft()
    state.status = 'waiting'
    await save()
    await readDrafts()
  }

  async function readDrafts() {
    try {
      const drafts = await client.drafts()
      if (!isDisposed) state.drafts = drafts
    } catch (cause) {
      await tell(cause)
    }
  }

  /** Opens a saved draft. Returns whether that succeeded. */
  async function open(id: Id) {
    const mine = ++openings
    const isWanted = () => !isDisposed && mine === openings
    state.error = ''
    try {
      const draft = await client.draft(id)
      if (!isWanted()) return false
      load(draft.data, { draft })
      return true
    } catch (cause) {
      if (isWanted()) await tell(cause)
      return false
    }
  }

  async function removeDraft(id: Id) {
    while (saving) await saving
    // Cancel the pending save, which would create the draft again.
    if (state.draft?.id === id) stopPause()
    try {
      await client.deleteDraft(id)
    } catch (cause) {
      if (state.status === 'waiting') keepSoon()
      throw cause
    }
    if (isDisposed) return
    state.drafts = state.drafts?.filter((draft) => draft.id !== id)
    if (state.draft?.id !== id) return
    forgetDraft()
    state.status = 'idle'
    state.isKept = false
  }

  /** Issues the confirmed certificates, or finds out the result of an earlier request. */
  async function confirm() {
    if (state.isSending || state.batch) return
    const isCurrent = stillCurrent()
    state.isSending = true
    state.error = ''
    stopPause()
    const { data } = state
    data.pending_request ??= {
      ...issuePayload(data),
      request_id: createRequestId(),
      acknowledge_duplicates: state.isAcknowledged,
    }
    if (state.warnings.length) data.pending_request.acknowledge_duplicates = state.isAcknowledged
    state.isKept = true
    try {
      if (!(await save())) state.error = NOT_KEPT
      else await issue(copyOf(data.pending_request), isCurrent)
    } finally {
      if (isCurrent()) state.isSending = false
    }
  }

  /**
   * Called when the confirmation dialog is closed. Unlocks the input unless the request may have succeeded.
   */
  function reconsider() {
    if (!state.data.pending_request || isPerhapsIssued || state.isSending || state.batch) return
    dropRequest()
    keepSoon()
  }
  function dropRequest() {
    state.data.pending_request = null
    state.warnings = []
    isPerhapsIssued = false
  }

  async function issue(request: CertificateIssueRequest, isCurrent: () => boolean) {
    const { correction_of_id: original, correction_reason: reason } = request
    try {
      const batch = await (original
        ? client.correct(original, { ...request, reason })
        : client.issue(request))
      if (!isCurrent()) return
      takeBatch(batch)
      state.isConfirming = false
      issued?.()
      void dropDraft()
    } catch (cause) {
      if (isCurrent()) await takeRefusal(cause, isCurrent)
    }
  }

  /** Deletes the draft after issuing: opening it again would only return the same certificates. */
  async function dropDraft() {
    const { draft } = state
    if (!draft) return
    state.draft = undefined
    try {
      await client.deleteDraft(draft.id)
      const drafts = await client.drafts()
      if (!isDisposed) state.drafts = drafts
    } catch {
      // Ignore a failure: a draft that stays in the list does no harm.
    }
  }

  async function takeRefusal(cause: unknown, isCurrent: () => boolean) {
    const status = statusOf(cause)
    const [answer, text] = await Promise.all([answerOf(cause), certificatesErrorText(cause, NOT_CONFIRMED)])
    if (!isCurrent()) return
    const { warnings, errors } = answer as { warnings?: CertificateWarning[]; errors?: CertificateProblem[] }
    state.error = text
    if (status === 409 && warnings?.length) {
      state.warnings = warnings
      state.isAcknowledged = false
      state.data.pending_request!.acknowledge_duplicates = false
    } else if (status === 400 || (REFUSED.includes(status) && !isPerhapsIssued)) {
      dropRequest()
      state.errors = errors ?? []
      state.isConfirming = false
      await save()
    } else if (failureKind(cause) === 'uncertain') isPerhapsIssued = true
  }

  function takeBatch(batch: CertificateBatch) {
    batchReads++
    state.batch = batch
    pollLater()
  }

  /** Schedules the next check of the PDFs' progress, even in a hidden window, so that the user returns to the current state. */
  function pollLater() {
    stopPoll()
    if (!isDisposed && state.batch?.issues.some(isInTheMaking)) readLater()
  }
  function readLater() {
    stopPoll()
    stopPoll = clock.after(POLL, () => void readBatch())
  }

  async function readBatch() {
    const isCurrent = stillCurrent()
    const mine = ++batchReads
    try {
      const batch = await client.batch(state.batch!.id)
      if (!isCurrent() || mine !== batchReads) return
      state.isUnread = false
      takeBatch(batch)
    } catch {
      if (!isCurrent() || mine !== batchReads) return
      state.isUnread = true
      readLater()
    }
  }

  /** Asks the server to create the failed PDFs again. */
  async function retry() {
    const { batch } = state
    if (!batch || state.isSending || state.isRetrying) return
    const isCurrent = stillCurrent()
    state.isRetrying = true
    state.error = ''
    try {
      const answer = await client.retry(batch.id)
      if (!isCurrent()) return
      takeBatch(answer)
      issued?.()
    } catch (cause) {
      if (!isCurrent()) return
      await tell(cause)
      // The server may have started to create the PDFs: check their progress.
      if (failureKind(cause) === 'uncertain') void readBatch()
    } finally {
      if (isCurrent()) state.isRetrying = false
    }
  }

  async function tell(cause: unknown) {
    const isCurrent = stillCurrent()
    const text = await certificatesErrorText(cause)
    if (isCurrent()) state.error = text
  }
}
