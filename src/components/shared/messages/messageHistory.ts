import type { NotificationHistoryEntry } from '@/api/messages'
import type { TableColumn } from '@/core/tableTypes'
import { formatPhoneNumber } from '@/utils/phone'
import { dottedTime, timestampOf } from '@/utils/dates'
import { DIRECTION_LABELS } from '@/utils/rideDirections'

const CHANNELS: Record<string, string> = { sms: '문자', kakao: '알림톡' }
const OCCASIONS: Record<string, string> = {
  manual: '수동',
  attendance: '출석',
  payment: '납부',
  leave: '하원',
  ...DIRECTION_LABELS,
}
const labelOf = (labels: Record<string, string>, value = '') => labels[value.toLowerCase()] ?? (value || '-')

/** Formats a time as "2026.03.05 09:07". An invalid one is shown as the server sent it. */
const shownTime = (value?: string | null) => dottedTime(value) || value?.slice(0, 16).replace('T', ' ') || '-'
const moment = (value?: string | null) => timestampOf(value) || 0

export type HistoryRow = ReturnType<typeof toHistoryRow>
/** Converts a message to a row. Search, sorting and the exported file use the same texts. */
export function toHistoryRow(entry: NotificationHistoryEntry, at: number) {
  const { id, sent_at, created_at, is_success } = entry
  const { member_name, receiver, receiver_name, phone_number, tel, to } = entry
  const number = phone_number || tel || to || '-'
  return {
    key: id ?? (sent_at ? `${sent_at}-${at}` : `history-${at}`),
    send_type: entry.send_type_display || labelOf(CHANNELS, entry.send_type),
    alert_type: entry.alert_type_display || labelOf(OCCASIONS, entry.alert_type),
    recipient: member_name || receiver || receiver_name || number,
    tel: formatPhoneNumber(number) || number,
    is_success: entry.reservation_status_display || (is_success ? '발송 접수' : '실패'),
    marker: markerOf(entry),
    isAccepted: Number(is_success === true),
    sent_at: shownTime(sent_at),
    sentMoment: moment(sent_at),
    message: entry.message || '-',
    result_message: entry.result_message || '-',
    created_at: shownTime(created_at),
    createdMoment: moment(created_at),
  }
}

function markerOf({ reservation_status: status, is_success }: NotificationHistoryEntry) {
  if (status === 'cancelled') return 'bg-accented'
  if (status === 'unknown') return 'bg-warning'
  return is_success ? 'bg-success' : 'bg-error'
}

type Figure = 'isAccepted' | 'sentMoment' | 'createdMoment'
const by = (figure: Figure) => (a: HistoryRow, b: HistoryRow) => a[figure] - b[figure]
export const HISTORY_COLUMNS: TableColumn<HistoryRow>[] = [
  { accessorKey: 'send_type', header: '방식', sortable: true },
  { accessorKey: 'alert_type', header: '분류', sortable: true },
  { accessorKey: 'recipient', header: '수신자', sortable: true },
  { accessorKey: 'tel', header: '전화번호', cellType: 'phone' },
  { accessorKey: 'is_success', header: '결과', sortable: true, sortFunction: by('isAccepted') },
  { accessorKey: 'sent_at', header: '전송 시각', sortable: true, sortFunction: by('sentMoment') },
  { accessorKey: 'message', header: '메시지', fullSpan: true },
  { accessorKey: 'result_message', header: '결과 메시지', fullSpan: true },
  { accessorKey: 'created_at', header: '기록 시각', sortable: true, sortFunction: by('createdMoment') },
]
