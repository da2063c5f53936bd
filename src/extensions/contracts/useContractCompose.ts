import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useCreateOnce } from '@/composables/useCreateOnce'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { readChosenFile } from '@/utils/chosenFile'
import { listOf } from '@/utils/listOf'
import { sha256 } from '@/utils/sha256'
import { contractsApi as api } from './api'
import { CONTRACT_FAILURE, contractRecipients, createRetryKeyKeeper, validateContractPdf } from './helpers'
import type { ContractRow, ContractStaffOption } from './records'

const UNCERTAIN = '저장 결과를 확인하지 못했습니다. 입력한 내용은 그대로이니 다시 저장해 주세요.'

export interface ContractComposeContext {
  code: string
  centerName: string
  /** Id of the employee preselected by the link that opened the form. */
  staffId: string
}
interface Sent {
  title: string
  staff_id: ContractStaffOption['id']
  recipient_user_id: string
  company_name: string
  employer_name: string
  file_hash: string
  file_name: string
}

/** Logic of the form for a new contract: employee, signing account and PDF. */
export function useContractCompose(given: ContractComposeContext, created: (id: string) => void) {
  const staff = shallowRef<ContractStaffOption>()
  const form = reactive({ account: '', title: '', company: given.centerName, employer: '' })
  const file = shallowRef<File | null>(null)
  const fileError = ref('')
  /** Values that the form filled in itself. Any difference is an edit by the user. */
  const begun = reactive({ staff: '' as ContractStaffOption['id'], title: '' })
  let keys = createRetryKeyKeeper()

  const lookup = useLoad({
    key: () => given.staffId && [given.code, given.staffId],
    read: async ([code, id], signal) =>
      listOf<ContractStaffOption>(await api.staff(String(code), { id }, signal)),
    failure: CONTRACT_FAILURE,
    showsServerReason: true,
  })
  /**
   * The employee's earlier contracts, loaded before saving so that `creation` doesn't mistake one of them for
   * the new contract.
   */
  const earlier = useLoad({
    key: () => staff.value && String(staff.value.id),
    read: listContracts,
    failure: '',
  })
  const waiting = computed(() => earlier.data.value?.filter(({ status }) => status === 'waiting') ?? [])
  const { busy, error, run, reset } = useWrite(CONTRACT_FAILURE, { uncertain: UNCERTAIN })
  const creation = useCreateOnce<Sent, ContractRow>({
    // The server's list contains only titles, so the other fields are taken from the request.
    find: ({ staff_id }) => listContracts(staff_id),
    valuesOf: ({ title }, attempt) => ({ ...attempt, title }),
    show: ({ id }) => created(id),
    repeat: save,
    isIdempotent: true,
  })

  const accounts = computed(() =>
    contractRecipients(staff.value).map(({ id, name, username }) => ({
      value: String(id),
      label: `${name || staff.value?.name} · ${username}`,
    })),
  )
  /** Whether changing the employee would discard input. */
  const isBegun = computed(
    () =>
      !!file.value || !!form.account || (staff.value?.id ?? '') !== begun.staff || form.title !== begun.title,
  )
  const isDirty = computed(() => isBegun.value || form.company !== given.centerName || !!form.employer)
  const isReady = computed(
    () => !busy.value && !!staff.value && !!form.account && !!file.value && !fileError.value,
  )

  watch([() => given.code, () => given.staffId], clear)
  watch(lookup.data, (found) => {
    const [only, another] = found ?? []
    if (!only || another) return
    const isTitled = !!form.title.trim()
    choose(only)
    Object.assign(begun, { staff: only.id, title: isTitled ? '' : form.title })
  })

  return {
    staff,
    accounts,
    waiting,
    form,
    file,
    fileError,
    lookup,
    busy,
    error,
    isBegun,
    isDirty,
    isReady,
    choose,
    chooseFile,
    save,
  }

  async function listContracts(staff_id: ContractStaffOption['id'], signal?: AbortSignal) {
    return listOf<ContractRow>(await api.list(given.code, { staff_id, page_size: 100 }, signal))
  }

  /** Sets the employee. Clears the form if another one was chosen before. */
  function choose(chosen: ContractStaffOption | undefined) {
    if (staff.value) clear()
    reset()
    staff.value = chosen
    if (chosen && !form.title.trim()) form.title = `${chosen.name} 근로계약`
  }

  /** Clears everything about the previous employee. The centre's name and the employer's signer stay. */
  function clear() {
    staff.value = undefined
    Object.assign(form, { account: '', title: '' })
    Object.assign(begun, { staff: '', title: '' })
    file.value = null
    fileError.value = ''
    keys = createRetryKeyKeeper()
    creation.forget()
    reset()
  }

  function chooseFile(chosen: File | null) {
    file.value = chosen
    fileError.value = chosen ? validateContractPdf(chosen) : ''
    reset()
  }

  async function save() {
    if (busy.value) return
    reset()
    fileError.value = validateContractPdf(file.value)
    if (fileError.value) return
    const [title, company_name, employer_name] = [form.title, form.company, form.employer].map((text) =>
      text.trim(),
    ) as [string, string, string]
    if (!staff.value || !accounts.value.some(({ value }) => value === form.account))
      error.value = '직원과 서명할 계정을 선택해 주세요.'
    else if (!title || !company_name || !employer_name)
      error.value = '계약 제목과 사업주 측 정보를 입력해 주세요.'
    if (error.value) return
    const fields = {
      title,
      staff_id: staff.value!.id,
      recipient_user_id: form.account,
      company_name,
      employer_name,
    }
    await run(
      () => send(fields, file.value!),
      ({ id }) => created(id),
    )
  }

  /**
   * Creates the contract. A repeated request is recognised by the file's name and content, so choosing the same
   * file again doesn't create a second contract.
   */
  async function send(fields: Omit<Sent, 'file_hash' | 'file_name'>, pdf: File) {
    const file_hash = await sha256(new Uint8Array(await readChosenFile(pdf)))
    const sent = { ...fields, file_hash, file_name: pdf.name }
    return creation.create(sent, () => {
      const body = new FormData()
      for (const [name, value] of Object.entries({ ...fields, request_id: keys.forContent(sent) }))
        body.append(name, String(value))
      body.append('file', pdf, pdf.name)
      return api.create(given.code, body)
    })
  }
}
