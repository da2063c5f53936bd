import { apiClient } from '@/core/apiClient'
import { inCenter } from './center'

export interface PickerConfig {
  api_key?: string
  dev_key?: string
  app_id?: string
}
export interface FolderAnswer {
  gdrive_folder_id?: string | null
  gdrive_folder_name?: string | null
  move_result?: { attempted?: boolean; moved?: boolean; error?: string }
}
export interface SenderNumber {
  number: string
}

/** The address of Google's consent page; it leads back to the settings page. */
export async function driveConsentUrl(center: string) {
  const { data } = await apiClient.post<{ auth_url?: string }>(
    '/center/drive/auth-url/',
    {},
    inCenter(center),
  )
  return data.auth_url?.trim() ?? ''
}

/** Whether the centre has a Google Drive to put files in. */
export async function isDriveConnected(center: string, signal?: AbortSignal) {
  type Status = Partial<Record<'connected' | 'enabled' | 'is_connected', boolean>>
  const { data } = await apiClient.get<Status>('/center/drive/status/', inCenter(center, signal))
  return Boolean(data.connected ?? data.enabled ?? data.is_connected)
}

export const disconnectDrive = (center: string) =>
  apiClient.post('/center/drive/disconnect/', {}, inCenter(center))

export const readPickerConfig = async (center: string) =>
  (await apiClient.get<PickerConfig>('/center/drive/picker-config/', inCenter(center))).data

export const readPickerToken = async (center: string) =>
  (await apiClient.get<{ access_token?: string }>('/center/drive/picker-token/', inCenter(center))).data
    .access_token

/** Moving a centre's files takes as long as it takes: the request waits for its answer. */
export async function changeDriveFolder(center: string, folder_id: string, move_existing: boolean) {
  const options = { ...inCenter(center), ...(move_existing && { timeout: 0 }) }
  const body = { folder_id, move_existing }
  return (await apiClient.post<FolderAnswer>('/center/drive/set-folder/', body, options)).data
}

export async function checkPopbill(
  center: string,
  account: { popbill_id: string; popbill_corp_num: string },
) {
  const { data } = await apiClient.post<{ is_linked?: unknown }>(
    '/notification/check-popbill/',
    account,
    inCenter(center),
  )
  return data.is_linked === true
}

export async function readSenderNumbers(center: string) {
  const { data } = await apiClient.get<{ items?: unknown }>('/notification/sender-numbers/', inCenter(center))
  return Array.isArray(data.items) ? (data.items as SenderNumber[]) : []
}

/** The address of Popbill's own page for sender numbers. */
export async function senderNumberPageUrl(center: string) {
  const { data } = await apiClient.get<{ url?: string }>(
    '/notification/sender-number-mgt-url/',
    inCenter(center),
  )
  return data.url?.trim() ?? ''
}
