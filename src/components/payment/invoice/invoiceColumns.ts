import type { PayssamInvoice } from '@/api/payssam'
import type { TableColumn } from '@/core/tableTypes'
import { writtenTime } from '@/utils/dates'
import { postingText, stateText } from './invoiceTexts'

export const registeredAt = ({ created_at }: PayssamInvoice) => writtenTime(created_at) || '—'

export const INVOICE_COLUMNS: TableColumn<PayssamInvoice>[] = [
  { accessorKey: 'member_name', header: '이름', cellType: 'name' },
  { accessorKey: 'product_name', header: '청구 사유', fullSpan: true },
  { accessorKey: 'amount', header: '금액', cellType: 'amount' },
  { accessorKey: 'state', header: '결제', cellType: 'status', exportValue: stateText },
  { accessorKey: 'posting_status', header: '수납 반영', exportValue: postingText },
  { accessorKey: 'created_at', header: '등록일' },
]
