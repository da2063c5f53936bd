import { listOf } from '@/utils/listOf'
import { request } from './request'

interface PickerConfig {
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
export const readDriveConsentUrl = async (center: string) =>
  (await request.post<{ auth_url?: string }>(center, '/center/drive/auth-url/', {})).auth_url?.trim() ?? ''

/** Whether the centre has a Google Drive to put files in. */
export async function isDriveConnected(center: string, signal?: AbortSignal) {
  type Status = Partial<Record<'connected' | 'enabled' | 'is_connected', boolean>>
  const status = await request.get<Status>(center, '/center/drive/status/', { signal })
  return Boolean(status.connected ?? status.enabled ?? status.is_connected)
}

export const disconnectDrive = (center: string) => request.post(center, '/center/drive/disconnect/', {})

export const readPickerConfig = (center: string) =>
  request.get<PickerConfig>(center, '/center/drive/picker-config/')

export const readPickerToken = async (center: string) =>
  (await request.get<{ access_token?: string }>(center, '/center/drive/picker-token/')).access_token

/** Moving the existing files may take very long, so the request has no timeout then. */
export const changeDriveFolder = (center: string, folder_id: string, move_existing: boolean) =>
  request.post<FolderAnswer>(
    center,
    '/center/drive/set-folder/',
    { folder_id, move_existing },
    move_existing ? { timeout: 0 } : {},
  )

export const checkPopbill = async (
  center: string,
  account: { popbill_id: string; popbill_corp_num: string },
) =>
  (await request.post<{ is_linked?: unknown }>(center, '/notification/check-popbill/', account)).is_linked ===
  true

export async function listSenderNumbers(center: string) {
  const { items } = await request.get<{ items?: unknown }>(center, '/notification/sender-numbers/')
  return listOf<SenderNumber>(items)
}

/** The address of Popbill's own page for sender numbers. */
export const readSenderNumberPageUrl = async (center: string) =>
  (await request.get<{ url?: string }>(center, '/notification/sender-number-mgt-url/')).url?.trim() ?? ''
