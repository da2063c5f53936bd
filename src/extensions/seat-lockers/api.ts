import { request } from '@/api/request'
import type { PersonSearchPage } from '@/utils/personSearch'
import type {
  SpaceAction,
  SpaceKind,
  SpaceOperation,
  SpaceSettingsRecord,
  SpaceUnit,
  SpaceUnitPage,
} from './records'

const PREFIX = '/seat-lockers/'
const unitPath = (id: number | string) => `${PREFIX}units/${encodeURIComponent(id)}/`

export interface SpaceBatch {
  kind: SpaceKind
  location: string
  start: number
  count: number
  padding: number
  prefix: string
  note: string
}
export interface SpaceActionBody {
  action: SpaceAction
  revision: number
  note: string
  [field: string]: unknown
}

/** The dialogs add a `request_id` to the body when they save, by which the server recognises a repeated request. */
export const seatLockersApi = {
  settings: (code: string, signal?: AbortSignal) =>
    request.get<SpaceSettingsRecord>(code, `${PREFIX}settings/`, { signal }),
  saveSettings: (code: string, body: Pick<SpaceSettingsRecord, 'revision' | 'mode' | 'seat_label'>) =>
    request.patch<SpaceSettingsRecord>(code, `${PREFIX}settings/`, body),
  units: (code: string, params: object, signal?: AbortSignal) =>
    request.get<SpaceUnitPage>(code, `${PREFIX}units/`, { params, signal }),
  operations: (code: string, params: object, signal?: AbortSignal) =>
    request.get<{ results: SpaceOperation[]; count: number }>(code, `${PREFIX}operations/`, {
      params,
      signal,
    }),
  members: (code: string, params: object, signal?: AbortSignal) =>
    request.get<PersonSearchPage>(code, `${PREFIX}members/`, { params, signal }),
  unit: (code: string, id: number | string, signal?: AbortSignal) =>
    request.get<SpaceUnit>(code, unitPath(id), { signal }),
  create: (code: string, body: SpaceBatch) => request.post<{ count: number }>(code, `${PREFIX}units/`, body),
  action: (code: string, id: number | string, body: SpaceActionBody) =>
    request.post<SpaceUnit>(code, `${unitPath(id)}actions/`, body),
}
