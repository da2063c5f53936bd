import { failureKind, statusOf } from '@/core/errors'
import { copyOf } from '@/utils/copyOf'
import { createRequestId } from '@/utils/requestIdentity'
import { answerOf, certificatesErrorText, type DraftValues } from './api'
import { createDraftSaving } from './draftSaving'
import {
  beginWithTemplate,
  completeIssueData,
  freshIssueData,
  initialIssueStep,
  issuePayload,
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
  type CertificateRecipient,
  type CertificateTemplate,
  type CertificateWarning,
  type Id,
} from './records'

const POLL = 3_000
export const NOT_CONFIRMED =
  '처리 결과를 확인하지 못했습니다. 다시 누르면 같은 발급 요청의 결과를 확인합니다.'
const NOT_KEPT = '발급 요청을 안전하게 저장하지 못했습니다. 초안 저장을 다시 시도해 주세요.'
/** Errors after which certainly no certificate was issued: a missing right, a deleted record or a colleague's change. */
const REFUSED = [403, 404, 409]

export interface IssuePorts {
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
export interface IssueState {
  data: CertificateIssueData
  step: IssueStep
  /** Text with names that haven't been added to the recipients yet. */
  typedNames: string
  /** Members' own texts by id, kept in case a member is removed by mistake and selected again. */
  ownTexts: Record<Id, CertificateRecipient['values']>
  /** `idle`: there is nothing to save until the first change. */
  status: 'idle' | 'waiting' | 'saving' | 'saved' | 'failed' | 'conflict'
  draft?: Pick<CertificateDraft, 'id' | 'revision'>
  /** The account's drafts; `undefined` until they are loaded. */
  drafts?: CertificateDraft[]
  /** Certificates are being issued, or their failed PDFs created again. */
  isSending: boolean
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
  typedNames: '',
  ownTexts: {},
  status: 'idle',
  isSending: false,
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
export function createIssue(ports: IssuePorts, state = newIssueState(ports.options)) {
  const { client, clock, options, issued } = ports
  const drafts = createDraftSaving(ports, state)
  const { isOpen, keepSoon, save } = drafts
  /** The `request_id` of a request without a clear response, possibly from another device: its certificates may have been issued. */
  let unansweredId: string | undefined
  let openings = 0
  let batchReads = 0
  let stopPoll = () => {}

  return {
    state,
    load,
    begin: (templates: CertificateTemplate[]) => load(beginWithTemplate(templates, options), 'idle'),
    changed,
    keepSoon,
    beginComposition: drafts.beginComposition,
    endComposition: drafts.endComposition,
    save,
    saveAsNew,
    readDrafts,
    open,
    stopOpening: () => void openings++,
    removeDraft: drafts.removeDraft,
    confirm,
    reconsider,
    retry,
    dispose() {
      openings++
      drafts.dispose()
      stopPoll()
    },
  }

  function load(
    given: Partial<CertificateIssueData>,
    status: IssueState['status'] = given.content?.title ? 'waiting' : 'idle',
    draft?: CertificateDraft,
  ) {
    stopPoll()
    const data = completeIssueData(given, options)
    Object.assign(state, {
      ...newIssueState(options),
      data,
      step: initialIssueStep(data),
      status,
      draft: draft && { id: draft.id, revision: draft.revision },
      batch: undefined,
    })
    unansweredId = data.pending_request?.request_id
    drafts.restart()
  }

  /** Call this after each edit. Saves the draft soon. */
  function changed() {
    if (state.data.pending_request) return
    state.errors = []
    state.warnings = []
    keepSoon()
  }

  async function saveAsNew() {
    drafts.forgetDraft()
    state.status = 'waiting'
    await save()
    await readDrafts()
  }

  async function readDrafts() {
    try {
      state.drafts = await client.drafts()
    } catch (cause) {
      await tell(cause)
    }
  }

  /** Opens a saved draft. Returns whether that succeeded. */
  async function open(id: Id) {
    const mine = ++openings
    state.error = ''
    try {
      const draft = await client.draft(id)
      if (mine !== openings) return false
      load(draft.data, 'saved', draft)
      return true
    } catch (cause) {
      if (mine === openings) await tell(cause)
      return false
    }
  }

  /** Issues the confirmed certificates, or finds out the result of an earlier request. */
  async function confirm() {
    if (state.isSending || state.batch) return
    const { data } = state
    state.isSending = true
    state.error = ''
    data.pending_request ??= {
      ...issuePayload(data),
      request_id: createRequestId(),
      acknowledge_duplicates: state.isAcknowledged,
    }
    if (state.warnings.length) data.pending_request.acknowledge_duplicates = state.isAcknowledged
    // Save the request even if there was nothing to save before.
    if (state.status === 'idle') state.status = 'waiting'
    try {
      if (!(await save())) state.error = NOT_KEPT
      else await issue(data)
    } finally {
      if (isOpen(data)) state.isSending = false
    }
  }

  /** Called when the confirmation dialog is closed. Unlocks the input unless the request may have succeeded. */
  function reconsider() {
    const { pending_request } = state.data
    if (!pending_request || pending_request.request_id === unansweredId || state.isSending || state.batch)
      return
    dropRequest()
    keepSoon()
  }
  function dropRequest() {
    state.data.pending_request = null
    state.warnings = []
  }

  async function issue(data: CertificateIssueData) {
    const request = copyOf(data.pending_request!)
    const { correction_of_id: original, correction_reason: reason } = request
    try {
      const batch = await (original
        ? client.correct(original, { ...request, reason })
        : client.issue(request))
      if (!isOpen(data)) return
      takeBatch(batch)
      state.isConfirming = false
      issued?.()
      void dropDraft()
    } catch (cause) {
      await takeRefusal(cause, data)
    }
  }

  /** Deletes the draft after issuing: opening it again would only return the same certificates. */
  async function dropDraft() {
    const { draft } = state
    if (!draft) return
    state.draft = undefined
    try {
      await client.deleteDraft(draft.id)
      state.drafts = await client.drafts()
    } catch {
      // Ignore a failure: a draft that stays in the list does no harm.
    }
  }

  async function takeRefusal(cause: unknown, data: CertificateIssueData) {
    const status = statusOf(cause)
    const [answer, text] = await Promise.all([answerOf(cause), certificatesErrorText(cause, NOT_CONFIRMED)])
    if (!isOpen(data)) return
    const { warnings, errors } = answer as { warnings?: CertificateWarning[]; errors?: CertificateProblem[] }
    const request = data.pending_request!
    state.error = text
    if (status === 409 && warnings?.length) {
      state.warnings = warnings
      state.isAcknowledged = false
      request.acknowledge_duplicates = false
      // The draft may be opened elsewhere, where nobody has seen these warnings.
      void save()
    } else if (status === 400 || (REFUSED.includes(status) && request.request_id !== unansweredId)) {
      dropRequest()
      state.errors = errors ?? []
      state.isConfirming = false
      await save()
    } else if (failureKind(cause) === 'uncertain') unansweredId = request.request_id
  }

  /** Shows the issued certificates and follows the progress of their PDFs. */
  function takeBatch(batch: CertificateBatch) {
    batchReads++
    state.batch = batch
    if (batch.issues.some(isInTheMaking)) readLater()
    else stopPoll()
  }
  /** Continues in a hidden window, so that the user returns to the current state. */
  function readLater() {
    stopPoll()
    stopPoll = clock.after(POLL, () => void readBatch())
  }

  async function readBatch() {
    const { data } = state
    const mine = ++batchReads
    try {
      const batch = await client.batch(state.batch!.id)
      if (!isOpen(data) || mine !== batchReads) return
      state.isUnread = false
      takeBatch(batch)
    } catch {
      if (!isOpen(data) || mine !== batchReads) return
      state.isUnread = true
      readLater()
    }
  }

  /** Asks the server to create the failed PDFs again. */
  async function retry() {
    const { batch, data } = state
    if (!batch || state.isSending) return
    state.isSending = true
    state.error = ''
    try {
      const answer = await client.retry(batch.id)
      if (!isOpen(data)) return
      takeBatch(answer)
      issued?.()
    } catch (cause) {
      if (!isOpen(data)) return
      await tell(cause)
      // The server may have started to create the PDFs: check their progress.
      if (failureKind(cause) === 'uncertain') void readBatch()
    } finally {
      if (isOpen(data)) state.isSending = false
    }
  }

  async function tell(cause: unknown) {
    const { data } = state
    const text = await certificatesErrorText(cause)
    if (isOpen(data)) state.error = text
  }
}
