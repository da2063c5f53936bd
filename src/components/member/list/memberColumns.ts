import { isFormer, type Member } from '@/api/members'
import type { MessageTarget, TableColumn } from '@/core/tableTypes'

const hidden = { defaultVisible: false } as const
const sortable = { sortable: true } as const

/** The columns of the member list. Hidden ones can be switched on in the display settings. */
export const memberColumns: TableColumn<Member>[] = [
  { accessorKey: 'photo_url', header: '사진', cellType: 'photo' },
  { accessorKey: 'name', header: '이름', cellType: 'name', identityPhotoKey: 'photo_url', ...sortable },
  { accessorKey: 'member_id', header: '회원번호', ...sortable, ...hidden },
  { accessorKey: 'tel', header: '전화번호', cellType: 'phone', ...sortable },
  // Cuts long titles, unless the table has free space.
  { accessorKey: 'lesson_titles', header: '수업', class: 'max-w-56 2xl:max-w-md print:max-w-none' },
  {
    accessorKey: 'latest_attendance_date',
    header: '최근 출석',
    mobileSecondary: true,
    ...sortable,
    ...hidden,
  },
  { accessorKey: 'status', header: '상태', cellType: 'status', ...sortable },
  { accessorKey: 'tags_detail', header: '태그', cellType: 'tags' },
  { accessorKey: 'sub_tel', header: '추가 전화번호', cellType: 'phone', ...sortable, ...hidden },
  { accessorKey: 'email', header: '이메일', ...sortable, ...hidden },
  { accessorKey: 'gender', header: '성별', ...sortable, ...hidden },
  { accessorKey: 'birth', header: '생년월일', ...sortable, ...hidden },
  { accessorKey: 'address', header: '주소', cellType: 'address', ...hidden },
  { accessorKey: 'school', header: '학교/직장', ...sortable, ...hidden },
  { accessorKey: 'start_day', header: '가입일', ...sortable, ...hidden },
  { accessorKey: 'end_day', header: '이용종료일', ...sortable, ...hidden },
  { accessorKey: 'end_reason', header: '이용종료 사유', ...hidden },
  { accessorKey: 'attendance_alert_label', header: '출석알림', ...hidden },
  { accessorKey: 'payment_alert_label', header: '납부알림', ...hidden },
  { accessorKey: 'actions', header: '관리', cellType: 'actions' },
]

/** Returns a member as the recipient of a message. */
export const memberRecipient = (member: Member): MessageTarget => ({
  memberId: member.id,
  name: member.name,
  hasLeft: isFormer(member),
})

const MARKERS: Record<string, string> = {
  이용중: 'bg-(--app-mark-success)',
  일시중지: 'bg-(--app-mark-warning)',
}
export const memberStatusMarker = (status: string) => MARKERS[status] ?? 'bg-(--app-mark-neutral)'

const STATUS_COLORS: Record<string, 'success' | 'warning'> = { 이용중: 'success', 일시중지: 'warning' }
export const memberStatusColor = (status: string) => STATUS_COLORS[status] ?? 'neutral'
