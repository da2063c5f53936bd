/*
 * Lists the tabs of the homepage editor and tells from a tab's value whether it edits a collection
 * of items or the fields of a section.
 */
import { homepageCollections } from './collections'
import { homepageSectionFields } from './fields'
import type { HomepageKind } from './records'

export const homepageEditorTabs = [
  { value: 'basic', label: '기본 정보' },
  { value: 'intro', label: '기관 소개' },
  { value: 'programs', label: '프로그램' },
  { value: 'staff', label: '대표·구성원' },
  { value: 'gallery', label: '갤러리' },
  { value: 'news', label: '공지·소식' },
  { value: 'videos', label: '영상 소개' },
  { value: 'location', label: '오시는 길' },
  { value: 'links', label: '온라인 채널' },
  { value: 'faqs', label: '자주 묻는 질문' },
  { value: 'banners', label: '안내 배너' },
  { value: 'layout', label: '디자인·표시 순서' },
  { value: 'seo', label: '검색·공유 설정' },
  { value: 'review', label: '작성 현황' },
] as const
/**
 * Derived from the list, whose `as const` keeps the values literal, so a new tab extends this type
 * by itself.
 */
export type HomepageTab = (typeof homepageEditorTabs)[number]['value']

export const isCollection = (tab: string): tab is HomepageKind => tab in homepageCollections
export const isSection = (tab: string): tab is keyof typeof homepageSectionFields =>
  tab in homepageSectionFields
