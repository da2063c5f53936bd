import { table } from '../core/store'

/** Each centre's colours and other settings of its screens. */
export const appearances = table('appearances', () => [
  {
    id: 1,
    center_code: 'A1',
    member_title: '회원',
    color_skin: 'default',
    attendance_card_format: 'barcode',
  },
  { id: 2, center_code: 'B2', member_title: '수강생', color_skin: 'green', attendance_card_format: 'qr' },
  {
    id: 3,
    center_code: 'SAE501',
    member_title: '수강생',
    color_skin: 'default',
    attendance_card_format: 'barcode',
  },
])
