/*
 * Turns a lesson's roster rows from the server into complete members and defines the table columns
 * for them. `rosterRow` fills gaps in a row, so that columns reading `name`, `photo_url`,
 * `tags_detail` or `address` by `accessorKey` find a value. Five columns are visible by default;
 * the rest spread `hidden`.
 */
import { alertLabel, memberTags, type Member } from '@/api/members'
import type { TableColumn } from '@/core/tableTypes'

/** One member of a lesson, as the server may send it. */
export type RosterAnswer = Member & { member_name?: string }

/**
 * The defaults must come after `...row`, or the raw values would overwrite them. `||` also
 * replaces empty strings: a row with `name: ''` and `member_name: 'Mina'` is named 'Mina', and one
 * with neither gets '-'.
 */
export const rosterRow = (row: RosterAnswer): Member => ({
  ...row,
  name: row.name || row.member_name || '-',
  photo_url: row.photo_url || '',
  tags_detail: memberTags(row),
  address: row.address || '',
  address_detail: row.address_detail || '',
})

const hidden = { defaultVisible: false } as const
const sortable = { sortable: true } as const

export const rosterColumns: TableColumn<Member>[] = [
  { accessorKey: 'photo_url', header: '사진', cellType: 'photo' },
  { accessorKey: 'name', header: '이름', cellType: 'name', identityPhotoKey: 'photo_url', ...sortable },
  { accessorKey: 'member_id', header: '회원번호', ...sortable, ...hidden },
  { accessorKey: 'tel', header: '전화번호', cellType: 'phone', ...sortable },
  { accessorKey: 'tel_relation', header: '관계', ...sortable, ...hidden },
  { accessorKey: 'sub_tel', header: '추가 전화번호', cellType: 'phone', ...sortable, ...hidden },
  { accessorKey: 'sub_tel_relation', header: '추가 전화번호 관계', ...sortable, ...hidden },
  { accessorKey: 'email', header: '이메일', ...sortable, ...hidden },
  { accessorKey: 'gender', header: '성별', ...sortable, ...hidden },
  { accessorKey: 'birth', header: '생년월일', ...sortable, ...hidden },
  { accessorKey: 'address', header: '주소', cellType: 'address', ...hidden },
  { accessorKey: 'school', header: '학교/직장', ...sortable, ...hidden },
  { accessorKey: 'start_day', header: '가입일', ...sortable, ...hidden },
  { accessorKey: 'end_day', header: '이용종료일', ...sortable, ...hidden },
  { accessorKey: 'end_reason', header: '이용종료 사유', ...hidden },
  { accessorKey: 'status', header: '상태', cellType: 'status', ...sortable },
  {
    accessorKey: 'attendance_alert_type',
    header: '출석알림',
    // Exports the label instead of the raw alert type.
    exportValue: (row) => alertLabel(row.attendance_alert_type),
    ...hidden,
  },
  {
    accessorKey: 'payment_alert_type',
    header: '납부알림',
    exportValue: (row) => alertLabel(row.payment_alert_type),
    ...hidden,
  },
  { accessorKey: 'tags_detail', header: '태그', cellType: 'tags' },
  { accessorKey: 'memo', header: '비고', ...hidden },
]
