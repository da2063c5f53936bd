export type QuickEditType =
  | 'text'
  | 'tel'
  | 'email'
  | 'select'
  | 'date'
  | 'datetime'
  | 'textarea'
  | 'address'
  | 'multiple'
  | 'color'

export interface QuickEditField {
  /** Field of the record. */
  key: string
  label: string
  /** Longest value, in Unicode characters. */
  max?: number
  type: QuickEditType
}

/** Fields of a list that can be edited in place, and the endpoint of its records. */
export interface QuickEditResource {
  /** Name of one row, and the unit in which rows are counted. */
  label: string
  unit: '명' | '건' | '개' | '대'
  /** Field that holds the row's name. */
  nameKey: string
  method: 'patch' | 'put'
  endpoint: string
  updateSuffix: string
  /** Fields that are compared and saved. */
  keys: string[]
  fields: QuickEditField[]
  /** Two fields that are checked for conflicts together, even if only one has changed. */
  belongTogether: string[]
}

export const ADDRESS = ['address', 'address_detail']
export const ADDRESS_DETAIL_MAX = 50

const field = (key: string, label: string, max?: number, type: QuickEditType = 'text'): QuickEditField => ({
  key,
  label,
  max,
  type,
})

const QUICK_EDIT_PERSON_FIELDS = [
  field('name', '이름', 20),
  field('tel', '전화번호', 14, 'tel'),
  field('email', '이메일', 40, 'email'),
  field('school', '학교/직장', 10),
  field('sub_tel', '추가 전화번호', 14, 'tel'),
  field('gender', '성별', 10, 'select'),
  field('birth', '생년월일', 10, 'date'),
  field('address', '주소', 50, 'address'),
]
const personFields = (...keys: string[]) => QUICK_EDIT_PERSON_FIELDS.filter(({ key }) => keys.includes(key))
const STAFF_FIELDS = QUICK_EDIT_PERSON_FIELDS.filter(({ key }) => key !== 'school').map((known) =>
  known.key === 'email' ? { ...known, max: 254 } : known,
)

function resource(
  [label, unit]: [string, QuickEditResource['unit']],
  endpoint: string,
  fields: QuickEditField[],
  options: Partial<QuickEditResource> = {},
): QuickEditResource {
  const keys = fields.flatMap(({ key, type }) => (type === 'address' ? [key, `${key}_detail`] : [key]))
  const nameKey = fields[0]!.key
  const usual = { method: 'patch', updateSuffix: '', belongTogether: ADDRESS } as const
  return { label, unit, endpoint, fields, keys, nameKey, ...usual, ...options }
}

export const QUICK_EDIT_RESOURCES = {
  member: resource(['회원', '명'], '/member', QUICK_EDIT_PERSON_FIELDS),
  prospect: resource(
    ['예비 회원', '명'],
    '/member/prospect',
    personFields('name', 'tel', 'email', 'gender', 'birth'),
  ),
  staff: resource(['직원', '명'], '/staff', STAFF_FIELDS),
  inventory: resource(['비품', '개'], '/inventory/items', [
    field('name', '물품명', 100),
    field('category', '분류', 100, 'select'),
    field('specification', '규격', 100),
    field('note', '메모', 1000, 'textarea'),
  ]),
  assignment: resource(['과제', '건'], '/tools/assignments', [field('title', '과제명', 200)]),
  'lesson-note': resource(['수업 기록', '건'], '/lesson-notes/notes', [field('topic', '수업 주제', 120)]),
  portfolio: resource(['작품', '건'], '/portfolios/works', [field('title', '작품 제목', 120)]),
  exam: resource(['시험', '건'], '/exam-builder/exams', [field('title', '시험명', 100)]),
  evaluation: resource(['평가', '건'], '/evaluation-sheets/evaluations', [field('title', '평가명', 100)]),
  lesson: resource(['수업', '개'], '/lesson', [field('title', '수업명', 100)], {
    method: 'put',
    updateSuffix: 'update/',
  }),
  vehicle: resource(['차량', '대'], '/transport/vehicle', [
    field('name', '차량명', 50),
    field('driver', '담당 기사', 100, 'select'),
  ]),
  consultation: resource(
    ['상담', '건'],
    '/consultation',
    [
      field('scheduled_at', '상담일', 40, 'datetime'),
      field('status', '상태', 20, 'select'),
      field('tag_ids', '태그', undefined, 'multiple'),
    ],
    { nameKey: 'name' },
  ),
  schedule: resource(['일정', '개'], '/schedule', [
    field('title', '제목', 100),
    field('description', '메모', undefined, 'textarea'),
    field('color', '색상', 20, 'color'),
  ]),
  event: resource(['행사', '개'], '/event-participation/events', [
    field('title', '행사명', 120),
    field('location', '장소', 250),
    field('organizer', '주최', 120),
    field('internal_note', '내부 메모', 8000, 'textarea'),
  ]),
  space: resource(
    ['좌석·사물함', '개'],
    '/seat-lockers/units',
    [field('label', '번호/명칭', 40), field('location', '위치', 80), field('note', '메모', 1000, 'textarea')],
    { belongTogether: ['label', 'location'] },
  ),
  facility: resource(['공간', '개'], '/space-booking/facilities', [
    field('name', '공간명', 80),
    field('description', '설명', 500, 'textarea'),
  ]),
  'rank-exam': resource(['승급심사', '건'], '/rank-exams/exams', [
    field('title', '심사명', 100),
    field('location', '장소', 150),
  ]),
  bracket: resource(['대진표', '개'], '/tournament-brackets/brackets', [field('title', '대진표 이름', 100)]),
} satisfies Record<string, QuickEditResource>

export type QuickEditResourceName = keyof typeof QUICK_EDIT_RESOURCES
