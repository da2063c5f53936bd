import type { RevisionRef } from '../shared/revisions'

export const EVENT_KINDS = [
  { value: 'event', label: '일반 행사' },
  { value: 'competition', label: '대회' },
  { value: 'music', label: '음악·콩쿠르' },
  { value: 'art', label: '미술·전시' },
  { value: 'martial', label: '무도' },
  { value: 'sports', label: '스포츠' },
  { value: 'performance', label: '발표회' },
] as const
export const EVENT_STATE_LABELS = { active: '진행 중', completed: '마무리', cancelled: '취소' } as const
export const ENTRY_REGISTRATION_LABELS = {
  preparing: '준비 중',
  registered: '접수 완료',
  cancelled: '참가 취소',
} as const
export const ENTRY_ATTENDANCE_LABELS = { unknown: '미확인', attended: '참가', absent: '불참' } as const
export const ENTRY_RESULT_LABELS = {
  empty: '미입력',
  pending: '확인 중',
  completed: '기록 완료',
  skipped: '기록하지 않음',
} as const
/** Optional features of an event, in the order of their checkboxes. */
export const EVENT_OPTION_LABELS = {
  results: '결과·수상 기록',
  fees: '참가비 확인',
  documents: '동의서·서류 확인',
  attachments: '파일·참고 링크',
} as const
export const documentRequestStatusLabels = {
  waiting: '작성 대기',
  submitted: '제출됨',
  completed: '처리 완료',
  revision_requested: '수정 요청',
  cancelled: '요청 취소',
  unavailable: '확인 불가',
} as const

type Registration = keyof typeof ENTRY_REGISTRATION_LABELS
type Attendance = keyof typeof ENTRY_ATTENDANCE_LABELS
type ResultState = keyof typeof ENTRY_RESULT_LABELS
export type EventOption = keyof typeof EVENT_OPTION_LABELS

interface Named {
  id: number
  name: string
}
export interface EventSettings {
  /** `write`: may create and copy events. */
  permissions: { write?: boolean }
  /** Whether the user may choose the person in charge of an event. */
  is_admin: boolean
  membership_id: number
  today: string
  /** Employees who can be in charge of an event. */
  staff: Named[]
  drive_ready: boolean
  image_upload_enabled: boolean
  lessons: { id: number; title: string }[]
  tags: Named[]
}

export interface EventDivision {
  id: string
  name: string
  mode: 'individual' | 'team'
  /** Fee in won for one entry; for a team, the fee of the whole team. */
  fee: number | null
  description: string
}
/** A participant of an event. Name and phone number are used only within the event. */
export interface EventPerson extends Named {
  phone: string
  /** `null` for a guest, who isn't a member. */
  member_id: number | null
}
export interface EventTeam extends RevisionRef<number> {
  name: string
  people: Pick<EventPerson, 'id' | 'name'>[]
  /** Id of the team member to contact. */
  representative: number | null | ''
}
export interface EventAttachment extends Named {
  /** Address of a link. Files have none. */
  url?: string
}

/** Editable fields of an event. */
export interface EventValues {
  title: string
  kind: (typeof EVENT_KINDS)[number]['value']
  /** `null` if the date is undecided. */
  start_date: string | null
  end_date: string | null
  deadline: string | null
  owner_id: number | null
  location: string
  organizer: string
  /** Address of the organiser's registration page. */
  application_url: string
  description: string
  /** Shown only to staff. */
  internal_note: string
  options: Record<EventOption, boolean>
  divisions: EventDivision[]
}
interface EventCounts {
  people: number
  teams: number
  entries: number
  registered: number
}
export interface EventRow extends Pick<
  EventValues,
  'title' | 'location' | 'organizer' | 'internal_note' | 'start_date' | 'end_date'
> {
  id: number
  counts: EventCounts
  owner_name: string
  state: keyof typeof EVENT_STATE_LABELS
}
export interface ParticipationEvent extends EventValues, EventRow {
  revision: number
  can_edit: boolean
  can_publish: boolean
  people: EventPerson[]
  teams: EventTeam[]
  attachments: EventAttachment[]
}

/** Participation of a person or team in one division, as a row of the event's list. */
export interface EventEntryRow extends RevisionRef<number> {
  name: string
  team_id: number | null
  division: string
  /** What the participant presents, such as a piece of music or an artwork. */
  content: string
  registration: Registration
  attendance: Attendance
  result_state: ResultState
  awards: string[]
  published_at: string | null
  /** The result has changed since it was published. */
  needs_publish: boolean
  people: EventPerson[]
}
export interface EventFeeLine {
  id: number
  date: string
  kind: 'income' | 'refund'
  amount: number
  note: string
  voided: boolean
}
/** Amounts in won, calculated by the server. */
export interface EventFee {
  due: number
  refund_due: number
  received: number
  refunded: number
  remaining: number
  refund_remaining: number
  records: EventFeeLine[]
}
export interface EventDocument {
  person_id: number
  /** Id of the linked consent form; 0 or empty if there is none. */
  request_id: number | null | ''
  status: string
  /** Whether an employee has confirmed the document. */
  checked: boolean
  note: string
}
export interface ConsentRequest extends Named {
  status: string
  member_id: number
}
export interface EventEntry extends EventEntryRow {
  division_id: string
  registration_number: string
  reason: string
  internal_note: string
  score: number | null
  rank: number | null
  comment: string
  updated_at: string
  can_edit: boolean
  fee: EventFee | null
  documents: EventDocument[]
  attachments: EventAttachment[]
  /** The result that families see now. */
  published?: PublishedResult | null
  /** The result that families would see after publishing. */
  result: PublishedResult
}
/** Values of an entry that the editor saves. */
export interface EntryValues extends Pick<
  EventEntry,
  | 'division_id'
  | 'registration'
  | 'registration_number'
  | 'attendance'
  | 'content'
  | 'reason'
  | 'internal_note'
  | 'result_state'
  | 'score'
  | 'rank'
  | 'awards'
  | 'comment'
> {
  fee_due?: number
  refund_due?: number
}

/** The result of an entry as shown to families. */
export interface PublishedResult {
  id: number
  title: string
  date: string | null
  division: string
  mode: EventDivision['mode']
  name: string
  content: string
  score: number | null
  rank: number | null
  awards: string[]
  result_state: ResultState
  comment: string
  attachments: EventAttachment[]
}

export interface EventImportPreview {
  token: string
  valid_count: number
  rows: {
    row: number
    valid: boolean
    error?: string
    source: Record<string, string>
    /**
     * `member_name`: name of the member with this number, if the user may see it. `otherName`: the name in
     * the file, if it differs.
     */
    member_name?: string
    otherName?: string
  }[]
}

export interface EventHistoryRecord {
  id: number
  action: string
  actor: string
  at: string
  data: {
    before?: Record<string, unknown>
    after?: Record<string, unknown>
    count?: number
    name?: string
    title?: string
    fee?: { received: number; refunded: number }
    reason?: string
  }
}
