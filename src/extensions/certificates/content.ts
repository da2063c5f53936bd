import { copyOf } from '@/utils/copyOf'
import { fieldsOf, type MergeRules } from '@/utils/mergeRecord'
import {
  CERTIFICATE_PLACEHOLDERS,
  CERTIFICATE_VALUE_FIELDS,
  type CertificateContent,
  type CertificateLayout,
  type CertificateValueField,
} from './records'

export const DEFAULT_CERTIFICATE_LAYOUT: CertificateLayout = {
  orientation: 'portrait',
  design: 'classic',
  paper_mode: 'blank',
  show_number: true,
  show_logo: true,
  show_stamp: true,
  font: 'myeongjo',
  font_size: 18,
  line_height: 1.65,
  align: 'center',
  offset_x_mm: 0,
  offset_y_mm: 0,
}

export const createCertificateContent = (issuer = ''): CertificateContent => ({
  title: '상장',
  body: '{{recipient_name}} 님은 성실한 자세와 꾸준한 노력으로\n모범이 되었으므로 이 상장을 수여합니다.',
  issuer,
  representative_title: '',
  representative_name: '',
  logo_id: null,
  stamp_id: null,
  layout: { ...DEFAULT_CERTIFICATE_LAYOUT },
})

/** Copies stored content and fills in missing fields: older content lacks some of them. */
export const completeContent = (
  stored: Partial<CertificateContent> = {},
  issuer = '',
): CertificateContent => ({
  ...createCertificateContent(issuer),
  ...copyOf(stored),
  layout: { ...DEFAULT_CERTIFICATE_LAYOUT, ...stored.layout },
})

/** Labels of the fields, for the warning about those that two people have changed. */
export const CONTENT_RULES: MergeRules<CertificateContent> = {
  title: '상장 제목',
  body: '본문',
  issuer: '발급기관',
  representative_title: '대표자 직함',
  representative_name: '대표자 이름',
  logo_id: '로고',
  stamp_id: '직인',
  layout: fieldsOf({
    orientation: '방향',
    design: '테두리 디자인',
    paper_mode: '출력 용지',
    font: '글꼴',
    font_size: '본문 크기',
    line_height: '줄간격',
    align: '본문 정렬',
    offset_x_mm: '위치 보정',
    offset_y_mm: '위치 보정',
  }),
}

/** Applies an example: only title and body change, not the design, logo or seal. */
export const applyTemplateText = (
  content: CertificateContent,
  { title, body }: CertificateContent,
): CertificateContent => ({ ...content, title, body })

const PLACEHOLDER = /\{\{\s*([a-z_]+)\s*\}\}/g

const textOf = ({ title, body, issuer, representative_title, representative_name }: CertificateContent) =>
  [title, body, issuer, representative_title, representative_name].join('\n')

const isKnown = (key: string) => CERTIFICATE_PLACEHOLDERS.some((one) => one.key === key)
/**
 * Returns a message if the text has a broken or unknown placeholder, which would be printed literally.
 * Otherwise returns an empty text.
 */
export function placeholderProblem(text: string) {
  const rest = text.replace(PLACEHOLDER, (written, key: string) => (isKnown(key) ? '' : written))
  const [broken] = /\{\{[^{}\n]{0,30}\}*|[^{}\s]{0,30}\}\}/.exec(rest) ?? []
  return broken ? `‘${broken}’ 부분이 그대로 인쇄됩니다. 지우고 다시 넣어 주세요.` : ''
}
export const contentProblem = (content: CertificateContent) => placeholderProblem(textOf(content))

/** Returns the fields that the user has to fill in for the placeholders of this content. */
export function findValueFields(content: CertificateContent): CertificateValueField[] {
  const used = new Set([...textOf(content).matchAll(PLACEHOLDER)].map(([, key]) => key))
  return CERTIFICATE_VALUE_FIELDS.filter(({ key }) => used.has(key))
}

interface SampleValues {
  name?: string
  centerName?: string
  issuedOn?: string
  values?: Record<string, string | null>
}

export const filledValues = (values: Record<string, string | null> = {}) =>
  Object.fromEntries(Object.entries(values).filter(([, text]) => text?.trim())) as Record<string, string>

export const sampleOf = ({ label }: CertificateValueField) => `${label} 예시`

/**
 * Replaces the placeholders for a preview. The server fills in the real values when it issues the
 * certificate.
 */
export function fillCertificatePlaceholders(text: string, sample: SampleValues = {}) {
  const { name = '이름 예시', centerName, issuedOn, values } = sample
  const known: Record<string, string> = {
    recipient_name: name,
    center_name: centerName || '센터명',
    issued_on: issuedOn || '발급일',
    number: '발급번호 예시',
    ...Object.fromEntries(CERTIFICATE_VALUE_FIELDS.map((field) => [field.key, sampleOf(field)])),
    ...filledValues(values),
  }
  return text.replace(
    PLACEHOLDER,
    (written, key: string) => (Object.hasOwn(known, key) && known[key]) || written,
  )
}

const orientationLabel = ({ layout }: CertificateContent) =>
  layout.orientation === 'landscape' ? '가로' : '세로'
/** Returns a text such as "A4 세로 · 빈 용지". */
export const paperLabel = (content: CertificateContent) =>
  `A4 ${orientationLabel(content)} · ${content.layout.paper_mode === 'preprinted' ? '인쇄된 상장 용지' : '빈 용지'}`
