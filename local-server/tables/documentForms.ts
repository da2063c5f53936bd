import { defaultConsentItem } from '../../src/extensions/documents/helpers'
import type {
  ConsentItem,
  FormEvent,
  FormRequest,
  FormTemplate,
} from '../../src/extensions/documents/records'
import { seoulDate } from '../../src/utils/dates'
import { formatPhoneNumber } from '../../src/utils/phone'
import { fail } from '../core/errors'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { uuidOf } from '../core/uuid'
import { members } from './members'

const consent = (id: number, label: string, body: string, required = true): ConsentItem => ({
  id: uuidOf(id),
  label,
  body,
  required,
})
const PRIVACY = consent(
  1,
  '개인정보 수집·이용 동의',
  `1. 수집·이용 목적
회원 등록과 수업 운영, 출결과 수납 안내

2. 수집 항목
이름, 생년월일, 성별, 연락처, 주소, 학교

3. 보유·이용 기간
이용이 끝난 날부터 1년 동안 보관한 뒤 파기합니다.

4. 동의 거부 안내
동의하지 않을 수 있으며, 그때는 회원으로 등록할 수 없습니다.`,
)
const PHOTOS = consent(
  2,
  '수업 사진 촬영·게시 동의',
  '수업과 행사에서 찍은 사진을 교육기관의 게시판과 홈페이지에 싣습니다.\n동의하지 않아도 수업에 참여할 수 있습니다.',
  false,
)
const CAMP = consent(
  3,
  '여름 캠프 참가 동의',
  '보호자는 캠프 일정과 안전 수칙을 확인했으며 참가에 동의합니다.',
)

/** Sample forms of both kinds. The last one isn't ready to be sent yet. */
const templates = (): (FormTemplate & { revision: number })[] => [
  {
    id: 1,
    kind: 'signup',
    name: '회원 가입 신청서',
    intro:
      '가입 전에 수업 시간표와 환불 규정을 확인해 주세요.\n궁금한 점은 전화로 알려 주시면 안내해 드립니다.',
    fields: [
      'name',
      'birth',
      'gender',
      'tel',
      'tel_relation',
      'email',
      'address',
      'school',
      'additional_info',
    ],
    consents: [PRIVACY, PHOTOS],
    ready: true,
    revision: 1,
  },
  {
    id: 2,
    kind: 'consent',
    name: '여름 캠프 참가 동의서',
    intro: '',
    fields: ['name', 'tel', 'additional_info'],
    consents: [CAMP, PHOTOS],
    ready: true,
    revision: 1,
  },
  {
    id: 3,
    kind: 'consent',
    name: '개인정보 수집·이용 동의서',
    intro: '',
    fields: ['name'],
    consents: [{ ...defaultConsentItem(['name']), id: uuidOf(4) }],
    ready: false,
    revision: 1,
  },
]
/** No screen can add a form, so new centres begin with the same ones. */
export const formTemplates = table('form templates', templates, templates)

type Answer = NonNullable<FormRequest['submission']>
type Submission = Answer & { id: number; submitted_at: string; has_pdf: boolean }
export type FormRequestRow = Omit<FormRequest, 'events' | 'submissions'> & {
  prospect_id?: number | string
  receipt_id?: string
  revision_reason?: string
  events: FormEvent[]
  submissions: Submission[]
}

const curve = (xs: number[], ys: number[]) => xs.map((x, at) => ({ x, y: ys[at]! }))
const SIGNATURE = {
  width: 600,
  height: 200,
  strokes: [
    curve([150, 190, 230, 260, 240, 205, 180], [120, 60, 90, 130, 150, 140, 100]),
    curve([300, 330, 365, 400, 450], [140, 80, 135, 85, 120]),
  ],
}
const HARIN = {
  name: '문하린',
  birth: '2016-05-09',
  gender: '여자',
  tel: '01055507788',
  tel_relation: '어머니',
  email: 'harin@example.com',
  school: '한빛초',
  additional_info: '수영 수업과 겹치지 않는 요일 희망',
}
const CORRECTION = '생년월일과 비상 연락처를 다시 확인해 주세요.'

/** One request in every state that a screen draws differently, then the usual history of a centre. */
export const formRequests = table<FormRequestRow>('form requests', (make) => {
  const people = make.rows(members).rows
  const templates = make.rows(formTemplates).rows
  const hoursAgo = (hours: number) =>
    new Date(Date.parse(`${make.today}T00:00+09:00`) - hours * 3_600_000).toISOString()

  const sent = (id: number, template: number, hours: number, more: Partial<FormRequestRow> = {}) =>
    newRequest(
      templates.find((one) => one.id === template)!,
      {
        id,
        recipient_name: make.name(),
        recipient_phone: formatPhoneNumber(make.phone()),
        public_path: publicPath(make.center, id, 0),
        created_at: hoursAgo(hours),
        expires_at: hoursAgo(hours - 7 * 24),
        ...more,
      },
    )
  const handedIn = (row: FormRequestRow, hours: number, answers: Record<string, string>) =>
    keepSubmission(row, hoursAgo(hours), {
      answers,
      consents: row.template_snapshot!.consents!.slice(0, 1).map(({ id }) => id),
      signer_name: row.recipient_name,
      signer_relation: '어머니',
      signature: SIGNATURE,
    })
  const toMember = (id: number) => {
    const { name, tel } = people.find((one) => one.id === id)!
    return { member_id: id, recipient_name: name, recipient_phone: formatPhoneNumber(tel || '01020003000') }
  }
  const correctedTwice = () => {
    const row = sent(5, 1, 72, { recipient_name: '알렉산드라 마리아 김 로드리게스' })
    for (const [version, hours] of [60, 40].entries()) {
      handedIn(row, hours, { name: '김리아', tel: '010-4400-1122' })
      keepEvent(row, hoursAgo(hours - 5), { action: 'revised', reason: CORRECTION })
      row.public_path = publicPath(make.center, row.id, version + 1)
    }
    return Object.assign(row, { status: 'revision_requested', revision_reason: CORRECTION })
  }
  const cancelled = () => {
    const row = sent(4, 1, 90, { status: 'cancelled' })
    return keepEvent(row, hoursAgo(80), { action: 'cancelled', reason: '전화로 등록을 마쳤습니다.' })
  }
  const earlier = (id: number) => {
    const member = people[id]!
    const row = sent(id, id % 4 ? 2 : 1, id * 20, toMember(member.id))
    handedIn(row, id * 20 - 5, { name: member.name, tel: member.tel ?? '' })
    return Object.assign(row, { status: 'completed' })
  }

  if (!people.length) return []
  return [
    sent(1, 1, 20),
    // Expires tonight.
    sent(2, 2, 150, { ...toMember(12), expires_at: `${make.today}T14:59:00.000Z` }),
    sent(3, 1, 400),
    cancelled(),
    correctedTwice(),
    handedIn(sent(6, 1, 30, toMember(15)), 10, { name: '정도윤', tel: '010-3300-4455' }),
    handedIn(sent(7, 1, 28, { recipient_name: '문지영' }), 4, HARIN),
    ...make.list(30, (index) => earlier(index + 7)),
  ]
})

/**
 * Returns the address of a form. It contains the centre, which the public form's requests don't name otherwise, and ends with a
 * secret.
 */
export const publicPath = (center: string, id: number, version: number) =>
  `/forms/${center}-${((id * 7919 + version * 104_729) * 1_000_003).toString(36)}`
export const centerOfToken = (token: string) => token.slice(0, token.lastIndexOf('-'))

type Given = 'id' | 'recipient_name' | 'recipient_phone' | 'created_at' | 'expires_at'
export const newRequest = (
  template: FormTemplate,
  values: Pick<FormRequestRow, Given> & Partial<FormRequestRow>,
): FormRequestRow => ({
  kind: template.kind,
  title: template.name,
  status: 'waiting',
  member_id: null,
  revision: 1,
  template_snapshot: template,
  submission: null,
  submissions: [],
  events: [{ id: 1, action: 'created', created_at: values.created_at }],
  ...values,
})

function keepEvent(row: FormRequestRow, created_at: string, event: Pick<FormEvent, 'action' | 'reason'>) {
  row.events = [...row.events, { id: row.events.length + 1, created_at, ...event }]
  return row
}

/** Stores a submission. Applications wait for an employee; consents are completed at once. */
export function keepSubmission(row: FormRequestRow, submitted_at: string, values: Answer) {
  Object.assign(row, {
    status: row.kind === 'consent' ? 'completed' : 'submitted',
    submission: { ...values, submitted_at },
    submissions: [
      ...row.submissions,
      { ...values, submitted_at, id: row.submissions.length + 1, has_pdf: true },
    ],
    submitted_at,
    receipt_id: `${seoulDate(new Date(submitted_at)).replaceAll('-', '')}-${row.id}`,
    revision: row.revision + 1,
  })
  return keepEvent(row, submitted_at, { action: 'submitted' })
}

/** Changes a request if the client has its latest revision. */
export function changeRequest(
  call: Call,
  { id, revision }: { id: unknown; revision: number },
  changes: Partial<FormRequestRow>,
  event: Pick<FormEvent, 'action' | 'reason'>,
) {
  const rows = call.rows(formRequests)
  rows.seen(id, Number(revision), '다른 직원이 먼저 처리한 요청입니다. 최신 내용을 확인해 주세요.')
  const row = rows.change(id, changes)
  return keepEvent(row, call.world.now.toISOString(), event)
}

/** Completes an application after its member has been registered. */
export function completeApplication(call: Call, seen: { id: unknown; revision: number }, member_id: number) {
  if (call.rows(formRequests).get(seen.id).status !== 'submitted')
    fail(409, '이미 처리된 신청서입니다. 원본을 다시 확인해 주세요.')
  return changeRequest(call, seen, { status: 'completed', member_id }, { action: 'completed' })
}
