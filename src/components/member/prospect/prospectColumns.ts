import type { Prospect } from '@/api/prospects'
import type { TableColumn } from '@/core/tableTypes'

const sortable = { sortable: true } as const

export const prospectColumns: TableColumn<Prospect>[] = [
  { accessorKey: 'name', header: '이름', cellType: 'name', ...sortable },
  { accessorKey: 'gender', header: '성별', ...sortable },
  { accessorKey: 'email', header: '이메일', class: 'max-2xl:max-w-32', ...sortable },
  { accessorKey: 'birth', header: '생년월일', ...sortable },
  { accessorKey: 'tel', header: '전화번호', cellType: 'phone', ...sortable },
  { accessorKey: 'path', header: '유입 경로', ...sortable },
  { accessorKey: 'status', header: '상태', cellType: 'status', ...sortable },
  { accessorKey: 'actions', header: '관리', cellType: 'actions' },
]

const STATUS_COLORS: Record<string, 'primary' | 'info' | 'warning'> = {
  신규: 'primary',
  진행중: 'info',
  보류: 'warning',
}
export const prospectStatusColor = (status: string) => STATUS_COLORS[status] ?? 'neutral'
