import { DEFAULT_MEMBER_TITLE } from './memberTerminology'

/** In Unicode characters: an emoji counts as one. */
export const TAG_NAME_MAX_LENGTH = 8
export const TAG_LIMIT_PER_AREA = 100

export const countCharacters = (text: string) => [...text].length
export const cutTagName = (text: string) => [...text].slice(0, TAG_NAME_MAX_LENGTH).join('')
export const normalizeTagName = (text: string) => cutTagName(text.trim())

interface NamedTag {
  id: number | string
  name: string
}
/** Whether another tag of the area has this name. `ownId` is the tag that is being renamed. */
export function isDuplicateTagName(name: string, tags: NamedTag[], ownId?: number | string) {
  const wanted = normalizeTagName(name).toLowerCase()
  return tags.some(
    (tag) => String(tag.id) !== String(ownId) && normalizeTagName(tag.name).toLowerCase() === wanted,
  )
}

interface TagGuide {
  title: string
  description: string
  examples: string[]
}
/** Headings and advice by area. The word for members must still be replaced by the centre's own. */
export const TAG_GUIDES: Record<string, TagGuide> = {
  member: {
    title: `${DEFAULT_MEMBER_TITLE} 태그 관리`,
    description:
      '회원을 원하는 기준으로 자유롭게 분류할 수 있습니다. 태그 이름은 회원과 보호자에게도 보입니다.',
    examples: ['초등', '성인', '오전반'],
  },
  lesson: {
    title: '수업 태그 관리',
    description: '수업 종류나 운영 방식에 맞춰 자유롭게 구분할 수 있습니다.',
    examples: ['정규반', '특강', '개인레슨'],
  },
  staff: {
    title: '직원 태그 관리',
    description: '직급·직책·부서 등 필요한 기준으로 자유롭게 구분할 수 있습니다.',
    examples: ['팀장', '교육팀', '상담팀'],
  },
  consultation: {
    title: '상담 태그 관리',
    description: '상담 종류나 진행 기준에 맞춰 자유롭게 구분할 수 있습니다.',
    examples: ['신규 상담', '진로 상담', '재상담'],
  },
}
export const OTHER_TAG_GUIDE: TagGuide = {
  title: '태그 관리',
  description: '필요한 기준에 맞춰 태그를 자유롭게 만들어 사용할 수 있습니다.',
  examples: ['분류 1', '분류 2', '분류 3'],
}
