import { request } from './request'

/** The fields of the settings page, with the server's names. */
export interface CenterSettingRecord {
  center_name: string
  contact: string
  address: string
  address_detail: string
  member_title: string
  color_skin: string
  attendance_card_format: string
  bank_name: string
  account_holder: string
  account_number: string
  popbill_id: string
  popbill_corp_num: string
  sender_number: string
  gdrive_folder_id: string
  gdrive_folder_name: string
  gcal_calendar_id: string
  attendance_alert_type: string
  payment_alert_type: string
  transport_alert_type: string
  language: string
}

export type CenterSettingAnswer = { [Field in keyof CenterSettingRecord]?: string | null } & {
  center?: { center_name?: string | null } | null
  is_drive_linked?: boolean
  is_popbill_linked?: boolean
}

export const readCenterSetting = (center: string, signal?: AbortSignal) =>
  request.get<CenterSettingAnswer>(center, '/center/setting/', { signal })

/** Writes the given fields and leaves the others alone. */
export const changeCenterSetting = (center: string, fields: Partial<CenterSettingRecord>) =>
  request.patch<CenterSettingAnswer>(center, '/center/setting/', fields)
