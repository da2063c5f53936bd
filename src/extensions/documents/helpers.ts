import { todayInSeoul, writtenTime } from '@/utils/dates'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'
import { withParticle } from '@/utils/particles'
import { formatPhoneNumber } from '@/utils/phone'
import { createRequestId } from '@/utils/requestIdentity'
import type { SignatureRecord } from '../shared/signature'
import type { ConsentItem, FormAnswers, FormFieldDefinition, FormKind } from './records'

/** Fields about a member that a form can contain, in their order on the form. */
export const FORM_MEMBER_FIELDS: readonly FormFieldDefinition[] = [
  { key: 'name', label: '회원 이름', required: true, max_length: 20 },
  { key: 'birth', label: '생년월일', type: 'date' },
  { key: 'gender', label: '성별', type: 'select', choices: ['남자', '여자'] },
  { key: 'tel', label: '주 연락처', type: 'tel', required: true, max_length: 14 },
  { key: 'tel_relation', label: '주 연락처 관계', max_length: 8 },
  { key: 'sub_tel', label: '추가 연락처', type: 'tel', max_length: 14 },
  { key: 'sub_tel_relation', label: '추가 연락처 관계', max_length: 8 },
  { key: 'email', label: '이메일', type: 'email', max_length: 40 },
  { key: 'address', label: '주소', max_length: 50 },
  { key: 'address_detail', label: '상세 주소', max_length: 50 },
  { key: 'school', label: '학교·직장', max_length: 10 },
  { key: 'additional_info', label: '추가 정보', type: 'textarea', max_length: 255 },
]

type Speak = (text: string) => string
/** Returns the fields with a centre's own word for members in their labels. Default: the active centre's. */
export const memberFields = (memberText: Speak = applyCurrentMemberTitle): FormFieldDefinition[] =>
  FORM_MEMBER_FIELDS.map((field) => ({ ...field, label: memberText(field.label) }))

/** Returns the fields that a form had when it was sent, even if its template has changed. */
export function formRequestFields(
  form: { fields?: (string | FormFieldDefinition)[]; field_definitions?: FormFieldDefinition[] } | undefined,
  memberText?: Speak,
): FormFieldDefinition[] {
  const known = [...(form?.field_definitions ?? []), ...memberFields(memberText)]
  return (form?.fields ?? []).flatMap((field) =>
    typeof field === 'string' ? (known.find(({ key }) => key === field) ?? []) : field,
  )
}

export const formKindLabel = (kind: FormKind) => (kind === 'consent' ? '동의서' : '가입 신청서')
export const formatFormDateTime = (time: unknown) => writtenTime(time) || '—'

/** Whether a text has 8 to 14 digits, apart from spaces, brackets and hyphens. */
export const isPhoneNumber = (text: string) => /^\d{8,14}$/.test(text.replace(/[\s()-]/g, ''))

/** Returns the errors by field; empty if all answers are valid. */
export function validateFormAnswers(fields: FormFieldDefinition[], answers: Record<string, string>) {
  const errors: Record<string, string> = {}
  for (const field of fields) {
    const problem = problemOf(field, String(answers[field.key] ?? '').trim())
    if (problem) errors[field.key] = problem
  }
  return errors
}

function problemOf({ label, type, required, max_length }: FormFieldDefinition, answer: string) {
  if (!answer) return required ? `${withParticle(label, '을')} 입력해 주세요.` : ''
  if (max_length && answer.length > max_length) return `${max_length}자 이내로 입력해 주세요.`
  if (type === 'email' && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(answer)) return '이메일 주소를 확인해 주세요.'
  if (type === 'tel' && !isPhoneNumber(answer)) return '연락처를 확인해 주세요.'
  if (type === 'date' && !isBirthday(answer)) return '생년월일을 확인해 주세요.'
  return ''
}

function isBirthday(text: string) {
  const day = /^\d{4}-\d\d-\d\d$/.test(text) ? new Date(`${text}T00:00Z`) : undefined
  const isReal = !!day && !Number.isNaN(day.getTime()) && day.toISOString().startsWith(text)
  return isReal && text >= '1900-01-01' && text <= todayInSeoul()
}

/** Returns the server's errors by field. */
export function mapSubmissionErrors(body: unknown): Record<string, string> {
  if (!isPlain(body)) return {}
  const errors: Record<string, string> = {}
  if (isPlain(body.answers))
    for (const [key, message] of Object.entries(body.answers)) errors[key] = messageOf(message) || UNNAMED
  for (const key of ['signer_name', 'signer_relation', 'signature'])
    if (key in body) errors[key] = messageOf(body[key]) || UNNAMED
  if ('consents' in body) errors.consents = messageOf(body.consents) || CONSENTS_MISSING
  return errors
}
const UNNAMED = '입력 내용을 확인해 주세요.'
export const CONSENTS_MISSING = '필수 동의 항목을 확인해 주세요.'
const isPlain = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && !!value && !Array.isArray(value)
const messageOf = (value: unknown) =>
  [value]
    .flat()
    .filter((text) => typeof text === 'string')
    .join(' ')

/**
 * Serialises a submission without its signature. The text is the same for any order of answers and consents.
 */
export const submissionFingerprint = ({
  answers,
  consents,
  signer_name: signerName,
  signer_relation: signerRelation,
}: Omit<FormAnswers, 'signature'>) =>
  JSON.stringify({
    answers: Object.entries(answers).sort(([one], [other]) => (one < other ? -1 : 1)),
    consents: [...consents].sort(),
    signerName,
    signerRelation,
  })

/** Whether at least one stroke is longer than a dot. */
export const isFormSignatureValid = (signature: SignatureRecord | null | undefined) =>
  !!signature &&
  signature.width > 0 &&
  signature.height > 0 &&
  signature.strokes.some(([first, ...rest]) => rest.some(({ x, y }) => x !== first!.x || y !== first!.y))

/** Returns an example of a consent. The centre has to complete the places marked "[작성: …]". */
export function defaultConsentItem(fields: readonly string[]): ConsentItem {
  const asked = memberFields().filter(({ key }) => fields.includes(key))
  const labels = [...asked.map(({ label }) => label), '작성자 이름·관계·서명']
  const sections = [
    ['1. 수집·이용 목적', '신청 접수, 신청자 확인 및 신청 결과 안내'],
    ['2. 수집 항목', labels.join(', ')],
    ['3. 보유·이용 기간', '[작성: 기관에서 실제로 보관할 기간과 파기 시점]'],
    [
      '4. 동의 거부 안내',
      '개인정보 수집·이용에 동의하지 않을 수 있습니다.',
      '[작성: 동의하지 않을 때의 영향. 선택 항목은 동의하지 않아도 신청할 수 있음을 안내]',
    ],
  ]
  return {
    id: createRequestId(),
    label: '개인정보 수집·이용 동의',
    body: sections.map((lines) => lines.join('\n')).join('\n\n'),
    required: false,
  }
}
export const hasConsentPlaceholder = (consents: readonly ConsentItem[] = []) =>
  consents.some(({ label, body }) => /\[작성\s*:/.test(`${label}\n${body}`))

/** Whether two names differ, ignoring spaces and capitals. `false` if one is missing. */
export const isOtherName = (written: string | undefined, member: string | undefined) =>
  !!bare(written) && !!bare(member) && bare(written) !== bare(member)
const bare = (name = '') => name.normalize('NFC').replace(/\s/g, '').toLowerCase()

/** Returns birthday and phone number, to distinguish members with the same name. */
export const memberDetail = ({
  birth,
  tel,
  phone,
}: {
  birth?: string | null
  tel?: string
  phone?: string
}) => [birth, formatPhoneNumber(tel || phone)].filter(Boolean).join(' · ')
