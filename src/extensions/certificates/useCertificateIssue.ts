import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { DISCARD } from '@/composables/useFormLeaveGuard'
import { useAsk } from '@/core/overlay/ask'
import { usePdfWindow } from '../shared/usePdfWindow'
import { useToolFile } from '../shared/useToolFile'
import { certificatesApi as api, certificatesErrorText, problemText } from './api'
import { applyTemplateText, contentProblem, findValueFields } from './content'
import { createIssue, newIssueState } from './issue'
import { contentOfTemplate, isContentComplete, issuePayload, nameOfIssue, type IssueStep } from './issueData'
import type {
  CertificateContent,
  CertificateDraft,
  CertificateIssueData,
  CertificateOptions,
  CertificateRecipient,
  CertificateTemplate,
} from './records'

interface IssueContext {
  code: string
  options: CertificateOptions
  templates: CertificateTemplate[]
  launch?: { data: CertificateIssueData }
}
export type CertificateIssueScreen = ReturnType<typeof useCertificateIssue>

const NOT_SAVED = '초안을 저장하지 못했습니다. 저장 상태를 확인한 뒤 다시 발급해 주세요.'
const NOT_VALID = '발급할 수 없는 내용이 있습니다. 내용을 확인해 주세요.'

const REPLACES_WORDS = {
  title: '작성한 문구 바꾸기',
  message: '지금 수정한 제목과 본문을 선택한 예시로 바꿀까요? 디자인과 대상자는 유지됩니다.',
}
const REPLACES_ALL = {
  title: '센터 양식 불러오기',
  message: '지금 수정한 내용과 디자인을 저장된 센터 양식으로 바꿀까요? 대상자는 유지됩니다.',
}
const LOSES_NAMES = {
  ...DISCARD,
  title: '이름을 추가하지 않고 나갈까요?',
  message: '직접 입력한 이름은 초안에 저장되지 않고 사라집니다.',
}

/** Logic of the issue page: `createIssue` with its steps, checks and confirmations. */
export function useCertificateIssue(context: IssueContext, tellIssued: () => unknown) {
  const { code, options } = context
  const state = reactive(newIssueState(options))
  const issue = createIssue(
    {
      client: {
        drafts: () => api.drafts(code),
        draft: (id) => api.draft(code, id),
        saveDraft: (draft) => api.saveDraft(code, draft),
        deleteDraft: (id) => api.deleteDraft(code, id),
        issue: (request) => api.issue(code, request),
        correct: (id, request) => api.correct(code, id, request),
        batch: (id) => api.batch(code, id),
        retry: (id) => api.retry(code, id),
      },
      clock: {
        after(ms, run) {
          const timer = setTimeout(run, ms)
          return () => clearTimeout(timer)
        },
      },
      options,
      issued: tellIssued,
    },
    state,
  )
  onScopeDispose(issue.dispose)

  /** The content as last loaded, as JSON. Any difference is an edit by the user. */
  let untouched = ''
  watch(() => state.data, keepContent, { flush: 'sync' })
  watch(
    () => context.launch,
    (launch, before) => {
      if (launch) issue.load(launch.data)
      else if (!before) issue.begin(context.templates)
    },
    { immediate: true },
  )
  watch([() => state.data, () => JSON.stringify(issuePayload(state.data))], ([data], [before]) => {
    // Other data that was loaded isn't an edit.
    if (data === before) issue.changed()
  })
  watch(
    () => state.isConfirming,
    (isAsked) => isAsked || issue.reconsider(),
  )
  void issue.readDrafts()

  const isChecking = ref(false)
  const isDeleting = ref(false)
  const isPreparingDrafts = ref(false)
  const isDraftsOpen = ref(false)
  const file = useToolFile(() => state.batch?.id)
  const pdfWindow = usePdfWindow()
  const ask = useAsk()

  const isBusy = computed(() => isChecking.value || isDeleting.value || state.isSending)
  const isWorking = computed(() => isBusy.value || file.busy.value)
  const isPending = computed(() => !!state.data.pending_request)
  const problem = computed(() => contentProblem(state.data.content))
  const isComplete = computed(() => isContentComplete(state.data) && !problem.value)
  const isCorrection = computed(() => !!state.data.correction_of_id)
  const fields = computed(() => findValueFields(state.data.content))

  return {
    ...issue,
    code,
    options,
    fields,
    isBusy,
    isWorking,
    isPending,
    problem,
    isComplete,
    isCorrection,
    isChecking,
    isDeleting,
    isLocked: computed(() => isBusy.value || isPending.value),
    canReach,
    go,
    next,
    validate,
    choose,
    chooseRecipients,
    isPreparingDrafts,
    isDraftsOpen,
    openDrafts,
    openDraft,
    removeDraft,
    saveBeforeLeave,
    mayLoseNames,
    file,
    savePdf,
    printPdf,
  }

  function keepContent() {
    untouched = JSON.stringify(state.data.content)
  }

  function canReach(step: IssueStep) {
    if (state.isSending || isPending.value) return false
    const hasAllRecipients = state.data.recipients.length > 0 && !state.typedNames.trim()
    return step === 1 || (isComplete.value && (step === 2 || hasAllRecipients))
  }
  function go(step: IssueStep) {
    state.step = step
    state.error = ''
  }
  function next() {
    go((state.step + 1) as IssueStep)
    issue.keepSoon()
  }

  /** Applies a template; a built-in one replaces only title and body. Asks first if that would overwrite edits. */
  async function choose(template: CertificateTemplate) {
    const { content } = state.data
    const before = JSON.parse(untouched) as CertificateContent
    const isTouched = template.is_builtin
      ? content.title !== before.title || content.body !== before.body
      : JSON.stringify(content) !== untouched
    const question = template.is_builtin ? REPLACES_WORDS : REPLACES_ALL
    const words = { cancelText: '계속 작성', confirmText: '불러오기', dismissOutside: false }
    if (isTouched && !(await ask({ ...question, ...words }))) return
    const { data } = state
    if (template.is_builtin) {
      data.template_id = null
      data.content = applyTemplateText(data.content, template.content)
    } else Object.assign(data, contentOfTemplate(template, options))
    data.content.issuer ||= options.center_name ?? ''
    keepContent()
    issue.keepSoon()
  }

  function chooseRecipients(chosen: CertificateRecipient[]) {
    const { data, ownTexts } = state
    for (const { member_id, values } of data.recipients) if (member_id !== null) ownTexts[member_id] = values
    data.recipients = chosen.map((one) => ({
      ...one,
      values: (one.member_id !== null && ownTexts[one.member_id]) || one.values,
    }))
  }

  async function validate() {
    if (isBusy.value) return
    if (isPending.value) return void (state.isConfirming = true)
    const { data } = state
    state.error = problem.value
    if (problem.value) return
    if (!data.issued_on) return void (state.error = '발급일을 입력해 주세요.')
    if (isCorrection.value && !data.correction_reason?.trim())
      return void (state.error = '정정 이유를 입력해 주세요.')
    isChecking.value = true
    try {
      if (!(await issue.save())) return void (state.error = NOT_SAVED)
      const { valid, errors = [], warnings = [] } = await api.validate(code, issuePayload(data))
      Object.assign(state, { errors, warnings, isAcknowledged: false })
      if (!errors.length && valid !== false) state.isConfirming = true
      else if (!errors.length) state.error = [NOT_VALID, ...warnings.map(problemText)].join('\n')
    } catch (cause) {
      state.error = await certificatesErrorText(cause)
    } finally {
      isChecking.value = false
    }
  }

  async function openDrafts() {
    if (isPreparingDrafts.value) return
    isPreparingDrafts.value = true
    state.error = ''
    await issue.save()
    await issue.readDrafts()
    isPreparingDrafts.value = false
    isDraftsOpen.value = true
  }

  /** Saves the current draft first, and asks if that fails. */
  async function openDraft({ id }: CertificateDraft) {
    const isSaved = await issue.save()
    // The user may have closed the list and gone on typing.
    if (!isDraftsOpen.value) return
    if (!(isSaved ? await mayLoseNames() : state.batch || (await ask(DISCARD)))) return
    if (await issue.open(id)) isDraftsOpen.value = false
  }

  async function removeDraft({ id }: CertificateDraft) {
    isDeleting.value = true
    try {
      await issue.removeDraft(id)
    } finally {
      isDeleting.value = false
    }
  }

  /**
   * Returns whether the page may be left. If saving fails, the user can leave without it, except after a
   * conflict, which offers its own choices.
   */
  async function saveBeforeLeave() {
    // Save again if the user has typed more meanwhile.
    while (await issue.save()) if (state.status !== 'waiting') return true
    return state.status !== 'conflict' && ask(DISCARD)
  }

  /** Asks before names are lost that were typed but not added: no draft contains them. */
  async function mayLoseNames() {
    return !state.typedNames.trim() || ask(LOSES_NAMES)
  }

  async function savePdf() {
    await makePdf('download')
  }
  async function printPdf() {
    pdfWindow.open()
    if (!(await makePdf('print', pdfWindow.show))) pdfWindow.close()
  }
  async function makePdf(action: 'download' | 'print', use?: typeof pdfWindow.show) {
    const ids = state.batch!.issues.filter(({ status }) => status === 'issued').map(({ id }) => id)
    return file.save(() => api.mergedPdf(code, ids, action), `${nameOfIssue(state.data, options)}.pdf`, use)
  }
}
