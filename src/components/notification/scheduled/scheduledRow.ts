import type { ScheduledSms } from '@/api/messages'
import type { TableColumn } from '@/core/tableTypes'
import { timestampOf, writtenTime } from '@/utils/dates'
import { formatPhoneNumber } from '@/utils/phone'

const EDITABLE = ['pending', 'failed']
const MARKERS: Record<string, string> = { failed: 'bg-error', unknown: 'bg-warning', sending: 'bg-info' }

/** A scheduled message as the list shows it. */
export interface ScheduledRow extends ScheduledSms {
  name: string
  shownTel: string
  shownTime: string
  moment: number
  status: string
  marker: string
  /** Whether the message can still be edited, sent at once or cancelled. */
  isEditable: boolean
  /** Whether it is unknown if the message was sent. The result can be requested then. */
  isOpen: boolean
}

export function toScheduledRow(sms: ScheduledSms): ScheduledRow {
  const { reservation_status: status, reserved_at } = sms
  const time = timestampOf(reserved_at)
  const isDue = status === 'pending' && time <= Date.now()
  const shownTel = formatPhoneNumber(sms.phone_number)
  return {
    ...sms,
    name: sms.receiver_name || shownTel,
    shownTel,
    shownTime: writtenTime(reserved_at).slice('2026. '.length) || '-',
    moment: time || 0,
    status: isDue ? '발송 대기' : sms.reservation_status_display,
    marker: MARKERS[status] ?? 'bg-accented',
    isEditable: EDITABLE.includes(status),
    isOpen: status === 'unknown',
  }
}

export const SCHEDULED_COLUMNS: TableColumn<ScheduledRow>[] = [
  { accessorKey: 'name', header: '수신자', cellType: 'name', sortable: true },
  {
    accessorKey: 'phone_number',
    header: '전화번호',
    sortable: true,
    cellType: 'phone',
    exportValue: ({ shownTel }) => shownTel,
  },
  { accessorKey: 'message', header: '메시지', fullSpan: true },
  {
    accessorKey: 'reserved_at',
    header: '예약 시각',
    sortable: true,
    // Sort by moment, because the times in the records may have different time zones.
    sortFunction: (a, b) => a.moment - b.moment,
  },
  { accessorKey: 'reservation_status', header: '상태', exportValue: ({ status }) => status },
  { accessorKey: 'actions', header: '관리', cellType: 'actions' },
]
