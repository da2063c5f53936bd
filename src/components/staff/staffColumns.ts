import type { Staff } from '@/api/staff'
import type { TableColumn } from '@/core/tableTypes'

const hidden = { defaultVisible: false } as const
const sortable = { sortable: true } as const

export const STAFF_LIST_COLUMNS: TableColumn<Staff>[] = [
  { accessorKey: 'photo_url', header: '사진', cellType: 'photo' },
  { accessorKey: 'staff_id', header: '직원번호', ...sortable },
  { accessorKey: 'name', header: '이름', cellType: 'name', identityPhotoKey: 'photo_url', ...sortable },
  { accessorKey: 'tags_detail', header: '직급/직책', cellType: 'tags' },
  { accessorKey: 'status', header: '상태', cellType: 'status', ...sortable },
  { accessorKey: 'tel', header: '전화번호', cellType: 'phone' },
  { accessorKey: 'email', header: '이메일', ...sortable, ...hidden },
  { accessorKey: 'sub_tel', header: '추가 전화번호', cellType: 'phone', ...sortable, ...hidden },
  { accessorKey: 'gender', header: '성별', ...sortable, ...hidden },
  { accessorKey: 'birth', header: '생년월일', ...sortable, ...hidden },
  { accessorKey: 'address', header: '주소', cellType: 'plain', ...sortable, ...hidden },
  { accessorKey: 'start_day', header: '입사일', ...sortable, ...hidden },
  { accessorKey: 'end_day', header: '퇴사일', ...hidden },
  { accessorKey: 'actions', header: '관리', cellType: 'actions' },
]

const MARKERS: Record<string, string> = {
  재직: 'bg-(--app-mark-success)',
  휴직: 'bg-(--app-mark-warning)',
}
export const staffStatusMarker = (status: string) => MARKERS[status] ?? 'bg-(--app-mark-neutral)'
