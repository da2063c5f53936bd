/*
 * Builds the starting content of a centre's homepage and the sample homepage that the local server
 * serves. A blank version takes the centre's name and contact details from other tables and fills
 * the rest with defaults. The sample copies that version, fills in texts and collections, and
 * stores it three times in one row: as the working copy, the published version and the one before
 * it. Items and texts refer to pictures by asset id, so the photo list and those ids have to be
 * changed together.
 */
import {
  HOMEPAGE_KINDS,
  type HomepageAsset,
  type HomepageContent,
  type HomepageCustomDomain,
  type HomepageItem,
  type HomepageKind,
  type HomepageSection,
  type HomepageVisibility,
} from '../../src/extensions/homepage/records'
import { COLOR_SKINS } from '../../src/core/center/colorSkins'
import { homepageSectionLabels } from '../../src/extensions/homepage/fields'
import type { Sample } from '../core/sample'
import { table } from '../core/store'
import type { World } from '../core/world'
import { centerName } from './centers'
import { centerSettings } from './centerSettings'

/** A published version, or one that can be restored. */
export interface HomepageVersion {
  content: HomepageContent
  /**
   * A fresh version has one entry for each key of homepageSectionLabels, in that object's key
   * order, visible and numbered from 0. Reordering the labels therefore reorders the sections of
   * new homepages.
   */
  sections: HomepageSection[]
  /**
   * In a fresh version each kind gets its own empty array, so adding to one list doesn't affect
   * another. The cast there hides the type of the built object, so the compiler won't report a
   * kind that is missing from HOMEPAGE_KINDS.
   */
  items: Record<HomepageKind, HomepageItem[]>
}
/**
 * The inherited content, sections and items are the working copy. Published and previous are
 * separate snapshots, so editing the working copy must not touch their nested objects.
 */
export interface HomepageRow extends HomepageVersion {
  id: number
  revision: number
  status: HomepageVisibility
  subdomain: string
  /** `url` is the id of a stored file. */
  assets: HomepageAsset[]
  published?: HomepageVersion
  published_at?: string
  previous?: HomepageVersion
  previous_published_at?: string
  domain: HomepageCustomDomain | null
}

/**
 * Copies the contact details once, when a version is created. Later changes to the centre's
 * settings don't reach a homepage that already has its content.
 */
function placeOf(rows: World['rows'], center: string) {
  const settings = rows(centerSettings, '').rows.find(({ center_code }) => center_code === center)
  // A centre without a settings row gets empty texts. These defaults replace only undefined: a
  // stored null would pass through unchanged.
  const { contact: phone = '', address = '', address_detail = '' } = settings ?? {}
  return { phone, address, address_detail }
}

/** Returns the content of a new or reset homepage. */
export const newVersion = (rows: World['rows'], center: string): HomepageVersion => ({
  content: {
    ...placeOf(rows, center),
    center_name: centerName(rows, center),
    tagline: '',
    description: '',
    hero_image: null,
    intro_title: '',
    intro_text: '',
    philosophy: '',
    intro_image: null,
    map_url: '',
    hours: '',
    parking: '',
    transit: '',
    location_note: '',
    seo_title: '',
    seo_description: '',
    seo_image: null,
    google_verification: '',
    naver_verification: '',
    search_index_enabled: true,
    template_key: 'clean',
    primary_color: COLOR_SKINS.at(-1)!.color,
    ctas: ['phone', 'inquiry'],
    cta_label: '상담 문의',
  },
  sections: Object.keys(homepageSectionLabels).map((section_key, sort_order) => ({
    section_key,
    is_visible: true,
    sort_order,
  })),
  items: Object.fromEntries(HOMEPAGE_KINDS.map((kind) => [kind, []])) as never,
})

/**
 * The position decides the asset id: the first photo becomes asset 1, the sixth asset 6. An item
 * with image 3 thus shows '유아부 수업'. Add new photos at the end, because inserting one earlier would
 * shift the pictures of the items below.
 */
const PHOTOS = [
  '햇살이 드는 도장',
  '품새 수업',
  '유아부 수업',
  '김대표 관장',
  '승급 심사 날',
  '한빛 태권도 간판',
]

function sampleHomepage(make: Sample): HomepageRow {
  const { content, sections, items } = newVersion(make.rows, make.center)
  // One counter serves all the collections, so an item id is unique within the whole homepage and
  // not just within its kind. Programs get 1 to 3, staff 4 and 5, and the gallery starts at 6.
  let id = 0
  // The id is raised before sort_order reads it, so both have the same number. The given fields
  // are spread last and can replace a default, as the evening class for adults does with
  // is_visible.
  const item = (day: number, fields: object): HomepageItem => ({
    id: ++id,
    is_visible: true,
    sort_order: id,
    created_at: `${make.day(day)}T01:30:00Z`,
    ...fields,
  })
  // Ids are handed out in the order in which this literal is evaluated, so an item inserted here
  // renumbers those after it. Spreading the empty lists first keeps an array for a kind that has
  // no samples.
  const collections: HomepageVersion['items'] = {
    ...items,
    programs: [
      item(-60, {
        title: '유아 태권도',
        target: '5~7세',
        description: '놀이로 시작하는 첫 운동입니다. 인사와 차례 지키기도 함께 배웁니다.',
        features: '한 반 10명, 선생님 두 분',
        schedule: '월·수·금 15:00',
        image: 3,
        source_lesson: 1,
      }),
      item(-60, {
        title: '초등 태권도',
        target: '초등학생',
        description: '기본 동작부터 품새와 겨루기까지 단계별로 배웁니다.',
        features: '',
        schedule: '월~금 17:00, 18:00',
        image: 2,
      }),
      item(-3, {
        title: '성인 저녁반',
        target: '성인',
        description: '',
        features: '',
        schedule: '화·목 20:30',
        image: null,
        is_visible: false,
      }),
    ],
    staff: [
      item(-60, {
        name: '김대표',
        role: '관장',
        is_director: true,
        description: '아이마다 다른 속도를 기다려 주는 도장을 만듭니다.',
        career: '공인 6단\n생활체육지도사 2급',
        image: 4,
      }),
      item(-60, {
        name: '박강사',
        role: '강사',
        is_director: false,
        description: '유아부와 품새반을 맡고 있습니다.',
        career: '공인 4단',
        image: null,
        source_staff: 1,
      }),
    ],
    gallery: [
      item(-50, { image: 1, caption: '햇살이 드는 넓은 도장' }),
      item(-40, { image: 5, caption: '승급 심사를 마치고' }),
      item(-2, { image: 2, caption: '' }),
    ],
    faqs: [
      item(-60, {
        question: '체험 수업이 있나요?',
        answer: '네, 한 번은 무료입니다. 편한 옷을 입고 오세요.',
      }),
      item(-60, { question: '차량을 운행하나요?', answer: '망원동과 서교동에서 운행합니다.' }),
    ],
    links: [
      item(-60, {
        label: '한빛 태권도 인스타그램',
        url: 'https://social.example.com/hanbit',
        channel: 'instagram',
      }),
      item(-60, { label: '카카오 채널', url: 'https://talk.example.com/hanbit', channel: 'kakao' }),
    ],
    banners: [
      item(-5, {
        title: '여름 특강을 모집합니다',
        description: '7월 한 달, 오전에 열립니다.',
        button_label: '신청하기',
        button_url: 'https://forms.example.com/summer',
        start_date: make.day(-5),
        end_date: make.day(20),
      }),
    ],
    news: [
      item(-20, {
        title: '주차장이 넓어졌습니다',
        body: '건물 뒤에 여섯 대를 더 세울 수 있습니다.',
        image: null,
        publish_date: null,
        is_pinned: true,
      }),
      item(-1, {
        title: '연휴 휴관 안내',
        body: '연휴 동안 쉬고 다음 주 월요일에 만나요.',
        image: null,
        publish_date: make.day(3),
        is_pinned: false,
      }),
    ],
    videos: [
      item(-30, {
        title: '품새 시범',
        url: 'https://youtu.be/hanbit',
        description: '지난 봄 시범 공연입니다.',
      }),
    ],
  }
  // The published state, from which the other two are derived. The working copy differs only in
  // its weekday closing time, 21:30 instead of 21:00, and the previous version only in its
  // tagline.
  const before: HomepageVersion = {
    content: {
      ...content,
      tagline: '아이의 하루에 힘을 더하는 도장',
      description: '유아부터 성인까지, 한 반 열 명으로 가르칩니다.',
      hero_image: 1,
      intro_title: '스무 해를 지켜 온 동네 도장',
      intro_text:
        '2006년 문을 연 뒤로 망원동 아이들과 함께 자랐습니다.\n운동을 잘하는 것보다 꾸준히 하는 것을 가르칩니다.',
      philosophy: '빨리보다 바르게.',
      intro_image: 6,
      hours: '평일 14:00 ~ 21:00\n토요일 10:00 ~ 13:00',
      parking: '건물 뒤 주차장 2시간 무료',
      transit: '망원역 2번 출구에서 걸어서 5분',
      ctas: ['phone', 'kakao', 'inquiry'],
      primary_color: '#2563eb',
      section_titles: { program: '수업 안내' },
    },
    sections,
    items: collections,
  }
  // Each version is cloned because the spreads are shallow: without the clones, all three would
  // share the same sections, items and ctas, and an edit to the working copy would also show in
  // the published page.
  return {
    id: 1,
    revision: 12,
    status: 'public',
    subdomain: 'hanbit',
    assets: PHOTOS.map((alt, index) => ({ id: index + 1, alt, url: `homepage-${index + 1}` })),
    ...structuredClone({
      ...before,
      content: { ...before.content, hours: '평일 14:00 ~ 21:30\n토요일 10:00 ~ 13:00' },
    }),
    published: structuredClone(before),
    published_at: `${make.day(-7)}T02:00:00Z`,
    previous: structuredClone({ ...before, content: { ...before.content, tagline: '망원동 태권도' } }),
    previous_published_at: `${make.day(-30)}T09:20:00Z`,
    domain: null,
  }
}

/** Only the first centre has a homepage. It is public, with changes that aren't published yet. */
export const homepages = table<HomepageRow>('homepages', (make) =>
  make.center === 'A1' ? [sampleHomepage(make)] : [],
)
