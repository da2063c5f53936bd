import { completeContent } from '../../src/extensions/certificates/content'
import type {
  CertificateAsset,
  CertificateContent,
  CertificateDraft,
  CertificateLayout,
  CertificateLogEntry,
  CertificateTemplate,
  IssuedCertificate,
} from '../../src/extensions/certificates/records'
import type { Sample } from '../core/sample'
import { table } from '../core/store'
import { centerName } from './centers'
import { members } from './members'

type Kept<Record, Own = object> = Omit<Record, 'id'> & { id: number } & Own

const content = (
  title: string,
  body: string,
  layout: Partial<CertificateLayout> = {},
  more: Partial<CertificateContent> = {},
) => completeContent({ title, body, layout: layout as CertificateLayout, ...more })

/** Templates that the service provides. */
export const EXAMPLES: CertificateTemplate[] = (
  [
    [
      '개근상',
      '개근상',
      '{{recipient_name}} 님은 한 번도 빠짐없이 수업에 참여하여\n성실한 모습을 보여 주었으므로 이 상장을 수여합니다.',
    ],
    [
      '과정 수료증',
      '수료증',
      '{{recipient_name}} 님은 {{center_name}}의 {{course_name}} 과정을\n성실히 마쳤으므로 이 증서를 수여합니다.',
    ],
    [
      '승급 축하',
      '승급 인증서',
      '{{recipient_name}} 님은 심사를 거쳐 {{grade}}에 올랐으므로\n그동안의 노력을 축하하며 이 증서를 드립니다.',
    ],
  ] as const
).map(([name, title, body], at) => ({
  id: `example-${at + 1}`,
  name,
  content: content(title, body),
  is_default: false,
  is_builtin: true,
}))

export const certificateAssets = table<Kept<CertificateAsset>>('certificate assets', () => [
  { id: 1, kind: 'logo', name: '센터 로고 (가로형)' },
  { id: 2, kind: 'seal', name: '', original_name: '대표자 직인.png' },
])

/** Templates in portrait and landscape, for blank and preprinted paper. */
export const certificateTemplates = table<Kept<CertificateTemplate>>('certificate templates', (make) => {
  const issuer = centerName(make.rows, make.center)
  const signed = { issuer, representative_title: '관장', representative_name: '김대표' }
  return [
    {
      id: 1,
      name: '월말 우수상',
      is_default: true,
      content: content(
        '{{award_name}}',
        '{{recipient_name}} 님은 한 달 동안 누구보다 열심히 배우고\n동생들을 잘 도와주었으므로 이 상장을 수여합니다.',
        {},
        { ...signed, logo_id: 1, stamp_id: 2 },
      ),
    },
    {
      id: 2,
      name: '겨울 특강 수료증',
      is_default: false,
      content: content(
        '수료증',
        '{{recipient_name}} 님은 {{lesson_name}} 겨울 특강을 마쳤으므로\n이 증서를 수여합니다.',
        { orientation: 'landscape', design: 'modern', font: 'gothic' },
        signed,
      ),
    },
    {
      id: 3,
      name: '대회 입상자와 보호자께 함께 드리는 금박 테두리 상장 (인쇄소에서 받은 용지에만 사용)',
      is_default: false,
      content: content(
        '표창장',
        '{{recipient_name}} 님은 대회에서 뛰어난 기량을 보여 주었으므로\n이를 칭찬하여 이 상장을 드립니다.',
        { paper_mode: 'preprinted', show_logo: false, offset_y_mm: 2.5 },
        signed,
      ),
    },
    {
      id: 4,
      name: '시범단 임명장',
      is_default: false,
      content: content(
        '임명장',
        '{{recipient_name}} 님을 시범단원으로 임명합니다.',
        { orientation: 'landscape', paper_mode: 'preprinted', show_logo: false, align: 'left' },
        signed,
      ),
    },
  ]
})

type DraftRow = Kept<CertificateDraft, { user: number }>
export const certificateDrafts = table<DraftRow>('certificate drafts')

export type IssueRow = Kept<
  IssuedCertificate,
  {
    batch_id: number
    member_id: number | null
    content: CertificateContent
    values: Record<string, string>
    logs: CertificateLogEntry[]
    /** When the PDF will be ready, in milliseconds since 1970. */
    due?: number
    /** Creating the PDF fails at the first attempt. */
    fails?: boolean
  }
>

const LONG_NAME = '알렉산드라 마리아 이사벨라 김 로드리게스 데 라 크루스 (국제부 교환 학생)'

/**
 * Certificates in every state: also a correction with its original, one for a person who isn't a member, and a very long name.
 */
export const certificateIssues = table<IssueRow>('certificate issues', (make) => {
  const people = make.rows(members).rows
  const issuer = centerName(make.rows, make.center)
  const award = content('우수상', '{{recipient_name}} 님에게 이 상장을 수여합니다.', {}, { issuer })
  const course = content('수료증', '{{recipient_name}} 님은 과정을 마쳤습니다.', {}, { issuer })
  const rows: IssueRow[] = make.list(24, (id) => {
    const person = people[id % people.length]!
    const [kind, batch_id, days] = id <= 8 ? [course, 1, -300] : [award, 2, -24]
    return row(make, { id, batch_id, content: kind, issued_on: make.day(days) }, person.name!, person.id)
  })
  const [original, correction, cancelled, failed, guest, waiting, making] = rows.slice(-7)
  if (!making) return rows
  Object.assign(original!, { status: 'corrected', corrected_by_id: correction!.id, recipient_name: '이서윤' })
  Object.assign(correction!, {
    recipient_name: '이서연',
    member_id: original!.member_id,
    correction_of_id: original!.id,
    batch_id: 3,
  })
  original!.logs.push(log(make, 2, 'corrected', '이름이 잘못 인쇄됨'))
  Object.assign(cancelled!, { status: 'cancelled', cancel_reason: '같은 상장을 두 번 발급함', batch_id: 4 })
  cancelled!.logs.push(log(make, 2, 'cancelled', '같은 상장을 두 번 발급함'))
  Object.assign(failed!, {
    status: 'failed',
    error: '글꼴에 없는 글자가 있습니다.',
    has_pdf: false,
    batch_id: 5,
  })
  Object.assign(guest!, { recipient_name: LONG_NAME, member_id: null, note: '12월 20일 보호자께 원본 전달' })
  // These two stay unfinished, as if the server were busy.
  Object.assign(waiting!, { status: 'pending', has_pdf: false, batch_id: 6 })
  Object.assign(making, { status: 'processing', has_pdf: false, batch_id: 6 })
  return rows
})

const log = (make: Sample, id: number, action: string, reason = '') => ({
  id,
  action,
  actor_name: '김대표',
  created_at: `${make.day(-20)}T05:30:00Z`,
  reason,
})

const row = (
  make: Sample,
  about: Pick<IssueRow, 'id' | 'batch_id' | 'content' | 'issued_on'>,
  recipient_name: string,
  member_id: number,
): IssueRow => ({
  ...about,
  number: `${about.issued_on.slice(0, 4)}-${String(about.id).padStart(4, '0')}`,
  recipient_name,
  member_id,
  title: about.content.title,
  created_by_name: '김대표',
  status: 'issued',
  has_pdf: true,
  note: '',
  values: {},
  logs: [log(make, 1, 'issued')],
})
