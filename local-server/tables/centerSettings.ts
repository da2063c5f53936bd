import type { CenterSettingRecord } from '../../src/api/centerSettings'
import { table } from '../core/store'
import type { World } from '../core/world'

/** A centre's settings without those that are stored with its appearance or name. */
type Kept = Omit<
  CenterSettingRecord,
  'center_name' | 'member_title' | 'color_skin' | 'attendance_card_format'
> & {
  center_code: string
  is_drive_linked: boolean
  is_popbill_linked: boolean
  kakao_attendance_template_code?: string
  kakao_off_template_code?: string
}

/** Settings of a centre that hasn't changed any. */
const untouched = (center_code: string): Kept => ({
  center_code,
  contact: '',
  address: '',
  address_detail: '',
  bank_name: '',
  account_holder: '',
  account_number: '',
  popbill_id: '',
  popbill_corp_num: '',
  sender_number: '',
  gdrive_folder_id: '',
  gdrive_folder_name: '',
  gcal_calendar_id: '',
  attendance_alert_type: 'none',
  payment_alert_type: 'none',
  transport_alert_type: 'none',
  language: 'ko',
  is_drive_linked: false,
  is_popbill_linked: false,
})

export const centerSettings = table<Kept & { id: number }>('center settings', () => [
  {
    ...untouched('A1'),
    id: 1,
    contact: '02-312-4567',
    address: '한빛특별시 가온구 새솔로 12',
    address_detail: '3층',
    bank_name: '한빛은행',
    account_holder: '정우진',
    account_number: '110-234-567890',
    popbill_id: 'hanbit',
    popbill_corp_num: '123-45-67890',
    sender_number: '023124567',
    gdrive_folder_id: 'folder-1',
    gdrive_folder_name: '한빛 태권도 자료',
    attendance_alert_type: 'kakao',
    payment_alert_type: 'sms',
    transport_alert_type: 'push',
    is_drive_linked: true,
    is_popbill_linked: true,
    kakao_attendance_template_code: 'A-101',
  },
  // A centre that is linked to the message service, but has no number to send from.
  {
    ...untouched('SAE501'),
    id: 2,
    popbill_id: 'saesol',
    popbill_corp_num: '234-56-78901',
    is_popbill_linked: true,
  },
])

export function settingsOf(world: World, center: string) {
  const settings = world.rows(centerSettings)
  return settings.rows.find(({ center_code }) => center_code === center) ?? settings.add(untouched(center))
}
