import type { AxiosError } from 'axios'
import { readContractSettings } from '@/api/contracts'
import { request } from '@/api/request'
import { AS_FILE, FILE_TIMEOUT } from '../shared/extensionClient'
import type {
  ContractDeclineRequest,
  ContractRecord,
  ContractRequest,
  ContractRow,
  ContractSignRequest,
  ContractStaffOption,
} from './records'

interface Page<Row> {
  results?: Row[]
  count?: number
  page?: number
}
const PREFIX = '/documents/contracts/'
const contractPath = (id: string, rest = '') => `${PREFIX}contracts/${encodeURIComponent(id)}/${rest}`
const ownPath = (id: string, rest = '') => `${PREFIX}mine/${encodeURIComponent(id)}/${rest}`

/** Removes the request's body from its error: it contains the password, and the error may be logged. */
async function forgetBody<Answer>(answer: Promise<Answer>) {
  try {
    return await answer
  } catch (cause) {
    const { config, response } = (cause ?? {}) as AxiosError
    for (const sent of [config, response?.config]) if (sent) sent.data = undefined
    throw cause
  }
}

/** Calls with a `center` are for the centre's staff; the others belong to the signed-in employee. */
export const contractsApi = {
  settings: readContractSettings,
  staff: (center: string, params: object, signal?: AbortSignal) =>
    request.get<{ results: ContractStaffOption[]; count: number }>(center, `${PREFIX}staff/`, {
      params,
      signal,
    }),
  list: (center: string, params: object, signal?: AbortSignal) =>
    request.get<Page<ContractRow>>(center, `${PREFIX}contracts/`, { params, signal }),
  create: (center: string, form: FormData) =>
    request.post<ContractRecord>(center, `${PREFIX}contracts/`, form, { timeout: FILE_TIMEOUT }),
  detail: (center: string, id: string, signal?: AbortSignal) =>
    request.get<ContractRecord>(center, contractPath(id), { signal }),
  request: (center: string, id: string, body: ContractRequest) =>
    forgetBody(request.post<ContractRecord>(center, contractPath(id, 'request/'), body)),
  cancel: (center: string, id: string, body: { revision: number; reason: string }) =>
    request.post<ContractRecord>(center, contractPath(id, 'cancel/'), body),
  pdf: (center: string, id: string, signal?: AbortSignal) =>
    request.get<Blob>(center, contractPath(id, 'pdf/'), { ...AS_FILE, signal }),

  mine: (params: { page: number; page_size: number }, signal?: AbortSignal) =>
    request.get<Page<ContractRecord>>('', `${PREFIX}mine/`, { params, signal }),
  mineDetail: (id: string, signal?: AbortSignal) => request.get<ContractRecord>('', ownPath(id), { signal }),
  minePdf: (id: string, signal?: AbortSignal) =>
    request.get<Blob>('', ownPath(id, 'pdf/'), { ...AS_FILE, signal }),
  sign: (id: string, body: ContractSignRequest) =>
    forgetBody(request.post<ContractRecord>('', ownPath(id, 'sign/'), body)),
  decline: (id: string, body: ContractDeclineRequest) =>
    request.post<ContractRecord>('', ownPath(id, 'decline/'), body),
}
