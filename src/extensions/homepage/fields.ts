import { COLOR_SKINS } from '@/core/center/colorSkins'
import type { HomepageAsset, HomepageContent, HomepageCta, HomepageTemplate } from './records'

type FieldType = 'text' | 'textarea' | 'image' | 'address' | 'url' | 'date' | 'checkbox' | 'select'

/** Describes a field that `HomepageFields` renders. */
export interface HomepageFieldSpec {
  key: string
  label: string
  type?: FieldType
  /** Maximum number of characters. */
  max?: number
  required?: boolean
  placeholder?: string
  options?: { value: string; label: string }[]
}
type More = Partial<HomepageFieldSpec>

export const text = (key: string, label: string, max = 100, more: More = {}): HomepageFieldSpec => ({
  key,
  label,
  max,
  ...more,
})
export const longText = (key: string, label: string, max = 5000, more: More = {}): HomepageFieldSpec => ({
  key,
  label,
  type: 'textarea',
  max,
  ...more,
})
export const photo = (key: string, label: string): HomepageFieldSpec => ({ key, label, type: 'image' })
export const REQUIRED = { required: true }

export const homepageSectionFields = {
  basic: [
    text('center_name', '기관명', 100, REQUIRED),
    text('tagline', '한 줄 소개', 150),
    longText('description', '기관 요약 소개', 500),
    photo('hero_image', '대표 사진'),
  ],
  intro: [
    text('intro_title', '소개 제목', 120),
    longText('intro_text', '기관 소개'),
    longText('philosophy', '교육 철학', 2000),
    photo('intro_image', '소개 사진'),
  ],
  location: [
    text('phone', '대표 전화번호', 20),
    text('address', '주소', 200, { type: 'address' }),
    text('address_detail', '상세 주소', 100),
    longText('hours', '운영 시간', 500),
    longText('parking', '주차 안내', 500),
    longText('transit', '대중교통 안내', 500),
    longText('location_note', '찾아오는 길', 1000),
  ],
  seo: [
    text('seo_title', '검색 제목', 100),
    longText('seo_description', '검색 설명', 300),
    photo('seo_image', '공유 대표 사진'),
    text('google_verification', 'Google 사이트 소유 확인 코드', 200),
    text('naver_verification', '네이버 사이트 소유 확인 코드', 200),
  ],
} satisfies Record<string, HomepageFieldSpec[]>

export const homepageSectionLabels: Record<string, string> = {
  intro: '기관 소개',
  director: '대표 소개',
  program: '프로그램',
  staff: '구성원 소개',
  gallery: '갤러리',
  faq: '자주 묻는 질문',
  location: '오시는 길',
  contact: '상담 문의',
  news: '공지·소식',
  video: '영상 소개',
}

export const homepageTemplates: { value: HomepageTemplate; label: string }[] = [
  { value: 'clean', label: '기본형' },
  { value: 'showcase', label: '사진형' },
  { value: 'compact', label: '간결형' },
]

export const homepageCtaOptions: { value: HomepageCta; label: string }[] = [
  { value: 'phone', label: '전화' },
  { value: 'kakao', label: '카카오' },
  { value: 'inquiry', label: '문의 작성' },
  { value: 'booking', label: '예약·신청' },
]
export const CTA_LABELS = ['상담 문의', '무료 체험 문의']
export const BOOKING_LABELS = ['체험 예약', '수업 신청', '예약하기']

/** Colours of older homepages. Offered only to homepages that still use them. */
export const legacyHomepageColors: Record<string, string> = {
  '#f97316': '기존 주황',
  '#facc15': '기존 노랑',
  '#846ad6': '기존 보라',
  '#db3e53': '기존 빨강',
  '#198463': '기존 초록',
  '#3b6ed7': '기존 파랑',
  '#5146bd': '기존 남색',
  '#4a76c0': '기존 파랑',
  '#3d836d': '기존 초록',
  '#af5c7f': '기존 로즈',
  '#927225': '기존 옐로우',
  '#ad624e': '기존 코랄',
  '#2563eb': '기존 파랑',
  '#0f766e': '기존 초록',
  '#7c3aed': '기존 보라',
  '#be123c': '기존 장미',
  '#b45309': '기존 갈색',
  '#334155': '기존 먹색',
}

export function homepageColorOptions(current: string, allowed?: string[]) {
  const options = COLOR_SKINS.filter(({ color }) => !allowed || allowed.includes(color)).map(
    ({ color, label }) => ({ value: color, label }),
  )
  const legacy = legacyHomepageColors[current]
  const isMissing = legacy && !options.some(({ value }) => value === current)
  return isMissing ? [...options, { value: current, label: legacy }] : options
}

/** Adds fields that a homepage lacks if it was never edited. */
export const withDefaults = (content: HomepageContent) => ({
  ...content,
  section_titles: content.section_titles ?? {},
  template_key: content.template_key || ('clean' as const),
  booking_url: content.booking_url ?? '',
  booking_label: content.booking_label || BOOKING_LABELS[0]!,
})

/** Removes photos that have been deleted since they were chosen. The server would refuse to save the texts with them. */
export function withoutLostPhotos<Values extends Record<string, unknown>>(
  values: Values,
  fields: HomepageFieldSpec[],
  assets: HomepageAsset[] = [],
): Values {
  const lost = fields
    .filter(({ type }) => type === 'image')
    .map(({ key }) => key)
    .filter((key) => (values[key] ?? null) !== null && !assets.some(({ id }) => id === values[key]))
  return lost.length ? { ...values, ...Object.fromEntries(lost.map((key) => [key, null])) } : values
}
