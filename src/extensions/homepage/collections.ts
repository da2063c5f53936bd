import { seoulDate } from '@/utils/dates'
import { urlOf } from '@/utils/links'
import { longText, photo, REQUIRED, text, type HomepageFieldSpec } from './fields'
import type { HomepageItem, HomepageKind } from './records'

const YOUTUBE_SHORT_LINK = 'https://youtu.be/…'

export const homepageCollections: Record<HomepageKind, { label: string; fields: HomepageFieldSpec[] }> = {
  programs: {
    label: '프로그램',
    fields: [
      text('title', '프로그램명', 100, REQUIRED),
      text('target', '교육 대상', 150),
      longText('description', '프로그램 소개'),
      longText('features', '특징'),
      text('schedule', '수업 일정', 250),
      photo('image', '프로그램 사진'),
    ],
  },
  staff: {
    label: '대표·구성원',
    fields: [
      text('name', '이름', 50, REQUIRED),
      text('role', '직책', 50, { placeholder: '예: 관장, 원장, 대표, 강사' }),
      { key: 'is_director', label: '대표 소개에 표시', type: 'checkbox' },
      longText('description', '소개'),
      longText('career', '경력'),
      photo('image', '프로필 사진'),
    ],
  },
  gallery: { label: '갤러리', fields: [photo('image', '사진'), text('caption', '사진 설명', 200)] },
  faqs: {
    label: '자주 묻는 질문',
    fields: [text('question', '질문', 200, REQUIRED), longText('answer', '답변', 5000, REQUIRED)],
  },
  links: {
    label: '온라인 채널',
    fields: [
      text('label', '표시 이름', 80, REQUIRED),
      text('url', '연결 주소', 500, { type: 'url', required: true }),
      {
        key: 'channel',
        label: '채널 종류',
        type: 'select',
        options: [
          { value: 'instagram', label: '인스타그램' },
          { value: 'naver', label: '네이버 블로그·플레이스' },
          { value: 'youtube', label: '유튜브' },
          { value: 'kakao', label: '카카오 채널' },
          { value: 'other', label: '기타' },
        ],
      },
    ],
  },
  banners: {
    label: '안내 배너',
    fields: [
      text('title', '제목', 120, REQUIRED),
      longText('description', '안내 내용'),
      text('button_label', '버튼 문구', 50),
      text('button_url', '버튼 연결 주소', 500, { type: 'url' }),
      { key: 'start_date', label: '게시 시작일', type: 'date' },
      { key: 'end_date', label: '게시 종료일', type: 'date' },
    ],
  },
  news: {
    label: '공지·소식',
    fields: [
      text('title', '제목', 120, REQUIRED),
      longText('body', '내용', 5000, REQUIRED),
      photo('image', '사진'),
      { key: 'publish_date', label: '게시 시작일', type: 'date' },
      { key: 'is_pinned', label: '상단 고정', type: 'checkbox' },
    ],
  },
  videos: {
    label: '영상 소개',
    fields: [
      text('title', '제목', 120, REQUIRED),
      text('url', '유튜브 주소', 500, { type: 'url', required: true, placeholder: YOUTUBE_SHORT_LINK }),
      longText('description', '영상 소개', 1000),
    ],
  },
}

const TITLE_FIELDS = ['title', 'name', 'question', 'label', 'caption']
export const titleOf = (item: HomepageItem) =>
  String(TITLE_FIELDS.map((field) => item[field]).find(Boolean) ?? '갤러리 사진')

export function createItem(kind: HomepageKind, count: number): HomepageItem {
  const fields = homepageCollections[kind].fields.map(({ key, type }) => [key, emptyValue(key, type)])
  return { ...Object.fromEntries(fields), is_visible: true, sort_order: count }
}

function emptyValue(key: string, type: HomepageFieldSpec['type']) {
  if (type === 'checkbox') return false
  if (type === 'date' || type === 'image') return null
  return key === 'channel' ? 'other' : ''
}

/** Describes when a news item is published, in Korean time. Without a publish date, the date of creation is used. */
export function newsLine({ is_pinned, publish_date, created_at }: HomepageItem, today: string) {
  const day = String(publish_date || (created_at && seoulDate(new Date(created_at))) || '')
  return `${is_pinned ? '상단 고정 · ' : ''}${day}${publish_date && day > today ? ' 게시 예정' : ''}`
}

/** Returns errors by field, so that nothing is sent that the server would refuse. */
export function itemProblems(kind: HomepageKind, item: HomepageItem): Record<string, string> {
  const problems = homepageCollections[kind].fields.map(({ key, type, required }) => {
    const value = String(item[key] ?? '').trim()
    if (required && !value) return [key, '이 항목을 입력해 주세요.']
    if (key === 'end_date' && value && value < String(item.start_date ?? ''))
      return [key, '종료일은 시작일보다 빠를 수 없습니다.']
    const isWrong = type === 'url' && value && !urlOf(value)
    return [key, isWrong ? 'https://로 시작하는 전체 주소를 입력해 주세요.' : '']
  })
  return Object.fromEntries(problems.filter(([, problem]) => problem))
}
